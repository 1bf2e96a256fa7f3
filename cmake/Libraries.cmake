# Third-party headers are used only in src/engine/.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
pkg_check_modules(libraries REQUIRED IMPORTED_TARGET
    bullet libenet libwebsockets libcurl zlib sdl2 freetype2 harfbuzz icu-i18n icu-uc fmt libjpeg libpng gl openssl)

# These are opened when they are first called (engine/device/LateLibrary.h). Not to link them shows what their lists lack.
get_target_property(linked PkgConfig::libraries INTERFACE_LINK_LIBRARIES)
list(FILTER linked EXCLUDE REGEX "/lib(SDL2|GL|curl|freetype|harfbuzz|icu[a-z0-9]+)\\.so$")
set_target_properties(PkgConfig::libraries PROPERTIES INTERFACE_LINK_LIBRARIES "${linked}")

add_library(engine_libraries INTERFACE)
target_link_libraries(engine_libraries INTERFACE PkgConfig::libraries Threads::Threads)
