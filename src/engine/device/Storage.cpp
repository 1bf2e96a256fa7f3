#include "engine/device/Storage.h"

#include "engine/base/Log.h"
#include "engine/device/SharedFile.h"
#include "engine/world/World.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>

namespace Engine {

namespace {

struct Place {
    Place() {
        if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
            folder = std::string(data) + "/quellbrim";
        else if (const char* home = std::getenv("HOME"))
            folder = std::string(home) + "/.local/share/quellbrim";
        else
            folder = "quellbrim-data";
    }

    std::string folder;
};

const WorldLocal<Place> place;

std::string PathOf(std::string_view name) {
    return place->folder + "/" + std::string(name);
}

// Of several clients one writes at a time.
class Turn {
public:
    Turn() : _file(::open(PathOf(".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
        while (_file >= 0 && ::flock(_file, LOCK_EX) != 0 && errno == EINTR) {
        }
    }
    ~Turn() {
        if (_file >= 0)
            ::close(_file);
    }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

private:
    int _file;
};

bool WriteAll(int file, const char* data, std::size_t size) {
    while (size > 0) {
        const ssize_t written = ::write(file, data, size);
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        data += written;
        size -= static_cast<std::size_t>(written);
    }
    return true;
}

bool WriteBeside(const std::string& path, const void* data, std::size_t size) {
    const std::string beside = path + ".new";
    const int file = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    bool isGood = file >= 0 && WriteAll(file, static_cast<const char*>(data), size) && ::fsync(file) == 0;
    if (file >= 0)
        isGood &= ::close(file) == 0;
    isGood = isGood && std::rename(beside.c_str(), path.c_str()) == 0;
    if (!isGood) {
        Log::Warning("{0} can't be written: {1}", path, std::strerror(errno));
        ::unlink(beside.c_str());
    }
    return isGood;
}

void MakeFolderOf(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
}

} // namespace

const std::string& Storage::Folder() {
    return place->folder;
}

void Storage::SetFolder(std::string_view folder) {
    place->folder = folder;
}

bool Storage::Read(std::string_view name, std::vector<std::uint8_t>& bytes) {
    bytes.clear();
    const int file = ::open(PathOf(name).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    ssize_t count = 0;
    std::uint8_t part[65536];
    while ((count = ::read(file, part, sizeof part)) > 0 || (count < 0 && errno == EINTR))
        if (count > 0)
            bytes.insert(bytes.end(), part, part + count);
    ::close(file);
    return count == 0;
}

bool Storage::Write(std::string_view name, const void* data, std::size_t size) {
    const std::string path = PathOf(name);
    MakeFolderOf(path);
    const Turn turn;
    return WriteBeside(path, data, size);
}

bool SharedFile::Change(std::string_view name, const Function<std::string(std::string_view present)>& change) {
    const std::string path = PathOf(name);
    MakeFolderOf(path);
    const Turn turn;
    std::vector<std::uint8_t> bytes;
    if (!Storage::Read(name, bytes) && Storage::Exists(name))
        return false;
    const std::string changed = change({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    return WriteBeside(path, changed.data(), changed.size());
}

bool Storage::Append(std::string_view name, const void* data, std::size_t size) {
    const std::string path = PathOf(name);
    MakeFolderOf(path);
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    const off_t before = file < 0 ? 0 : ::lseek(file, 0, SEEK_END);
    const bool isGood = file >= 0 && WriteAll(file, static_cast<const char*>(data), size);
    if (!isGood)
        Log::Warning("{0} can't be written: {1}", path, std::strerror(errno));
    if (file >= 0 && !isGood && ::ftruncate(file, before) != 0)
        Log::Warning("{0} ends with half of something: {1}", path, std::strerror(errno));
    if (file >= 0)
        ::close(file);
    return isGood;
}

bool Storage::Exists(std::string_view name) {
    std::error_code error;
    return std::filesystem::is_regular_file(PathOf(name), error);
}

bool Storage::Remove(std::string_view name) {
    return ::unlink(PathOf(name).c_str()) == 0;
}

bool Storage::Rename(std::string_view name, std::string_view newName) {
    return std::rename(PathOf(name).c_str(), PathOf(newName).c_str()) == 0;
}

bool Storage::Link(std::string_view name, std::string_view newName) {
    if (!Exists(name))
        return false;
    Remove(newName);
    return ::link(PathOf(name).c_str(), PathOf(newName).c_str()) == 0;
}

} // namespace Engine
