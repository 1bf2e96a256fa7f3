#include "servers/Seat.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

namespace {

// Places in an empty file. Their locks say everything: they need no room on the disk, and end with the process, however
// it ends.
constexpr off_t owner = 0, guests = 1, ports = 1'000, highestPort = 65'535, processes = 100'000,
                highestProcess = 1 << 22;

struct flock Lock(short type, off_t start, off_t length = 1) {
    struct flock lock = {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = start;
    lock.l_len = length;
    return lock;
}

bool Set(int file, struct flock lock) {
    return ::fcntl(file, F_OFD_SETLK, &lock) == 0;
}

// Where another process has a lock there; -1 when none has.
off_t FindOther(int file, struct flock lock) {
    return ::fcntl(file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK ? lock.l_start : -1;
}

// The number that another process tells by a lock so far behind the first place; 0 for none.
int FindNumber(int file, off_t first, off_t highest) {
    return static_cast<int>(std::max<off_t>(0, FindOther(file, Lock(F_WRLCK, first, highest + 1)) - first));
}

} // namespace

Seat::Seat(const std::string& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    _file = ::open((folder + "/servers.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
}

Seat::~Seat() {
    if (_file >= 0)
        ::close(_file);
}

bool Seat::Take() {
    const bool isTaken = _file < 0 || Set(_file, Lock(F_WRLCK, owner));
    Set(_file, Lock(isTaken ? F_UNLCK : F_RDLCK, guests));
    return isTaken;
}

bool Seat::HasGuests() const {
    return FindOther(_file, Lock(F_WRLCK, guests)) >= 0;
}

int Seat::Port() const {
    return FindNumber(_file, ports, highestPort);
}

int Seat::Processes() const {
    return FindNumber(_file, processes, highestProcess);
}

void Seat::TellOwner(int port, int group) {
    Set(_file, Lock(F_WRLCK, ports + port));
    Set(_file, Lock(F_WRLCK, processes + group));
}
