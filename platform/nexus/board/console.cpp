/*
 * Runs text commands that other parts of the board have registered, whether they arrive through
 * the switchboard or by a direct call. The first word picks the command and the rest are its
 * arguments; the answer's success and text become the reply. The built-in "state" command lets
 * each registered describer add to one JSON object.
 */
#include "board/console.h"

#include "link/protocol.h"
#include "link/switchboard.h"

#include <json/value.h>
#include <json/writer.h>

#include <charconv>
#include <iterator>
#include <sstream>

namespace velmo::nexus {

namespace {

class ConsoleSession : public Session {
public:
    explicit ConsoleSession(const Console &console) : m_console(console) {}

    Message handle(const Message &request) override
    {
        const TvAnswer answer = m_console.execute(request.bytes());
        return {answer.ok ? console::Success : console::Failure, answer.text};
    }

private:
    const Console &m_console;
};

} // namespace

Console::Console(Switchboard &switchboard)
{
    switchboard.offer(console::service, [this](unsigned, std::shared_ptr<Peer>) {
        return std::make_unique<ConsoleSession>(*this);
    });
    addCommand("state", [this](const Words &) { return state(); });
}

TvAnswer Console::execute(const std::string &line) const
{
    std::istringstream stream(line);
    std::string name;
    stream >> name;
    const auto command = m_commands.find(name);
    if (command == m_commands.end())
        return {false, "unknown command \"" + name + '"'};
    // Reads on behind the name, splitting at white space: "mcu interrupt 5 1" gives the command
    // mcu the words interrupt, 5 and 1. There is no quoting.
    return command->second(Words(std::istream_iterator<std::string>(stream), {}));
}

TvAnswer Console::state() const
{
    Json::Value state;
    for (const Describer &describe : m_describers)
        describe(state);
    Json::StreamWriterBuilder format;
    format["indentation"] = "  ";
    format["commentStyle"] = "None";
    // Makes jsoncpp put a space only after the colon, not before it.
    format["enableYAMLCompatibility"] = true;
    return {true, Json::writeString(format, state)};
}

std::optional<uint32_t> parseNumber(const std::string &word, uint32_t limit)
{
    const bool hexadecimal = word.rfind("0x", 0) == 0;
    const char *end = word.data() + word.size();
    uint32_t number = 0;
    // from_chars doesn't know the prefix "0x", so it is skipped by hand; a bare "0x" then fails
    // for want of digits. It takes no sign or leading space for an unsigned number and reports
    // overflow. "0x1F" gives 31, while "12a" is refused because reading stops before the end.
    const auto result =
        std::from_chars(word.data() + (hexadecimal ? 2 : 0), end, number, hexadecimal ? 16 : 10);
    if (result.ec != std::errc() || result.ptr != end || number > limit)
        return std::nullopt;
    return number;
}

} // namespace velmo::nexus
