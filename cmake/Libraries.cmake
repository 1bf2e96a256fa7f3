# Third-party headers are used only by the .cpp files of src/engine/.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
pkg_check_modules(libraries REQUIRED IMPORTED_TARGET
    bullet libenet libwebsockets libcurl zlib sdl2 freetype2 harfbuzz icu-i18n icu-uc fmt libjpeg libpng gl openssl)

add_library(engine_libraries INTERFACE)
target_link_libraries(engine_libraries INTERFACE PkgConfig::libraries Threads::Threads)
