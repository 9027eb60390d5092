#pragma once

#include <QObject>

class QNetworkReply;

namespace velmo {

class DeviceSettings;
class ServerComm;

/// Keeps the system's time zone in step with the device settings, and can ask the maker's server for it.
/// Owned by the Application; lives on the GUI thread.
class TimezoneService : public QObject {
    Q_OBJECT

public:
    TimezoneService(DeviceSettings &settings, ServerComm &server);

    /// Stores the server's answer in the device settings.
    void getTimezone();

signals:
    /// The system has taken the zone of the device settings.
    void timezoneChanged();

private:
    void setTimezone();
    void await(QNetworkReply *reply);
    void onSetdateFinished(QNetworkReply *reply);

    DeviceSettings &m_settings;
    ServerComm &m_server;
};

} // namespace velmo
