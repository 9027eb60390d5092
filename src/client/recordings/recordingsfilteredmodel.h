#pragma once

#include "recordingsmodel.h"

namespace velmo {

/// The recordings of one kind.
class RecordingsFilteredModel : public RecordingsModel {
    Q_OBJECT

public:
    explicit RecordingsFilteredModel(QObject *parent = nullptr) : RecordingsModel(parent) {}
};

} // namespace velmo
