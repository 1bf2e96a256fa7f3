#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>

namespace Game {

enum class ResourceLoadingResult : std::int32_t {
    Unknown,
    Success,
    Failure,
    LoadedAndImmediatelyUnloaded, // the request was given back before its asset came
    Restricted
};

// Names one request for an asset. Whoever asked for the asset holds the id and gives it back with it.
struct AsyncRequestId {
    std::uint64_t Value = 0;

    static const AsyncRequestId None;

    // Never the same twice in a run.
    static AsyncRequestId Next();

    bool IsNone() const { return Value == 0; }
    bool IsMax() const { return Value == UINT64_MAX; }
    std::uint64_t NextValue() const { return Value + 1; }

    auto operator<=>(const AsyncRequestId&) const = default;
    std::string ToString() const { return std::to_string(Value); }
};

inline constexpr AsyncRequestId AsyncRequestId::None{};

} // namespace Game

template <>
struct std::hash<Game::AsyncRequestId> {
    std::size_t operator()(Game::AsyncRequestId id) const { return static_cast<std::size_t>(id.Value); }
};
