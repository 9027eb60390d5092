#pragma once

#include "guidewatcher.h"
#include "livetv/channels/livetvchannelitem.h"
#include "livetvprogramitem.h"

#include <QAbstractListModel>

#include <optional>

namespace velmo {

/// The visible channels, each with the programme that is on now; a row has the roles of both. Created by QML,
/// which asks for the first load; from then on it follows the guide and the clock.
class EPGChannelsModel : public QAbstractListModel {
    Q_OBJECT
    Q_PROPERTY(bool isLoaded READ isLoaded WRITE setIsLoaded NOTIFY isLoadedUpdated)
    Q_PROPERTY(int itemCount READ rowCount)
    /// The next load leaves out the channels on which nothing is known to be on.
    Q_PROPERTY(bool filterEmpty MEMBER m_filterEmpty)

public:
    enum ItemType : int { ChannelType, ProgramType };
    Q_ENUM(ItemType)

    explicit EPGChannelsModel(QObject *parent = nullptr);

    int rowCount(const QModelIndex & = {}) const override { return m_rows.size(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    /// A copy, for the caller to own, of the nearest row's channel or programme; null when there is none.
    Q_INVOKABLE QObject *get(int index, ItemType type) const;
    /// -1 when no row has it.
    Q_INVOKABLE int getChannelIndexByVirtualId(const QString &virtualId) const;

    bool obtainData();
    /// Loads at once, then emits dataUpdated.
    Q_INVOKABLE void obtainDataAsync();
    bool isLoaded() const { return m_isLoaded; }
    void setIsLoaded(bool loaded);

signals:
    void isLoadedUpdated();
    void dataUpdated();

private:
    struct Row {
        LiveTvChannelItemPtr channel;
        /// Null when nothing is on.
        LiveTvProgramItemPtr program;
        /// When the programme ends or, without one, the next begins.
        std::optional<qint64> due;
    };

    Row rowOf(const LiveTvChannelItemPtr &channel, const LiveTvProgramInfos &onNow);
    void startTimerToChannelUpdate();
    void onUpdateChannel();
    void itemChanged();

    QVector<Row> m_rows;
    bool m_isLoaded = false;
    bool m_filterEmpty = false;
    GuideWatcher m_guide;
    Alarm m_update;
};

} // namespace velmo
