#pragma once

#include "clienttest.h"

#include <kvtree/json.h>

#include <QFile>
#include <QMetaMethod>
#include <QSignalSpy>

namespace velmo::test {

inline const QString localFile = "/.velmo/settings2.json";
inline const QString backupFile = "/.velmo/settings2.json.tmp";
inline const QString deviceFile = "/.velmo/devicesettings.json";

/// Null for broken text.
inline json::Value parsed(const QByteArray &text)
{
    json::Value root;
    json::Reader().parse(text, root);
    return root;
}

inline json::Value stored(const QString &path)
{
    return parsed(readFile(path));
}

/// The names of an object's "...Changed" signals, in the order in which they come.
class Changes : public QObject {
    Q_OBJECT

public:
    explicit Changes(QObject &object)
    {
        const QMetaMethod slot = metaObject()->method(metaObject()->indexOfSlot("note()"));
        for (int i = 0; i < object.metaObject()->methodCount(); ++i) {
            const QMetaMethod method = object.metaObject()->method(i);
            if (method.methodType() == QMetaMethod::Signal && method.name().endsWith("Changed"))
                connect(&object, method, this, slot);
        }
    }
    /// Those since the last call, without their ending and with blanks between them.
    QString take() { return std::exchange(m_names, {}).join(' '); }

private slots:
    void note() { m_names.append(sender()->metaObject()->method(senderSignalIndex()).name().chopped(7)); }

private:
    QStringList m_names;
};

} // namespace velmo::test
