/*
 * Collects functions in a list and runs them in the order of their registration, which is
 * unspecified between constants of different .cpp files.
 */
#include "config/patch/PatchCompletion.h"

#include <vector>

namespace Utils {

namespace {

// Constant once main runs.
std::vector<void (*)()>& Completions() {
    // Being local, the list is constructed at its first use, so it exists whichever file's
    // constants are initialized first.
    static std::vector<void (*)()> completions;
    return completions;
}

} // namespace

PatchCompletion::PatchCompletion(void (*complete)()) {
    Completions().push_back(complete);
}

void PatchCompletion::Run() {
    for (const auto complete : Completions())
        complete();
}

} // namespace Utils
