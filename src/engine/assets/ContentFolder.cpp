/*
 * Takes a folder for the game's content if it has a "resources" folder inside; a check that fails
 * counts as absent, and the message gives the absolute path.
 */
#include "engine/assets/ContentFolder.h"

#include "engine/base/Format.h"

#include <filesystem>

namespace Engine {

std::string ContentFolderProblem(std::string_view folder) {
    namespace Files = std::filesystem;
    std::error_code error;
    if (Files::is_directory(Files::path(folder) / "resources", error))
        return {};
    return Format("There is no game content in {0}. Start this in the project's folder.",
                  Files::absolute(folder, error).string());
}

} // namespace Engine
