#pragma once

#include <string>
#include <string_view>
#include <vector>

using LogLevel = int;

/// Prints the lines of those functions whose name holds one of its phrases. For any thread.
class Logger {
public:
    static Logger *getInstance();

    void print(LogLevel level, std::string_view function, std::string_view text) const;
    bool loggingActivated(LogLevel level) const { return level >= min_level; }
    bool print_phrase(std::string_view function) const;

private:
    const LogLevel min_level = 0;
    const std::vector<std::string> phrases = {"DummyPlayer"};
    const bool phrase_filter = true;
};

inline void trace(std::string_view function, std::string_view text = {})
{
    Logger::getInstance()->print(0, function, text);
}
