#pragma once

#include "recordingsmodel.h"

namespace velmo {

/// The recordings planned in a span of time.
class RecordingsLiveTvModel : public RecordingsModel {
    Q_OBJECT

public:
    explicit RecordingsLiveTvModel(QObject *parent = nullptr) : RecordingsModel(parent) {}
};

} // namespace velmo
