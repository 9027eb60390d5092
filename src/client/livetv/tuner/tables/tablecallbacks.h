#pragma once

/// What libdvbpsi calls with a finished table. The context is the TVTunerService whose programmes it
/// describes; each takes the table over.

#include "dvbpsi.h"

namespace velmo {

/// Lists the programmes that the scan asks for.
void ScanPAT(void *context, dvbpsi_pat_t *table);
/// Gives a listed programme its video and audio streams, unless it has no picture or a scrambled one.
void ScanPMT(void *context, dvbpsi_pmt_t *table);
/// Gives the programmes their names and channel numbers, and lists those that are missing.
void ScanVCT(void *context, dvbpsi_atsc_vct_t *table);
/// Adds a filter for each event table.
void ScanMGT(void *context, dvbpsi_atsc_mgt_t *table);

} // namespace velmo
