#pragma once

#include <QObject>
#include <QSharedPointer>
#include <QVariantMap>

namespace velmo {

/// One channel, made from an entry of the device setting "channels". The channel list's items never change
/// once they are filled, so any thread may read them; QML gets copies.
class LiveTvChannelItem : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString virtualId READ virtualId CONSTANT)
    Q_PROPERTY(QString id READ id CONSTANT)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString logo READ logo CONSTANT)
    Q_PROPERTY(QString iconOn READ iconOn CONSTANT)
    Q_PROPERTY(QString iconOff READ iconOff CONSTANT)
    Q_PROPERTY(int frequency READ frequency CONSTANT)
    Q_PROPERTY(bool isFiltered READ isFiltered CONSTANT)
    Q_PROPERTY(bool isIdentified READ isIdentified CONSTANT)
    Q_PROPERTY(bool isMajor READ isMajor CONSTANT)
    Q_PROPERTY(bool isRecordable READ isRecordable CONSTANT)
    Q_PROPERTY(QString onlineLogo READ onlineLogo CONSTANT)

public:
    enum ChannelRoles {
        VirtualChannelId = 133,
        Id,
        Name,
        IconOn,
        IconOff,
        Logo,
        Frequency,
        IsFiltered,
        IsIdentified,
        IsMajor,
        IsRecordable,
        OnlineLogo,
    };
    Q_ENUM(ChannelRoles)

    explicit LiveTvChannelItem(QObject *parent = nullptr) : QObject(parent) {}
    explicit LiveTvChannelItem(const QVariantMap &map, QObject *parent = nullptr);
    LiveTvChannelItem(const LiveTvChannelItem &other) : QObject(other.parent()), m(other.m) {}

    void initFromVariantMap(const QVariantMap &map);

    static QHash<int, QByteArray> roleNames();
    QVariant data(int role) const;

    /// As the viewer knows it: "7.1".
    QString virtualId() const { return m.virtualId; }
    /// What the guide database knows the channel by; the same as the virtual id.
    QString id() const { return m.id; }
    QString name() const { return m.name; }
    QString logo() const { return m.logo; }
    QString iconOn() const { return m.iconOn; }
    QString iconOff() const { return m.iconOff; }
    QString onlineLogo() const { return m.onlineLogo; }
    /// In Hz.
    int frequency() const { return m.frequency; }
    bool isFiltered() const { return m.isFiltered; }
    bool isVisible() const { return !m.isFiltered; }
    bool isIdentified() const { return !m.id.isEmpty(); }
    /// Every channel counts as major, whatever its entry says.
    bool isMajor() const { return true; }
    bool isRecordable() const { return m.isRecordable; }

    void setId(const QString &to) { m.id = to; }
    void setVirtualId(const QString &to) { m.virtualId = m.id = to; }
    void setName(const QString &to) { m.name = to; }
    void setIconOn(const QString &to) { m.iconOn = to; }
    void setIconOff(const QString &to) { m.iconOff = to; }
    void setLogo(const QString &to) { m.logo = to; }
    void setOnlineLogo(const QString &to) { m.onlineLogo = to; }
    void setFrequency(int to) { m.frequency = to; }
    void setIsFiltered(bool to) { m.isFiltered = to; }
    void setIsRecordable(bool to) { m.isRecordable = to; }
    void setIsMajor(bool to) { m.isMajor = to; }

private:
    void findIcons(const QString &majorName);

    struct {
        QString virtualId, name, id, iconOn, iconOff, logo, onlineLogo;
        int frequency = 0;
        bool isFiltered = false, isRecordable = false, isMajor = false;
    } m;
};

using LiveTvChannelItemPtr = QSharedPointer<LiveTvChannelItem>;

} // namespace velmo
