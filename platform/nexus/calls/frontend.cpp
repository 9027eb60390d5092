#include <nexus/frontend.h>

#include "calls/fixtures.h"
#include "core/handles.h"

using namespace velmo::nexus;

namespace {

struct Frontend : Object {};

} // namespace

NEXUS_FrontendHandle velmo::nexus::makeFrontend(unsigned)
{
    return handles::add<NEXUS_FrontendHandle>(std::make_shared<Frontend>());
}

void NEXUS_Frontend_GetCapabilities(NEXUS_FrontendHandle frontend, NEXUS_FrontendCapabilities *capabilities)
{
    *capabilities = {};
    capabilities->vsb = capabilities->qam = handles::find<Frontend>(frontend) != nullptr;
}
