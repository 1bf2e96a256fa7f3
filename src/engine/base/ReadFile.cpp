#include "engine/base/ReadFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

namespace Engine {

bool ReadFile(const std::string& file, std::string& bytes, std::size_t most) {
    const int source = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (source < 0)
        return false;
    struct stat facts = {};
    bool isRead = ::fstat(source, &facts) == 0 && S_ISREG(facts.st_mode);
    if (isRead) {
        bytes.resize(std::min(most, static_cast<std::size_t>(facts.st_size)));
        isRead = ::read(source, bytes.data(), bytes.size()) == std::ssize(bytes);
    }
    ::close(source);
    return isRead;
}

} // namespace Engine
