#pragma once

#include <QThread>

namespace velmo {

/// A developer's aid: for as long as it lives, logs the state of the memory every ten seconds from a
/// thread of its own. The program never creates one.
class WatchDog : public QThread {
    Q_OBJECT

public:
    explicit WatchDog(QObject *parent = nullptr);
    ~WatchDog() override;

    static void printInfo();

protected:
    void run() override;
};

} // namespace velmo
