#pragma once

#include <QObject>

namespace velmo {

class Dlna;

/// The client of the network tuning adapter; it looks for none yet. Owned by the Application.
class Edta : public QObject {
    Q_OBJECT

public:
    explicit Edta(Dlna *, QObject *parent = nullptr) : QObject(parent) {}

signals:
    void playerStateChanged(bool playing);
    void openFailure(int statusCode, const QString &reasonPhrase);
    void edtaInfo(const QString &info);
};

} // namespace velmo
