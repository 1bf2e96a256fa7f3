#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// The files that the application keeps on the device between runs.
class Storage {
public:
    // The user's data folder, unless it was moved.
    static const std::string& Folder();
    static void SetFolder(std::string_view folder);

    // Names are relative to the folder. False when the file is missing or can't be read.
    static bool Read(std::string_view name, std::vector<std::uint8_t>& bytes);
    // Writes beside the old file and renames, so that there is always a whole one. False when it failed; the old file
    // is then untouched.
    static bool Write(std::string_view name, const void* data, std::size_t size);
    // Adds to the end of the file; the system takes it to the disk soon afterwards. False when it failed; the file is
    // then as before.
    static bool Append(std::string_view name, const void* data, std::size_t size);
    static bool Exists(std::string_view name);
    static bool Remove(std::string_view name);
    static bool Rename(std::string_view name, std::string_view newName);
    // The file also gets that name, under which it stays as it is when Write replaces it.
    static bool Link(std::string_view name, std::string_view newName);
};

} // namespace Engine
