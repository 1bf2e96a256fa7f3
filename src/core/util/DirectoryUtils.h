#pragma once

#include <string>

namespace Utils {

// Nothing in the game needs it yet.
class DirectoryUtils {
public:
    // Existing files are never overwritten. Throws std::filesystem::filesystem_error; what was copied by then stays.
    static void Copy(const std::string& source, const std::string& destination, bool copySubDirs);
};

} // namespace Utils
