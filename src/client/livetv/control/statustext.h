#pragma once

#include <QString>

namespace velmo {

class ServiceList;
class TunerSet;

/// The time and a few lines on each built-in tuner, for the player's technical display. For any thread.
QString tunerStatusText(const TunerSet &tuners, const ServiceList &services);

} // namespace velmo
