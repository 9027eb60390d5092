#pragma once

#include "recordingsmodel.h"

namespace velmo {

/// The shows of which there are recordings.
class RecordingsShowsModel : public RecordingsModel {
    Q_OBJECT

public:
    explicit RecordingsShowsModel(QObject *parent = nullptr)
        : RecordingsModel(Rows::Shows, RecordingsModelSortTextAsc, parent)
    {
    }

    QString endpointSuffix() const override { return "/tv_shows_data?"; }
};

/// The recordings of the kind that modelType names.
class RecordingsFilteredModel : public RecordingsModel {
    Q_OBJECT

public:
    explicit RecordingsFilteredModel(QObject *parent = nullptr)
        : RecordingsModel(Rows::Recordings, RecordingsModelSortTimeDesc, parent)
    {
    }

    QString endpointSuffix() const override;
};

/// The recordings of one show, by season.
class RecordingsShowSeasonModel : public RecordingsModel {
    Q_OBJECT
    Q_PROPERTY(QString showId MEMBER m_showId)
    Q_PROPERTY(QString showSeasons READ showSeasons NOTIFY countChanged)

public:
    explicit RecordingsShowSeasonModel(QObject *parent = nullptr)
        : RecordingsModel(Rows::Recordings, RecordingsModelSortNaturalDesc, parent)
    {
    }

    QString endpointSuffix() const override;
    /// The highest first: "3,2,1".
    QString showSeasons() const;
    Q_INVOKABLE QVariantList getEpisodesOfSeason(int season) const;

private:
    QString m_showId;
};

/// The recordings planned about now, which mark their programmes in the guide.
class RecordingsLiveTvModel : public RecordingsModel {
    Q_OBJECT

public:
    explicit RecordingsLiveTvModel(QObject *parent = nullptr);

    QString endpointSuffix() const override;
    /// From two hours ago to a day ahead.
    void resetTime();

private:
    void resetAndLoad();
    void postObtainDataHook() override;

    quint32 m_from = 0, m_to = 0;
};

} // namespace velmo
