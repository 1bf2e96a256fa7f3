/*
 * Keeps a list of required asset classes, each with a function that looks its asset up. Require
 * fills it during static initialization, Missing goes through it on demand, and EndWithout aborts
 * the program.
 */
#include "core/frame/ShippedOnce.h"

#include <cstdio>
#include <cstdlib>
#include <utility>
#include <vector>

namespace Utils {

namespace {

// Constant once main runs.
std::vector<std::pair<const Engine::Type*, ShippedAssets::Finder>>& Required() {
    // Built on the first call, so static initializers of other files can register before this
    // file's own have run.
    static std::vector<std::pair<const Engine::Type*, ShippedAssets::Finder>> required;
    return required;
}

} // namespace

bool ShippedAssets::Require(const Engine::Type& type, Finder find) {
    Required().emplace_back(&type, find);
    return true;
}

std::string ShippedAssets::Missing() {
    std::string missing;
    for (const auto& [type, find] : Required())
        if (!find())
            missing += (missing.empty() ? "" : ", ") + std::string(type->SimpleName());
    return missing;
}

void ShippedAssets::EndWithout(const Engine::Type& type) {
    const std::string name(type.SimpleName());
    std::fprintf(stderr, "The game can't go on without its %s: it is missing in the content.\n", name.c_str());
    std::abort();
}

} // namespace Utils
