#pragma once

#include "engine/base/Log.h"

#include <string>
#include <string_view>

// Keeps the errors of a development build for a viewer inside the game, which steps through them with a cursor.
class ExceptionCatcher {
public:
    // For the log. Release builds keep nothing.
    static void LogCatcher(std::string_view logText, std::string_view stackTrace, Engine::LogLevel type);
    static void Add(std::string message);

    static int ErrorsAmount();
    static bool HasErrors() { return ErrorsAmount() > 0; }
    static int CurrentErrorIndex();
    // "ERROR" when there is none at the cursor.
    static std::string CurrentErrorMessage();

    // Both go round at the ends.
    static void NextMessage();
    static void PreviousMessage();
    static void ClearCurrentMessage();
    static void ClearAllMessages();
    // Brings a cursor that left the list to its other end.
    static void FixCurrentMessageIndex();
};
