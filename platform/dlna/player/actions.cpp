// The calls that ask a server and wait for it.

#include "core/didl.h"
#include "handles.h"

#include <algorithm>
#include <utility>

using namespace velmo::bdlna;

namespace {

constexpr char rootId[] = "0";
constexpr char listingFilter[] = "dc:date,upnp:albumArtURI,upnp:icon";
constexpr unsigned pageSize = 2500;
/// A server may go on for ever.
constexpr unsigned maxEntries = 100'000;

struct Page {
    unsigned returned = 0;
    /// 0 when the server doesn't know.
    unsigned total = 0;
    unsigned updateId = 0;
};

/// Adds what one call of Browse brings.
int browse(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const char *objectId, bool children,
           unsigned start, unsigned count, Page &page, BDlna_Didl &didl)
{
    const auto server = describe(device);
    if (!server || !isPlayer(dmp))
        return BDlna_Error_eInvalidHandle;

    const Answer answer =
        ask(device, {"Browse",
                     {{"Result", true, {}},
                      {"NumberReturned", true, {}},
                      {"TotalMatches", true, {}},
                      {"UpdateID", true, {}},
                      {"ObjectID", false, objectId},
                      {"BrowseFlag", false, children ? "BrowseDirectChildren" : "BrowseMetadata"},
                      {"Filter", false, children ? listingFilter : "*"},
                      {"StartingIndex", false, std::to_string(start)},
                      {"RequestedCount", false, std::to_string(count)},
                      {"SortCriteria", false, {}}},
                     server->service("ContentDirectory")->type});
    if (answer.error)
        return answer.error;

    const std::vector<BUPnPAction::Argument> &results = answer.action.arguments;
    const auto number = [&](int index) {
        return unsigned(strtoul(results[index].value.c_str(), nullptr, 10));
    };
    page = {number(1), number(2), number(3)};
    const bool isEmpty = page.returned == 0 && results[0].value.empty();
    return isEmpty || didl.append(results[0].value) ? BDlna_Error_eSuccess : BDlna_Error_eBadAnswer;
}

} // namespace

int BDlna_Dmp_BrowseDirectChildren(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const char *objectId,
                                   unsigned start, unsigned count, unsigned *returned, unsigned *total,
                                   unsigned *updateId, BDlna_Didl *didl)
{
    count = std::min(count, maxEntries);
    didl->entries.clear();
    Page page;
    for (size_t passed = 0; passed < count;) {
        const size_t before = didl->entries.size();
        const unsigned wanted = std::min<size_t>(count - passed, pageSize);
        if (const int error = browse(dmp, device, objectId, true, start + passed, wanted, page, *didl))
            return error;
        const size_t found = didl->entries.size() - before;
        // A server that ignores the starting index sends its first page again.
        if (found > 0 && before > 0 && didl->entries[before].id == didl->entries[0].id) {
            didl->entries.resize(before);
            break;
        }
        passed += std::max<size_t>(found, page.returned);
        if (found == 0 || (page.total > 0 && start + passed >= page.total))
            break;
    }
    didl->entries.resize(std::min<size_t>(didl->entries.size(), count));
    *returned = didl->entries.size();
    *total = page.total;
    *updateId = page.updateId;
    return BDlna_Error_eSuccess;
}

int BDlna_Dmp_GetRootContainer(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned *count)
{
    BDlna_Didl root;
    const int error = BDlna_Dmp_BrowseMetaData(dmp, device, rootId, &root);
    if (!error && root.entries[0].childCount)
        *count = strtoul(root.entries[0].childCount->c_str(), nullptr, 10);
    return error;
}

int BDlna_Dmp_BrowseRootContainer(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned start,
                                  unsigned count, unsigned *returned, unsigned *total, unsigned *updateId,
                                  BDlna_Didl *didl)
{
    return BDlna_Dmp_BrowseDirectChildren(dmp, device, rootId, start, count, returned, total, updateId, didl);
}

int BDlna_Dmp_BrowseMetaData(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const char *objectId,
                             BDlna_Didl *didl)
{
    didl->entries.clear();
    Page page;
    const int error = browse(dmp, device, objectId, false, 0, 0, page, *didl);
    return !error && didl->entries.empty() ? BDlna_Error_eBadAnswer : error;
}

int BDlna_Dmp_VpopTune(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, int channel, int connectionId,
                       int *httpStatus, char *header, size_t *length)
{
    const size_t room = std::exchange(*length, 0);
    if (!isPlayer(dmp))
        return BDlna_Error_eInvalidHandle;
    BUPnPService service;
    if (const int error = BUPnPControlPoint_GetService(device, "ViewPrimaryOutputPort", &service))
        return error;
    BUPnPAction *tune = BUPnPService_GetAction(&service, "Tune");
    if (!tune || tune->arguments.size() < 2)
        return BDlna_Error_eNoSuchAction;
    tune->arguments[0].value = std::to_string(connectionId);
    tune->arguments[1].value = std::to_string(channel);

    const Answer answer = ask(device, *tune);
    if (answer.httpStatus == 0)
        return answer.error;
    *httpStatus = answer.httpStatus;
    *length = answer.head.copy(header, room);
    return BDlna_Error_eSuccess;
}

int BUPnPControlPoint_GetService(BUPnPRemoteDevice *device, const char *name, BUPnPService *service)
{
    const auto server = describe(device);
    if (!server)
        return BDlna_Error_eInvalidHandle;
    const BUPnPService *found = server->service(name);
    if (!found)
        return BDlna_Error_eNoSuchService;
    *service = *found;
    return BDlna_Error_eSuccess;
}

BUPnPAction *BUPnPService_GetAction(BUPnPService *service, const char *name)
{
    for (BUPnPAction &action : service->actions) {
        if (action.name == name)
            return &action;
    }
    return nullptr;
}

int BUPnPControlPoint_Invoke2(BUPnPRemoteDevice *device, BUPnPAction *action)
{
    Answer answer = ask(device, *action);
    if (!answer.error)
        *action = std::move(answer.action);
    return answer.error;
}

int BUPnPAction_GetStringArgument(const BUPnPAction *action, unsigned index, std::string *value)
{
    if (index >= action->arguments.size())
        return BDlna_Error_eBadAnswer;
    *value = action->arguments[index].value;
    return BDlna_Error_eSuccess;
}
