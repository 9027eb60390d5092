/*
 * Turns one entry of the channel setting into an item. The constructor hands the map to
 * initFromVariantMap(), which takes some values from the entry itself and others from its nested
 * "details" map, then settles the name and the icons. Models read the finished fields by role,
 * through one table that ties role numbers to names and properties.
 */
#include "livetvchannelitem.h"

#include "application.h"
#include "settings/localsettings.h"

#include <basekit/roletable.h>
#include <texturefile/texturepackfilereader.h>

#include <QUrl>

namespace velmo {

namespace {

using Item = LiveTvChannelItem;

const RoleTable &roles()
{
    // Built at the first call and shared by all items. No property is called virtualChannelId, so
    // that row names virtualId as well.
    static const RoleTable table(Item::staticMetaObject,
                                 {
                                     {Item::VirtualChannelId, "virtualChannelId", "virtualId"},
                                     {Item::Id, "id"},
                                     {Item::Name, "name"},
                                     {Item::IconOn, "iconOn"},
                                     {Item::IconOff, "iconOff"},
                                     {Item::Logo, "logo"},
                                     {Item::Frequency, "frequency"},
                                     {Item::IsFiltered, "isFiltered"},
                                     {Item::IsIdentified, "isIdentified"},
                                     {Item::IsMajor, "isMajor"},
                                     {Item::IsRecordable, "isRecordable"},
                                     {Item::OnlineLogo, "onlineLogo"},
                                 });
    return table;
}

QString nameOf(const QVariantMap &entry, const QVariantMap &details)
{
    // A missing or null service_name gives way to manual_name. One that is empty but not null does
    // not, and goes straight on to the fallbacks from the details.
    const QVariant serviceName = entry.value("service_name");
    QString name = (serviceName.isNull() ? entry.value("manual_name") : serviceName).toString();
    for (const char *fallback : {"major_name", "name_short"}) {
        if (name.isEmpty())
            name = details.value(fallback).toString();
    }
    return name;
}

} // namespace

LiveTvChannelItem::LiveTvChannelItem(const QVariantMap &map, QObject *parent) : QObject(parent)
{
    initFromVariantMap(map);
}

void LiveTvChannelItem::initFromVariantMap(const QVariantMap &map)
{
    const QVariantMap details = map.value("details").toMap();
    // Sets the id too, so an entry without a virtual_channel_id becomes an item that is not
    // identified.
    setVirtualId(map.value("virtual_channel_id").toString());
    setIsFiltered(map.value("is_filtered").toBool());
    setIsRecordable(details.value("is_recordable").toBool());
    setIsMajor(details.value("is_major").toBool());
    setName(nameOf(map, details));
    findIcons(details.value("major_name").toString());
    setOnlineLogo(details.value("image").toString());
    setFrequency(map.value("frequency").toInt());
}

void LiveTvChannelItem::findIcons(const QString &majorName)
{
    const Application *app = Application::instance();
    const TexturePackFileReader *textures = app->texturePackFileReader();
    // "My Station" becomes "mystation", and its texture
    // "logos/channels/channel-logo-mystation-black-on.png".
    const QString key = majorName.toLower().remove(' ');

    const QString texture = "logos/channels/channel-logo-" + key + "-black-";
    // Finding the "on" picture decides for both. Without a texture reader, or without that
    // picture, both icons come from the server.
    if (textures && textures->find(texture + "on.png")) {
        setIconOn("image://texture/" + texture + "on.png");
        setIconOff("image://texture/" + texture + "off.png");
        return;
    }
    // One arg() call fills in both values, so an escape in the key, such as the %26 of "a&b", is
    // not itself taken for a place marker.
    const QString base = QString("http://%1/api/v2/livetv/major/%2/image/")
                             .arg(app->localSettings()->serverHost(), QUrl::toPercentEncoding(key));
    setIconOn(base + "on");
    setIconOff(base + "off");
}

QHash<int, QByteArray> LiveTvChannelItem::roleNames()
{
    return roles().names();
}

QVariant LiveTvChannelItem::data(int role) const
{
    return roles().read(*this, role);
}

} // namespace velmo

#include "moc_livetvchannelitem.cpp"
