/*
 * Collects error texts in order of arrival and keeps a cursor on one of them. The methods that
 * move the cursor or erase a message may leave it outside the list for a moment and then call
 * FixCurrentMessageIndex, which wraps it round.
 */
#include "core/startup/ExceptionCatcher.h"

#include "core/startup/LaunchParams.h"
#include "engine/world/World.h"

#include <vector>

namespace {

struct State {
    std::vector<std::string> errorMessages;
    int currentErrorIndex = 0;

    // The cursor can be -1, after PreviousMessage on an empty list, so the lower end is checked
    // too.
    bool IsAtMessage() const {
        return currentErrorIndex >= 0 && currentErrorIndex < static_cast<int>(errorMessages.size());
    }
};

const Engine::WorldLocal<State> state;

} // namespace

void ExceptionCatcher::LogCatcher(std::string_view logText, std::string_view stackTrace, Engine::LogLevel type) {
    if (!Game::LaunchParams::ReleaseVersion && type == Engine::LogLevel::Error)
        Add(std::string(logText) + "\nStackTrace:\n" + std::string(stackTrace));
}

void ExceptionCatcher::Add(std::string message) {
    state->errorMessages.push_back(std::move(message));
}

int ExceptionCatcher::ErrorsAmount() {
    return static_cast<int>(state->errorMessages.size());
}

int ExceptionCatcher::CurrentErrorIndex() {
    return state->currentErrorIndex;
}

std::string ExceptionCatcher::CurrentErrorMessage() {
    return state->IsAtMessage() ? state->errorMessages[static_cast<std::size_t>(state->currentErrorIndex)] : "ERROR";
}

void ExceptionCatcher::NextMessage() {
    ++state->currentErrorIndex;
    FixCurrentMessageIndex();
}

void ExceptionCatcher::PreviousMessage() {
    --state->currentErrorIndex;
    FixCurrentMessageIndex();
}

void ExceptionCatcher::ClearCurrentMessage() {
    if (!state->IsAtMessage())
        return;
    // The message after the erased one moves under the cursor. Erasing the last of three leaves
    // the cursor at 2 with two messages left, so it wraps to 0.
    state->errorMessages.erase(state->errorMessages.begin() + state->currentErrorIndex);
    FixCurrentMessageIndex();
}

void ExceptionCatcher::ClearAllMessages() {
    *state = {};
}

void ExceptionCatcher::FixCurrentMessageIndex() {
    if (state->currentErrorIndex >= ErrorsAmount())
        state->currentErrorIndex = 0;
    else if (state->currentErrorIndex < 0)
        state->currentErrorIndex = ErrorsAmount() - 1;
}
