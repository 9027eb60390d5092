#include "logger.h"

#include <algorithm>
#include <cstdio>

Logger *Logger::getInstance()
{
    static Logger *const instance = new Logger;
    return instance;
}

void Logger::print(LogLevel level, std::string_view function, std::string_view text) const
{
    if (!loggingActivated(level) || (phrase_filter && !print_phrase(function)))
        return;
    printf("[%s] %s\n", std::string(function).c_str(), std::string(text).c_str());
    fflush(stdout);
}

bool Logger::print_phrase(std::string_view function) const
{
    return std::any_of(phrases.begin(), phrases.end(),
                       [&](const std::string &phrase) { return function.find(phrase) != function.npos; });
}
