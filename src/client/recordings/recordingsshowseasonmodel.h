#pragma once

#include "recordingsmodel.h"

namespace velmo {

/// The recordings of one show, by season.
class RecordingsShowSeasonModel : public RecordingsModel {
    Q_OBJECT

public:
    explicit RecordingsShowSeasonModel(QObject *parent = nullptr) : RecordingsModel(parent) {}
};

} // namespace velmo
