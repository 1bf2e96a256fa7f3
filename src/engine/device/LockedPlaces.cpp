#include "engine/device/LockedPlaces.h"

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>

namespace Engine {

namespace {

struct flock Places(short type, off_t first, off_t count = 1) {
    struct flock lock = {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = first;
    lock.l_len = count;
    return lock;
}

bool Set(int file, struct flock lock) {
    return ::fcntl(file, F_OFD_SETLK, &lock) == 0;
}

} // namespace

LockedPlaces::LockedPlaces(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    _file = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
}

LockedPlaces::~LockedPlaces() {
    if (_file >= 0)
        ::close(_file);
}

bool LockedPlaces::Lock(std::int64_t place) const {
    return Set(_file, Places(F_WRLCK, place));
}

bool LockedPlaces::Share(std::int64_t place) const {
    return Set(_file, Places(F_RDLCK, place));
}

void LockedPlaces::Leave(std::int64_t place) const {
    Set(_file, Places(F_UNLCK, place));
}

std::int64_t LockedPlaces::FindOther(std::int64_t first, std::int64_t count) const {
    struct flock lock = Places(F_WRLCK, first, count);
    return ::fcntl(_file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK ? lock.l_start : -1;
}

} // namespace Engine
