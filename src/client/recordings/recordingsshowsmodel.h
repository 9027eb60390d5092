#pragma once

#include "recordingsmodel.h"

namespace velmo {

/// The shows of which there are recordings.
class RecordingsShowsModel : public RecordingsModel {
    Q_OBJECT

public:
    explicit RecordingsShowsModel(QObject *parent = nullptr) : RecordingsModel(parent) {}
};

} // namespace velmo
