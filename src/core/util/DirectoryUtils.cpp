/*
 * Copies a directory's files, with or without its subdirectories, in two passes. The walk gathers
 * paths relative to the source; then the folders are created and the files copied into them.
 */
#include "core/util/DirectoryUtils.h"

#include <filesystem>
#include <vector>

namespace Utils {

namespace fs = std::filesystem;

void DirectoryUtils::Copy(const std::string& source, const std::string& destination, bool copySubDirs) {
    if (!fs::is_directory(source))
        throw fs::filesystem_error("Source directory does not exist or could not be found: " + source,
                                   std::make_error_code(std::errc::no_such_file_or_directory));
    // Listed whole before anything is created, since the destination may lie inside the source.
    std::vector<fs::path> folders{{}}, files;
    using Walk = fs::recursive_directory_iterator;
    for (Walk entry(source, fs::directory_options::follow_directory_symlink); entry != Walk(); ++entry) {
        // Keeps the next step of the iterator from descending, so only files directly in the
        // source are listed.
        if (!copySubDirs)
            entry.disable_recursion_pending();
        if (!entry->is_directory())
            files.push_back(entry->path().lexically_relative(source));
        else if (copySubDirs)
            folders.push_back(entry->path().lexically_relative(source));
    }
    // The list begins with an empty path, which creates the destination itself.
    for (const fs::path& folder : folders)
        fs::create_directories(destination / folder);
    // An existing target file makes copy_file throw; files copied before it stay.
    for (const fs::path& file : files)
        fs::copy_file(source / file, destination / file);
}

} // namespace Utils
