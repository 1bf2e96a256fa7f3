#pragma once

#include <cstdint>
#include <string>

namespace Engine {

// Numbered places in an empty file, by which processes tell each other of themselves. A lock needs no room on the disk,
// and ends with its process, however that ends.
class LockedPlaces {
public:
    explicit LockedPlaces(const std::string& path);
    ~LockedPlaces();
    LockedPlaces(const LockedPlaces&) = delete;

    // False where no file can be made; then nothing is locked.
    bool IsThere() const { return _file >= 0; }
    // False when another process has locked it. Several may share a place.
    bool Lock(std::int64_t place) const;
    bool Share(std::int64_t place) const;
    void Leave(std::int64_t place) const;
    // Of these, one that another process has locked; -1 for none.
    std::int64_t FindOther(std::int64_t first, std::int64_t count = 1) const;

private:
    int _file;
};

} // namespace Engine
