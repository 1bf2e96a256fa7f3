#pragma once

#include "engine/base/Function.h"

#include <string>
#include <string_view>

namespace Engine {

// A file of the Storage that several clients change while they run.
class SharedFile {
public:
    // Writes what the call makes of the present content, which is empty for a missing file. Other clients that run with
    // the same folder wait meanwhile. False when it failed; the old file is then untouched.
    static bool Change(std::string_view name, const Function<std::string(std::string_view present)>& change);
};

} // namespace Engine
