#pragma once

#include <nexus/tvcontrol.h>

#include <functional>
#include <map>
#include <optional>

namespace Json {
class Value;
}

namespace velmo::nexus {

class Switchboard;

/// Carries out tvctl's commands, on the switchboard's thread. The parts of the board add theirs while it is
/// being built; tvctl's help text describes them.
class Console {
public:
    using Words = std::vector<std::string>;
    /// Gets the words after its name.
    using Command = std::function<TvAnswer(const Words &)>;
    /// Adds members to the object that `tvctl state` prints.
    using Describer = std::function<void(Json::Value &state)>;

    explicit Console(Switchboard &switchboard);

    void addCommand(const std::string &name, Command command) { m_commands[name] = std::move(command); }
    void addState(Describer describer) { m_describers.push_back(std::move(describer)); }

    TvAnswer execute(const std::string &line) const;

private:
    TvAnswer state() const;

    std::map<std::string, Command> m_commands;
    std::vector<Describer> m_describers;
};

/// A whole word as a decimal number, or a hexadecimal one after "0x", of at most `limit`.
std::optional<uint32_t> parseNumber(const std::string &word, uint32_t limit = UINT32_MAX);

} // namespace velmo::nexus
