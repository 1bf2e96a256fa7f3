#pragma once

#include "engine/base/Format.h"
#include "engine/base/Function.h"

#include <cstdint>
#include <string_view>

namespace Engine {

enum class LogLevel : std::uint8_t { Info, Warning, Error };

// The log of the process. Listeners are called on whichever thread wrote the line.
class Log {
public:
    using Listener = Function<void(LogLevel, std::string_view)>;

    template <class... Args>
    static void Info(std::string_view format, const Args&... args) {
        if (IsHeard(LogLevel::Info))
            Write(LogLevel::Info, Make(format, args...));
    }
    template <class... Args>
    static void Warning(std::string_view format, const Args&... args) {
        Write(LogLevel::Warning, Make(format, args...));
    }
    template <class... Args>
    static void Error(std::string_view format, const Args&... args) {
        Write(LogLevel::Error, Make(format, args...));
    }

    static void Write(LogLevel level, std::string_view text);

    // Whether anyone would see a line of this level.
    static bool IsHeard(LogLevel level);

    // The listener is called until the number is given back.
    static int AddListener(Listener listener);
    static void RemoveListener(int number);

    // Lines below the level are dropped before any listener sees them.
    static void SetMinimumLevel(LogLevel level);

private:
    // A text without arguments is taken as it stands, braces included.
    template <class... Args>
    static std::string Make(std::string_view format, const Args&... args) {
        if constexpr (sizeof...(Args) == 0)
            return std::string(format);
        else
            return Format(format, args...);
    }
};

} // namespace Engine
