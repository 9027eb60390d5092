#pragma once

/// libdvbpsi's headers, which include nothing themselves and must come once, in this order.

#include <cstddef>
#include <cstdint>
#include <sys/types.h>

#include <dvbpsi/dvbpsi.h>

#include <dvbpsi/descriptor.h>
#include <dvbpsi/psi.h>

#include <dvbpsi/atsc_mgt.h>
#include <dvbpsi/atsc_vct.h>
#include <dvbpsi/demux.h>
#include <dvbpsi/dr_09.h>
#include <dvbpsi/dr_0a.h>
#include <dvbpsi/pat.h>
#include <dvbpsi/pmt.h>
