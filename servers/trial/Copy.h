#pragma once

#include "engine/base/Function.h"

#include <chrono>
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// Does something in a copy of this process, where it may crash, hang or fill the memory without harm. Nothing of it
// reaches a client or the disk. What the copy logs as an error, or throws, is what is wrong.
class Copy {
public:
    struct Limits {
        std::chrono::seconds work{90};             // of a processor
        std::size_t memory = std::size_t{3} << 29; // bytes, beside what is there already
        int patience = 5;                          // towards whoever else wants the processor, as for "nice"
    };

    // In the copy: what it does now, so that one knows where it ended.
    static void At(std::string_view step);
    // What may be to blame.
    static void Blame(std::string_view names);
    // Ends the copy. Of several mistakes the first counts.
    [[noreturn]] static void Fail(std::string_view fault);

    Copy(Engine::Function<void()> work, const Limits& limits);
    explicit Copy(Engine::Function<void()> work) : Copy(std::move(work), Limits()) {}
    ~Copy();
    Copy(const Copy&) = delete;

    // None while it is at work; then what is wrong, which is empty where nothing is.
    std::optional<std::string> Outcome() { return Read(false); }
    std::string Wait() { return *Read(true); }

private:
    struct Page;

    [[noreturn]] static void Work(const Engine::Function<void()>& work, const Limits& limits);
    std::optional<std::string> Read(bool waits);

    static Page* _own; // of the copy that this process is
    Page* _page;
    int _process = 0;
    std::optional<std::string> _outcome;
};
