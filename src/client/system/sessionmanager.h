#pragma once

#include <basekit/worker.h>

#include <QObject>

namespace velmo {

/// Lets the interface clear what the browser and the streaming services keep on the box. Owned by the
/// Application; lives on the GUI thread.
class SessionManager : public QObject {
    Q_OBJECT

public:
    explicit SessionManager(QObject *parent = nullptr);

    Q_INVOKABLE void clearVuduData();
    /// After these two no app can start with an old login, though the disk may still be busy.
    Q_INVOKABLE void clearNetflixData();
    /// What the pages of web apps that have gone stored counts as the browser's.
    Q_INVOKABLE void clearOperaData();
    /// operaDataMeasured() follows.
    Q_INVOKABLE void measureOperaData();
    /// The name under which Netflix knows this device, or a text that says that it is unknown.
    Q_INVOKABLE QString netflixEsn();

signals:
    void operaDataMeasured(double bytes);

private:
    Worker m_disk{this};
};

} // namespace velmo
