#pragma once

#include "base/channel.h"

#include <map>

namespace velmo::web {

class Link;

/// The way to the engine's scripts in one document; valid as long as the document's server lives.
class Script {
public:
    Script(Link &link, uint32_t document) : m_link(&link), m_document(document) {}

    /// Runs the handler of that name later.
    void notify(const char *name, Fields fields = {}) const;
    /// Runs it inside the request that is being served and waits for it, for a while; else it is a notice.
    void callBack(const char *name, Fields fields) const;

private:
    Link *m_link;
    uint32_t m_document;
};

/// Answers one document's requests, and is destroyed when the document has gone, never during a request.
class DocumentServer {
public:
    virtual ~DocumentServer() = default;
    virtual Fields serve(const std::string &name, Arguments &arguments) = 0;
    /// A page that makes too many of these, which may each leave a line in the log, is slowed down.
    virtual bool isRationed(const std::string &name) const = 0;
};

/// What a link needs of the engine. Windows go by their numbers, since a process may outlast its window.
class LinkOwner {
public:
    /// A local document has its address for an origin.
    virtual std::unique_ptr<DocumentServer> openDocument(int window, Script script, const std::string &origin,
                                                         bool isTop) = 0;
    virtual bool mayRead(int window, const std::string &url) = 0;
    /// Pages have filled the network process, which has ended with them. WebKit hasn't started the next yet.
    virtual void networkProcessEnded() = 0;

protected:
    ~LinkOwner() = default;
};

/// The host's end of the bridge to one web process. Owned by the bridge, on the engine's thread.
class Link {
public:
    /// `ended` is called from the main loop, and may destroy the link.
    Link(int socket, LinkOwner &owner, std::function<void()> ended);
    ~Link();

    int window() const { return m_window; }

private:
    friend class Script;
    struct Request {
        uint32_t number;
        /// Until when callbacks are waited for.
        Channel::Clock::time_point patience;
    };

    void listen();
    void readOne();
    void handle(const Message &message);
    Fields answer(const Message &request);
    void callBack(uint32_t document, Fields fields);

    Channel m_channel;
    LinkOwner &m_owner;
    std::function<void()> m_ended;
    int m_window = 0;
    /// Those being served, the innermost last.
    std::vector<Request> m_requests;
    std::map<uint32_t, std::unique_ptr<DocumentServer>> m_documents;
    std::vector<std::unique_ptr<DocumentServer>> m_closed;
    /// When the rationed requests so far will have been paid for.
    Channel::Clock::time_point m_debt;
    Source m_readable;
};

} // namespace velmo::web
