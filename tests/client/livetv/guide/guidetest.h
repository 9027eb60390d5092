/*
 * Gives the guide tests a fixed place, day and set of channels, with short helpers to store
 * programmes and to read lists and models as one line of text. The constructor sets the time zone
 * first, lets the background work finish and then installs the channels and moves the clock. Times
 * given as "10:30" all pass through at(), so clock, rows and queries share one day.
 */
#pragma once

#include "livetv/channels/livetvchannelsdata.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/guide/livetvservercomm.h"
#include "settings/devicesettings.h"

#include <basekit/wallclock.h>
#include <clienttest.h>

#include <QAbstractItemModel>

namespace velmo::test {

/// A box in New York on a summer's day, with an empty guide of the channels 3.1, 7.1, 23.1 and the
/// hidden 9.1.
class GuideTest : public testing::Test {
protected:
    GuideTest()
    {
        qputenv("TZ", "America/New_York");
        client().deviceSettings()->loadFromLocalFile();
        EXPECT_TRUE(Worker::waitUntilAllIdle(patience)); // The guide is cleaned up by the real clock.
        setChannels({channel("23.1"), channel("7.1"), channel("9.1", true), channel("3.1")});
        setClock("10:17:23");
    }

    static QVariantMap channel(const QString &id, bool hidden = false)
    {
        return {{"virtual_channel_id", id},
                {"service_name", "K" + id},
                {"frequency", 57'000'000},
                {"program_id", programOf(id)},
                {"is_filtered", hidden}};
    }
    // "23.1" gives 23.
    static int programOf(const QString &channelId) { return channelId.section('.', 0, 0).toInt(); }
    static void setChannels(const QVariantList &entries)
    {
        client().deviceSettings()->setChannels(entries);
        // Rebuilds the list at once, without waiting for the settings to be saved.
        channels().fillChannels();
    }
    static LiveTvChannelsData &channels() { return *client().liveTVChannels(); }
    static LiveTvDatabase &guide() { return *client().liveTvModel(); }

    /// "10:30" or "10:30:15" on that day, in seconds since 1970.
    static quint32 at(const QString &time)
    {
        // Read as local time: in July New York is four hours behind UTC, so "10:30" is 14:30 UTC.
        return quint32(QDateTime(QDate(2031, 7, 9), QTime::fromString(time, Qt::ISODate)).toSecsSinceEpoch());
    }
    static void setClock(const QString &time) { WallClock::replace(QDateTime::fromSecsSinceEpoch(at(time))); }
    static bool add(const QString &channelId, const QString &start, const QString &end, const QString &title,
                    quint32 eventId = 1)
    {
        // The length is an unsigned difference, so an end before the start would wrap to a huge
        // value.
        return guide().addProgram(channelId, at(start), at(end) - at(start), eventId, title, "About it",
                                  "TV-G");
    }
    static void announce() { client().liveTvServerCommAgent()->sendNewDataSignal(); }

    static QString titles(const LiveTvProgramInfos &programs)
    {
        QStringList texts;
        for (const LiveTvProgramInfo &program : programs)
            texts << program.title;
        return texts.join(' ');
    }
    /// One role of every row, with "-" for no value.
    static QString column(const QAbstractItemModel &model, const QByteArray &role = "title")
    {
        QStringList texts;
        for (int row = 0; row < model.rowCount(); ++row) {
            // Looks the role's number up by its name; an unknown name gives 0, which is
            // Qt::DisplayRole.
            const QVariant value = model.data(model.index(row, 0), model.roleNames().key(role));
            texts << (value.isValid() ? value.toString() : "-");
        }
        return texts.join(' ');
    }
    static testing::AssertionResult comesToShow(const QAbstractItemModel &model, const QString &expected)
    {
        if (waitUntil([&] { return column(model) == expected; }))
            return testing::AssertionSuccess();
        // Shows what the model holds after the wait has run out.
        return testing::AssertionFailure() << qPrintable(column(model));
    }
};

} // namespace velmo::test
