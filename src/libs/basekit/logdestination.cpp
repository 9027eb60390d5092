#include "logdestination.h"

#include "syslogdestination.h"

#include <QDateTime>
#include <QFile>

#include <cstdio>

namespace velmo {
namespace {

class DebugOutputDestination : public LogDestination {
public:
    void write(const QString &line, LOG_LEVEL_TYPE) override
    {
        if (line.contains(QLatin1String("<ZUVADAR>")) &&
            !qEnvironmentVariableIsSet("ENABLE_ZUVADAR_CONSOLE_LOG"))
            return;
        const QString time = QDateTime::currentDateTime().toString(QStringLiteral("MM-dd hh:mm:ss.zzz"));
        std::printf("%s %s\n", time.toLocal8Bit().constData(), line.toLocal8Bit().constData());
        std::fflush(stdout);
    }
};

class FileLogDestination : public LogDestination {
public:
    FileLogDestination(const QString &fileName, unsigned long maxSize) : m_file(fileName), m_maxSize(maxSize)
    {
        reset();
    }
    ~FileLogDestination() override { backUp(); }

    void write(const QString &line, LOG_LEVEL_TYPE) override
    {
        const quint64 length = line.size();
        if (length > m_maxSize || !m_file.isOpen())
            return;
        if (m_file.size() + length > m_maxSize) {
            backUp();
            if (!reset())
                return;
        }
        m_file.write(line.toLocal8Bit() + '\n');
        m_file.flush();
    }

private:
    bool reset() { return m_file.open(QIODevice::WriteOnly | QIODevice::Text); }

    void backUp()
    {
        m_file.close();
        const QByteArray name = QFile::encodeName(m_file.fileName());
        std::rename(name, name + ".old");
    }

    QFile m_file;
    unsigned long m_maxSize;
};

} // namespace

LogDestinationPtr LogDestinationFactory::MakeSyslogDestination()
{
    return QSharedPointer<SyslogDestination>::create();
}

LogDestinationPtr LogDestinationFactory::MakeDebugOutputDestination()
{
    return QSharedPointer<DebugOutputDestination>::create();
}

LogDestinationPtr LogDestinationFactory::MakeFileDestination(const QString &fileName, unsigned long maxSize)
{
    return QSharedPointer<FileLogDestination>::create(fileName, maxSize);
}

} // namespace velmo
