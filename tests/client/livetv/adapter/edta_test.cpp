// The adapter's client, with the simulated adapter on the network.

#include "livetv/adapter/edta.h"
#include "settings/devicesettings.h"

#include <clienttest.h>
#include <onair.h>
#include <support/program.h>
#include <upnp.h>

#include <QSignalSpy>
#include <QTcpSocket>

#include <csignal>

namespace velmo::test {
namespace {

TEST(Edta, ListsAnAdapterTunesItsStreamAndForgetsItWhenItLeaves)
{
    // The adapter numbers channels its own way: these two turn up below as 2 and 3.
    onair::broadcast({onair::station(231, {onair::channel("30.1", "A"), onair::channel("30.2", "B")},
                                     {{"modulation", "QAM"}})});
    Program adapter({"tuning-adapter"});
    ASSERT_TRUE(adapter.waitForOutput("ready"));
    Edta &edta = *client().edta();
    ASSERT_TRUE(waitUntil([&] { return edta.getEdtaDevices().size() == 1; }));
    const QString uuid = edta.getEdtaDevices()[0].toMap()["uuid"].toString();
    Edta::EdtaDeviceInfo info;
    ASSERT_TRUE(edta.getEdtaInfo(uuid, info));
    EXPECT_EQ(info.channels, QStringList({"2", "3"}));

    QSignalSpy messages(&edta, &Edta::edtaInfo);
    // Sends the channel and waits for the message that answers it, which is empty when the tuning
    // worked.
    const auto tune = [&](const QString &channel) {
        edta.tuneToChannel(channel);
        return messages.wait(patience.count()) ? messages.last()[0].toString() : "no reply";
    };
    // The adapter has been found but not chosen in the settings, and being listed isn't enough.
    EXPECT_EQ(tune("3"), "EDTA device not registered");
    EXPECT_FALSE(edta.getCurrentConnectionIDs());
    client().deviceSettings()->loadFromLocalFile();
    ASSERT_TRUE(client().deviceSettings()->setEdtaDeviceUuid(uuid));
    // Chosen now, but nobody receives its stream, so there is no connection to tune.
    EXPECT_EQ(tune("3"), "Failed to tune to requested channel");

    // Fetching the stream is what opens a connection on the adapter. The socket has to live until
    // the last tune.
    QTcpSocket stream;
    stream.connectToHost(info.url.host(), quint16(info.url.port()));
    stream.write("GET " + info.url.path().toUtf8() + " HTTP/1.1\r\n\r\n");
    ASSERT_TRUE(stream.waitForReadyRead());
    EXPECT_TRUE(edta.getCurrentConnectionIDs());
    EXPECT_EQ(tune("3"), "");
    // Text that isn't a number reaches the adapter as channel 0, as its output shows, and is
    // answered with 601.
    EXPECT_EQ(tune("no number"), "Requested channel missing, tuned to next available channel");
    EXPECT_TRUE(adapter.waitForOutput("connection 1, tune to 0: 601"));

    // Unlike SIGKILL this lets the adapter react before it ends; the client then has to drop it
    // from the list and from the lookup.
    adapter.signal(SIGTERM);
    EXPECT_TRUE(waitUntil([&] { return edta.getEdtaDevices().isEmpty(); }));
    EXPECT_FALSE(edta.getEdtaInfo(uuid, info));
}

TEST(Edta, AsksAnAdapterThatWasNotReadyAgain)
{
    FakeMediaServer server("Browse", "XFINITY Video Service");
    // Found while it has nothing to offer, the adapter is listed all the same, with an empty
    // stream address.
    server.holds("");
    Edta &edta = *client().edta();
    ASSERT_TRUE(waitUntil([&] { return edta.getEdtaDevices().size() == 1; }));
    Edta::EdtaDeviceInfo info;
    ASSERT_TRUE(edta.getEdtaInfo(server.udn, info));
    EXPECT_TRUE(info.url.isEmpty());

    server.holds(
        R"(<item id="1" restricted="1"><dc:title>Cable TV</dc:title>)"
        R"(<upnp:class>object.item.videoItem.videoBroadcast</upnp:class>)"
        R"(<res protocolInfo="http-get:*:video/mpeg:*">http://198.51.100.10/stream.ts</res></item>)");
    // Nothing here asks for a new search: the client has to come back to the adapter by itself.
    EXPECT_TRUE(waitUntil([&] { return edta.getEdtaInfo(server.udn, info) && !info.url.isEmpty(); }));
}

TEST(Edta, TellsOfAdaptersOnlyDuringASearchAndGivesTheirChannelsAsRecords)
{
    Edta &edta = *client().edta();
    const QSignalSpy changes(&edta, &Edta::deviceListChanged);
    // Called by name through the meta-object, and on the same thread at once, so the signals can
    // be counted right after it.
    QMetaObject::invokeMethod(&edta, "fakeEdtaDevice");
    EXPECT_EQ(changes.size(), 0);
    edta.startScanning();
    QMetaObject::invokeMethod(&edta, "fakeEdtaDevice");
    EXPECT_EQ(changes.size(), 1);

    // The made-up device answers under this id; an unknown one gives an empty list and not an
    // error.
    const QVariantList records = edta.channelsAsVariant("test-device-uuid").toList();
    ASSERT_EQ(records.size(), 470);
    EXPECT_EQ(records.last().toMap()["virtual_channel_id"], "1051");
    EXPECT_TRUE(edta.channelsAsVariant("unknown").toList().isEmpty());
}

} // namespace
} // namespace velmo::test
