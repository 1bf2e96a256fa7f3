#pragma once

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

// A number that the environment says.
inline int Setting(const char* name, int otherwise) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

// So many processes work at once.
inline int Jobs() {
    return std::max(1, Setting("JOBS", static_cast<int>(std::thread::hardware_concurrency())));
}

// Does each part in a process of its own, which ends without ending what it shares with the others.
template <class Parts, class Do>
void DoAtOnce(const Parts& parts, Do what) {
    int running = 0;
    const auto await = [&running] {
        int status = 0;
        ::wait(&status);
        --running;
        if (status != 0)
            std::printf("One broke down with status %d\n", status);
    };
    for (const auto& part : parts) {
        if (running == Jobs())
            await();
        std::fflush(stdout);
        if (::fork() == 0) {
            what(part);
            std::fflush(stdout);
            ::_exit(0);
        }
        ++running;
    }
    while (running > 0)
        await();
}
