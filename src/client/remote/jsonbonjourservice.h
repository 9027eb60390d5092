#pragma once

#include <merrow/qavahiservicepublisher.h>

#include <memory>

namespace velmo {

/// Lets phones find the remote-control service, under the box's name or else its serial number.
/// Owned by the application; on the GUI thread.
class JsonBonjourService : public QObject {
    Q_OBJECT

public:
    /// Only the second number, the port, is announced.
    JsonBonjourService(int, int port, QObject *parent = nullptr);
    ~JsonBonjourService() override;

    /// Publishes, and again whenever the box is renamed.
    void start();
    void stop();

public slots:
    void publish();
    void unpublish();
    void republish();

signals:
    void stopped();

private:
    void publisherNotification(QAvahiServicePublisher::Notification notification);

    std::unique_ptr<QAvahiServicePublisher> m_publisher;
    int m_port;
};

} // namespace velmo
