#pragma once

#include <QObject>

namespace velmo {

/// One subtitle, from its start to its end in milliseconds.
class SubsUnit : public QObject {
    Q_OBJECT

public:
    explicit SubsUnit(QObject *parent = nullptr) : QObject(parent) {}
    SubsUnit(const QString &text, uint start, uint end) : text(text), start(start), end(end) {}

    void clear()
    {
        text.clear();
        start = end = 0;
    }

    QString text;
    uint start = 0;
    uint end = 0;
};

} // namespace velmo
