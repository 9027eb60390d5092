// The calls that ask a server and wait for it.

#include "core/didl.h"
#include "handles.h"

#include <algorithm>
#include <utility>

using namespace velmo::bdlna;

namespace {

constexpr char rootId[] = "0";
constexpr char listingFilter[] = "dc:date,upnp:albumArtURI,upnp:icon";
constexpr unsigned largestPage = 2500;
/// An entry that can't be read hides the rest of its page, which is then asked for again. So often at most.
constexpr int maxGaps = 100;
/// A server may go on for ever.
constexpr unsigned maxEntries = 100'000;

/// One call of Browse, which is under way from the start.
class Page {
public:
    Page(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const char *objectId, bool children, unsigned start,
         unsigned count)
    {
        // Without a known server and player nothing is asked and m_answer stays invalid. wait()
        // turns that into the error, since a constructor can't return one.
        const auto server = describe(device);
        if (!server || !isPlayer(dmp))
            return;
        // The results stand first because number() and appendTo() read them back by position: 0 is
        // the document, 1 to 3 the numbers.
        m_answer = ask(device, {"Browse",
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
    }

    int wait()
    {
        if (!m_answer.valid())
            return BDlna_Error_eInvalidHandle;
        Answer answer = m_answer.get();
        m_results = std::move(answer.action.arguments);
        return answer.error;
    }

    // After a wait that has succeeded.
    unsigned returned() const { return number(1); }
    /// 0 when the server doesn't know.
    unsigned total() const { return number(2); }
    unsigned updateId() const { return number(3); }
    bool appendTo(BDlna_Didl &didl) const
    {
        const std::string &document = m_results[0].value;
        // No entries and no document make a valid empty page. An empty text beside a count above 0
        // goes to append(), which decides.
        return (returned() == 0 && document.empty()) || didl.append(document);
    }

private:
    // strtoul() gives 0 for an empty or non-numeric text.
    unsigned number(int index) const { return strtoul(m_results[index].value.c_str(), nullptr, 10); }

    std::future<Answer> m_answer;
    std::vector<BUPnPAction::Argument> m_results;
};

} // namespace

int BDlna_Dmp_BrowseDirectChildren(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const char *objectId,
                                   unsigned start, unsigned count, unsigned *returned, unsigned *total,
                                   unsigned *updateId, BDlna_Didl *didl)
{
    count = std::min(count, maxEntries);
    std::vector<BDlna_Didl::Entry> &entries = didl->entries;
    entries.clear();
    unsigned pageSize = largestPage;
    // How many entries from `start` on the server has accounted for, whether or not they could be
    // read. It must not exceed `count` when nextPage() is called, or the unsigned subtraction
    // there wraps.
    size_t passed = 0;
    int gaps = 0;
    const auto nextPage = [&] {
        return Page(dmp, device, objectId, true, start + passed, std::min<size_t>(count - passed, pageSize));
    };
    for (std::optional<Page> coming = nextPage(); coming;) {
        // Leaves `coming` empty, so the loop ends unless this round asks for another page.
        Page page = *std::exchange(coming, std::nullopt);
        const int error = page.wait();
        // `passed` hasn't moved, so the retry begins at the same entry with a smaller page, 250
        // after 2500. The size isn't raised again for later pages.
        if (error == BDlna_Error_eTooLong && pageSize > 1) {
            pageSize /= 10;
            coming = nextPage();
            continue;
        }
        // `didl` keeps the entries of earlier pages, but `*returned` isn't set.
        if (error)
            return error;
        *total = page.total();
        *updateId = page.updateId();
        passed += page.returned();
        // The server makes the next page while this one is read.
        const auto goOn = [&] {
            // Where the total is unknown, the listing goes on until `count` is reached or a page
            // reports no entries.
            if (page.returned() > 0 && passed < count && (*total == 0 || start + passed < *total))
                coming = nextPage();
        };
        goOn();

        const size_t before = entries.size();
        if (!page.appendTo(*didl))
            return BDlna_Error_eBadAnswer;
        const size_t read = entries.size() - before;
        // A server that ignores the starting index sends its first page again.
        if (read > 0 && before > 0 && entries[before].id == entries[0].id) {
            entries.resize(before);
            break;
        }
        if (read >= page.returned())
            continue;
        g_warning("only %zu of %u entries of \"%s\" can be read", read, page.returned(), objectId);
        // If 3 of 10 entries are read, 7 count as hidden and the next page starts at the fourth,
        // the one that can't be read. If that page yields none of its 7, max() counts one as dealt
        // with, so 6 are hidden and the next start is past the bad entry. After maxGaps such
        // retries the hidden entries are left out and the listing goes on.
        if (const size_t hidden = page.returned() - std::max<size_t>(read, 1);
            hidden > 0 && gaps++ < maxGaps) {
            passed -= hidden;
            // The page asked for ahead starts behind the hidden entries, so one from the corrected
            // index takes its place.
            coming.reset();
            goOn();
        }
    }
    // Trims what a server sent beyond the request. `*returned` counts the entries read, which can
    // be fewer than the server reported.
    entries.resize(std::min<size_t>(entries.size(), count));
    *returned = entries.size();
    return BDlna_Error_eSuccess;
}

int BDlna_Dmp_GetRootContainer(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned *count)
{
    BDlna_Didl root;
    const int error = BDlna_Dmp_BrowseMetaData(dmp, device, rootId, &root);
    // Success guarantees entry 0. Without a childCount, `*count` keeps the caller's value.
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
    Page page(dmp, device, objectId, false, 0, 0);
    if (const int error = page.wait())
        return error;
    // An answer with no entries and no document passes appendTo(), so the second check is what
    // makes entry 0 certain on success.
    return page.appendTo(*didl) && !didl->entries.empty() ? BDlna_Error_eSuccess : BDlna_Error_eBadAnswer;
}

int BDlna_Dmp_VpopTune(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, int channel, int connectionId,
                       int *httpStatus, char *header, size_t *length)
{
    // Cleared first, so that every early return reports no bytes copied.
    const size_t room = std::exchange(*length, 0);
    if (!isPlayer(dmp))
        return BDlna_Error_eInvalidHandle;
    BUPnPService service;
    if (const int error = BUPnPControlPoint_GetService(device, "ViewPrimaryOutputPort", &service))
        return error;
    BUPnPAction *tune = BUPnPService_GetAction(&service, "Tune");
    if (!tune || tune->arguments.size() < 2)
        return BDlna_Error_eNoSuchAction;
    // Filled in by position, whatever the names: the connection first, then the channel.
    tune->arguments[0].value = std::to_string(connectionId);
    tune->arguments[1].value = std::to_string(channel);

    const Answer answer = ask(device, *tune).get();
    // With any other status answer.error is passed over, so a refusal shows only in what is copied
    // out.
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

// The result points into `service->actions`, and is valid only while that list stays unchanged.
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
    Answer answer = ask(device, *action).get();
    // Replaced only on success, so after an error the caller still has the arguments it filled in.
    if (!answer.error)
        *action = std::move(answer.action);
    return answer.error;
}

int BUPnPAction_GetStringArgument(const BUPnPAction *action, unsigned index, std::string *value)
{
    // The index runs through the whole list; isOutput isn't looked at.
    if (index >= action->arguments.size())
        return BDlna_Error_eBadAnswer;
    *value = action->arguments[index].value;
    return BDlna_Error_eSuccess;
}
