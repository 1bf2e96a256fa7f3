/*
 * Runs a function in a forked child and tells the parent how it ended. Both share one anonymous
 * mapping, made before the fork: At, Blame and Fail write to it in the child, and Read turns it
 * into a message once waitpid reports the end. The outcome is then kept, since a child can be
 * waited for only once.
 */
#include "servers/trial/Copy.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/Storage.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <exception>
#include <fstream>
#include <new>
#include <stdexcept>

// What both processes see.
struct Copy::Page {
    // The mapping begins as zeros, so a text that was not written reads as empty.
    char step[400];
    char blamed[400];
    char fault[1'600];
};

Copy::Page* Copy::_own = nullptr;

namespace {

// Cuts the text to leave a byte for the zero: a place of 400 holds 399 characters.
template <std::size_t Size>
void Write(char (&place)[Size], std::string_view text) {
    text = text.substr(0, Size - 1);
    *std::ranges::copy(text, place).out = 0;
}

void Limit(int resource, std::size_t most) {
    const rlimit limit{most, most + 1}; // the first ends it by a signal of its own
    ::setrlimit(static_cast<__rlimit_resource>(resource), &limit);
}

std::size_t AddressSpace() {
    std::size_t pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    return pages * static_cast<std::size_t>(::sysconf(_SC_PAGESIZE));
}

// It is silent, takes nothing that was typed to the servers, writes no file, and leaves the processor to others.
void Withdraw(const Copy::Limits& limits) {
    constexpr unsigned slowness = 10; // of a busy machine, at the most
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    for (const int signal : {SIGHUP, SIGINT, SIGTERM})
        std::signal(signal, SIG_DFL);
    // Ignored, so a write past the file limit fails with an error instead of ending the copy.
    std::signal(SIGXFSZ, SIG_IGN);
    const int nowhere = ::open("/dev/null", O_RDWR);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        ::dup2(nowhere, stream);
    [[maybe_unused]] const int niceness = ::nice(limits.patience);
    // The alarm counts real time, for a copy that waits without using the processor: 90 seconds of
    // work allow 900.
    const auto seconds = static_cast<unsigned>(limits.work.count());
    ::alarm(slowness * seconds);
    Limit(RLIMIT_CPU, seconds);
    Limit(RLIMIT_CORE, 0);
    Limit(RLIMIT_FSIZE, 0);
    Limit(RLIMIT_AS, AddressSpace() + limits.memory);
    Engine::Storage::SetFolder("/dev/null");
}

} // namespace

void Copy::At(std::string_view step) {
    if (_own)
        Write(_own->step, step);
}

void Copy::Blame(std::string_view names) {
    if (_own)
        Write(_own->blamed, names);
}

void Copy::Fail(std::string_view fault) {
    if (_own && !_own->fault[0])
        Write(_own->fault, fault);
    ::_exit(1);
}

void Copy::Work(const Engine::Function<void()>& work, const Limits& limits) {
    Withdraw(limits);
    Engine::Log::AddListener([](Engine::LogLevel level, std::string_view text) {
        if (level == Engine::LogLevel::Error)
            Fail(text);
    });
    try {
        work();
    } catch (const std::bad_alloc&) {
        Fail("it takes too much memory");
    } catch (const std::exception& fault) {
        Fail(fault.what());
    }
    ::_exit(0);
}

Copy::Copy(Engine::Function<void()> work, const Limits& limits)
    : _page(static_cast<Page*>(
          ::mmap(nullptr, sizeof(Page), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))) {
    if (_page == MAP_FAILED)
        throw std::runtime_error("There is no memory for a copy of the servers");
    _process = ::fork();
    // The child doesn't return from here: Work ends in _exit, which also skips the exit handlers
    // inherited from the parent.
    if (_process == 0) {
        _own = _page;
        Work(work, limits);
    }
    if (_process < 0)
        _outcome = "there is no room for a copy of the servers";
}

Copy::~Copy() {
    // A failed fork has set _outcome, so kill doesn't get -1, which would reach every process it
    // may signal.
    if (!_outcome) {
        ::kill(_process, SIGKILL);
        Wait();
    }
    ::munmap(_page, sizeof(Page));
}

std::optional<std::string> Copy::Read(bool waits) {
    int end = 0;
    if (_outcome || ::waitpid(_process, &end, waits ? 0 : WNOHANG) == 0)
        return _outcome;
    if (WIFEXITED(end) && WEXITSTATUS(end) == 0)
        return _outcome = "";
    // At the processor limit the signal is SIGXCPU; with no fault written and "day 3" as the step,
    // the text becomes "the servers hang, at day 3".
    const int signal = WIFSIGNALED(end) ? WTERMSIG(end) : 0;
    std::string fault = _page->fault[0]                          ? _page->fault
                        : signal == SIGXCPU || signal == SIGALRM ? "the servers hang"
                                                                 : "the servers crash";
    if (_page->step[0])
        fault += Engine::Format(", at {0}", _page->step);
    if (_page->blamed[0])
        fault += Engine::Format("; it differs in {0}", _page->blamed);
    return _outcome = fault;
}
