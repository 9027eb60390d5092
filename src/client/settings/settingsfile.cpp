#include "settingsfile.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QFile>

namespace velmo::SettingsFile {

std::optional<json::Value> read(const QString &path, const QString &title)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        logError() << qPrintable(title) << "file cannot be open for read";
        return {};
    }

    const QString failure = "Error loading " + title.toLower();
    json::Reader reader;
    json::Value root;
    if (!reader.parse(file.readAll(), root)) {
        logError() << qPrintable(failure + ':') << reader.getFormattedErrorMessages();
        return {};
    }
    if (!root.isObject()) {
        logError() << qPrintable(failure + ". Does not contain object at the top leve");
        return {};
    }
    return root;
}

bool write(const QString &path, const json::Value &root)
{
    return FileUtils::writeAtomically(path, root.toStyledString().toUtf8());
}

QString maskedText(const json::Value &root, const QStringList &secretKeys)
{
    const json::Value masked = root.clone();
    for (const QString &key : secretKeys) {
        QStringList segments = key.split('.');
        const QString name = segments.takeLast();
        json::Value holder = masked;
        for (const QString &segment : segments)
            holder = holder.get(segment);
        if (holder.isMember(name))
            holder.set(name, "***");
    }
    return masked.toStyledString();
}

} // namespace velmo::SettingsFile
