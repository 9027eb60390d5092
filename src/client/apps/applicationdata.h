#pragma once

#include "appdescriptor.h"
#include "http/filedownload.h"

#include <QTimer>
#include <QVariantMap>

namespace velmo {

/// One install that is under way. Owned by the AppManager; other threads get copies of what they need.
struct ApplicationData {
    AppPointer desc;
    QString packagePath;
    bool runAfterInstall = false;
    QVariantMap args;

    /// Null once the package is there.
    std::unique_ptr<FileDownload> download;
    int percent = 0;
    QTimer stallTimer;
    qint64 bytesAtLastLook = 0;
};

} // namespace velmo
