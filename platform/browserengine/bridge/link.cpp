/*
 * Serves one web process: readOne() takes a message per turn of the main loop, and handle() opens
 * and closes documents or answers requests through them. While a document serves a request it may
 * call back into the page; Link::callBack() then handles further messages until the callback is
 * done, so handle(), answer() and callBack() can nest. m_requests is the stack of that nesting.
 * Rationed requests run up a debt that makes readOne() pause.
 */
#include "bridge/link.h"

namespace velmo::web {

namespace {

/// For all callbacks of one request and of those nested in it.
constexpr std::chrono::milliseconds callbackPatience(250);
/// 100 rationed requests a second, and 500 at once.
constexpr std::chrono::milliseconds requestPrice(10), credit(5000);
// A request beyond this depth gets the empty reply, which bounds the recursion.
constexpr size_t maxNesting = 32;
/// WebKit allows a page 1000 frames.
constexpr size_t maxDocuments = 4096;

Fields named(const char *name, Fields fields)
{
    fields.emplace(fields.begin(), std::string(name));
    return fields;
}

} // namespace

void Script::notify(const char *name, Fields fields) const
{
    m_link->m_channel.send({Message::Notice, m_document, 0, named(name, std::move(fields))});
}

void Script::callBack(const char *name, Fields fields) const
{
    // With no request open no script is waiting for a reply, so the call goes out as a notice.
    if (m_link->m_requests.empty())
        notify(name, std::move(fields));
    else
        m_link->callBack(m_document, named(name, std::move(fields)));
}

Link::Link(int socket, LinkOwner &owner, std::function<void()> ended)
    : m_channel(socket), m_owner(owner), m_ended(std::move(ended))
{
    listen();
}

Link::~Link()
{
    // A Script given to a document points to this link, so the documents go while the other
    // members still exist.
    m_documents.clear();
}

void Link::listen()
{
    m_readable.watch(m_channel.descriptor(), G_IO_IN, [this] { readOne(); });
}

void Link::readOne()
{
    // Without a deadline this is a single try. A message that has come in part stays in the
    // channel until the next turn.
    if (const std::optional<Message> message = m_channel.receive())
        handle(*message);
    // No request is being served here any more, so the closed documents can go.
    m_closed.clear();
    // m_ended destroys this link. It is moved out first so that the function outlives the member,
    // and nothing may touch the link after the call.
    if (m_channel.isBroken())
        std::exchange(m_ended, {})();
    else if (m_debt > Channel::Clock::now() + credit)
        m_readable.after(requestPrice, [this] { listen(); });
}

void Link::handle(const Message &message)
{
    Arguments arguments(message.fields);
    switch (message.kind) {
    case Message::Hello:
        // The first number other than 0 stays; a later Hello can't move the process to another
        // window.
        if (!m_window)
            m_window = arguments.integer();
        break;
    case Message::Open:
        if (m_documents.size() < maxDocuments && !m_documents.count(message.document)) {
            // Taken in a statement of its own, because the order in which a call's arguments are
            // evaluated isn't fixed and the origin comes before the flag.
            const std::string &origin = arguments.text();
            m_documents[message.document] =
                m_owner.openDocument(m_window, {*this, message.document}, origin, arguments.flag());
        }
        break;
    case Message::Close:
        // The document may be serving a request further up the stack, so it is set aside and not
        // destroyed yet.
        if (auto document = m_documents.extract(message.document))
            m_closed.push_back(std::move(document.mapped()));
        break;
    case Message::Request:
        // A reply beyond the limits isn't sent. The empty one takes its place, as the script
        // stands still until it gets an answer.
        if (!m_channel.send({Message::Reply, message.document, message.request, answer(message)}))
            m_channel.send({Message::Reply, message.document, message.request, {}});
        break;
    default: // The end of a callback that was not waited for.
        break;
    }
}

/// An empty reply is a refusal.
Fields Link::answer(const Message &request)
{
    Arguments arguments(request.fields);
    const std::string &name = arguments.text();
    // Document 0 stands for no page: the first field is then what mayRead() is asked about.
    if (request.document == 0)
        return {m_owner.mayRead(m_window, name)};

    const auto document = m_documents.find(request.document);
    if (document == m_documents.end() || m_requests.size() == maxNesting)
        return {};
    // Nested requests inherit the outermost one's deadline. One that arrives after 200 ms has 50
    // ms left, not another 250.
    const auto patience =
        m_requests.empty() ? Channel::Clock::now() + callbackPatience : m_requests[0].patience;
    // The debt is a point in time that each rationed request moves 10 ms ahead, starting from now
    // if it has passed. 500 at once bring it to 5000 ms ahead; one more exceeds the credit, and
    // reading rests for 10 ms.
    if (document->second->isRationed(name))
        m_debt = std::max(m_debt, Channel::Clock::now()) + requestPrice;
    // Pushed before serve(), since callBack() takes the request's number and deadline from the
    // top.
    m_requests.push_back({request.request, patience});
    Fields reply = document->second->serve(name, arguments);
    m_requests.pop_back();
    return reply;
}

void Link::callBack(uint32_t document, Fields fields)
{
    // A copy, as nested requests change m_requests during the wait.
    const Request request = m_requests.back();
    if (!m_channel.send({Message::Callback, document, request.number, std::move(fields)}))
        return;
    // Once the time is up, further callbacks of the request are still sent but not waited for.
    while (Channel::Clock::now() < request.patience) {
        const std::optional<Message> message = m_channel.receive(request.patience);
        if (!message || (message->kind == Message::Done && message->request == request.number))
            return;
        // The callback's script may make requests of its own and can't finish without their
        // replies.
        handle(*message);
    }
}

} // namespace velmo::web
