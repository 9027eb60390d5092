#pragma once

#include "recordingitem.h"

#include <basekit/worker.h>
#include <kvtree/json.h>

#include <QAbstractListModel>

#include <optional>

class QNetworkReply;

namespace velmo {

/// The base of the lists of recordings. A listing from the server is parsed on another thread and then
/// replaces all rows at once. Nothing asks the server for one, so on a box the lists stay empty. Lives on the
/// GUI thread, and must not outlive the RecordingsServerComm.
class RecordingsModel : public QAbstractListModel {
    Q_OBJECT
    Q_PROPERTY(RecordingsModelType modelType MEMBER m_modelType)
    Q_PROPERTY(int position MEMBER m_position)
    Q_PROPERTY(RecordingsModelSort sortType MEMBER m_sortType)
    Q_PROPERTY(RecordingsModelDirection direction MEMBER m_direction)
    Q_PROPERTY(QString endpointStatus MEMBER m_endpointStatus)
    Q_PROPERTY(int endpointCount MEMBER m_endpointCount)
    Q_PROPERTY(int count READ count NOTIFY countChanged)

public:
    enum RecordingsModelType : int {
        RecordingsModelMovie,
        RecordingsModelSport,
        RecordingsModelTVShow,
        RecordingsModelOther,
        RecordingsModelRecent = 10,
        RecordingsModelShowSeason,
        RecordingsModelUpcoming,
        RecordingsModelFailed,
        RecordingsModelConflict,
    };
    Q_ENUM(RecordingsModelType)

    enum RecordingsModelSort : int {
        RecordingsModelSortTimeDesc,
        RecordingsModelSortTimeAsc,
        RecordingsModelSortTextDesc,
        RecordingsModelSortTextAsc,
        RecordingsModelSortNaturalDesc,
        RecordingsModelSortNaturalAsc,
    };
    Q_ENUM(RecordingsModelSort)

    enum RecordingsModelDirection : int { RecordingsModelDirectionAsc, RecordingsModelDirectionDesc };
    Q_ENUM(RecordingsModelDirection)

    ~RecordingsModel() override;

    int rowCount(const QModelIndex & = {}) const override { return count(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;
    int count() const { return m_items.size(); }
    /// The properties of the nearest row's item; invalid without rows.
    Q_INVOKABLE QVariant get(int index) const;
    /// An empty item when no row has this id.
    RecordingItem findByRecordingId(const QString &recordingId) const;

    /// What tells this list's address from the others'.
    virtual QString endpointSuffix() const = 0;
    Q_INVOKABLE void setEndpointCount(int count) { m_endpointCount = count; }
    Q_INVOKABLE void setEndpointStatus(const QString &status) { m_endpointStatus = status; }
    Q_INVOKABLE void setSortType(RecordingsModelSort sortType) { m_sortType = sortType; }
    Q_INVOKABLE void setDirection(RecordingsModelDirection direction) { m_direction = direction; }

    /// Takes over a request for the listing. The model is loading until loadDataFinish().
    void awaitListing(QNetworkReply *reply);
    bool isLoading() const { return m_loading; }
    /// Shows the listing in that text once it is parsed.
    void storeRecordingsListing(const QByteArray &text);
    /// Shows the listing that has been parsed; when none waits, it is loadData().
    Q_INVOKABLE bool obtainData();

public slots:
    bool loadData();

signals:
    void countChanged();
    void loadDataStart();
    void loadDataFinish(bool success);

protected:
    enum class Rows { Recordings, Shows };

    RecordingsModel(Rows rows, RecordingsModelSort sortType, QObject *parent);

    RecordingsModelType modelType() const { return m_modelType; }
    /// The rows, unless they are shows.
    QList<RecordingItem *> recordings() const;
    /// Runs when the rows are new, before views learn of it.
    virtual void postObtainDataHook() {}

private:
    using Listing = std::vector<json::Value>;

    static std::optional<Listing> parse(const QByteArray &text);
    void onRecordingsInfoReply(QNetworkReply *reply);
    QObject *itemOf(const json::Value &record) const;
    void finishLoading(bool success);

    const Rows m_rows;
    QList<QObject *> m_items;
    std::optional<Listing> m_incoming;
    bool m_loading = false;

    RecordingsModelType m_modelType = RecordingsModelMovie;
    int m_position = 0;
    RecordingsModelSort m_sortType;
    RecordingsModelDirection m_direction = RecordingsModelDirectionAsc;
    QString m_endpointStatus;
    int m_endpointCount = 0;
    Worker m_parser{this};
};

} // namespace velmo
