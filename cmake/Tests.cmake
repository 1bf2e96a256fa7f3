enable_testing()
find_package(GTest REQUIRED)

# Each process reads the content once and runs every so-manieth test, so that long neighbours don't wait for each other.
function(add_tests target processes)
    math(EXPR last "${processes} - 1")
    foreach(shard RANGE ${last})
        add_test(NAME ${target}_${shard} COMMAND ${target} --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
        set_tests_properties(${target}_${shard} PROPERTIES
            ENVIRONMENT "GTEST_TOTAL_SHARDS=${processes};GTEST_SHARD_INDEX=${shard}")
    endforeach()
endfunction()

# tests/ mirrors src/: what lies in tests/engine/ needs the engine alone.
sources_below(engine_test_sources tests/engine/*.cpp)
add_executable(engine_tests ${engine_test_sources} servers/WebSocketServer.cpp)
join_sources(engine_tests)
target_include_directories(engine_tests PRIVATE ${CMAKE_SOURCE_DIR} tests)
target_link_libraries(engine_tests PRIVATE engine GTest::gmock GTest::gtest_main)
add_tests(engine_tests 8)

sources_below(game_test_sources tests/*.cpp)
list(FILTER game_test_sources EXCLUDE REGEX "/tests/(engine|fuzz)/")
add_executable(game_tests ${game_test_sources})
join_sources(game_tests)
target_include_directories(game_tests PRIVATE tests)
target_link_libraries(game_tests PRIVATE local_servers game engine SDL2 GTest::gmock GTest::gtest_main)
add_dependencies(game_tests servers) # which one test ends again and again
add_tests(game_tests 64)

# Each fuzz target is one file; its seeds lie in tests/fuzz/corpus/<name>/ and are replayed as a test.
sources_below(fuzz_sources tests/fuzz/*.cpp)
foreach(source ${fuzz_sources})
    get_filename_component(name ${source} NAME_WE)
    add_executable(fuzz_${name} ${source})
    target_include_directories(fuzz_${name} PRIVATE ${CMAKE_SOURCE_DIR} tests)
    target_link_libraries(fuzz_${name} PRIVATE game engine)
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
    add_test(NAME fuzz_corpus_${name}
        COMMAND fuzz_${name} -runs=0 -artifact_prefix=${CMAKE_BINARY_DIR}/ ${CMAKE_SOURCE_DIR}/tests/fuzz/corpus/${name}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
endforeach()
target_sources(fuzz_RealMatch PRIVATE tests/battle/TestLoadouts.cpp)

find_package(benchmark QUIET)
if(benchmark_FOUND)
    sources_below(bench_sources bench/*.cpp)
    foreach(source ${bench_sources})
        get_filename_component(name ${source} NAME_WE)
        add_executable(bench_${name} EXCLUDE_FROM_ALL ${source} tests/config/MovedConfiguration.cpp
                       tests/battle/TestLoadouts.cpp)
        target_link_libraries(bench_${name} PRIVATE game engine benchmark::benchmark_main)
        target_include_directories(bench_${name} PRIVATE ${CMAKE_SOURCE_DIR} tests)
    endforeach()
    foreach(name Changes Progress)
        target_link_libraries(bench_${name} PRIVATE local_servers)
    endforeach()
    foreach(name Evenness Line Parity Servers Signs)
        target_link_libraries(bench_${name} PRIVATE local_servers GTest::gtest)
        target_sources(bench_${name} PRIVATE tests/session/OnlineMatch.cpp tests/meta/TestMetaConnection.cpp)
    endforeach()
    target_sources(bench_MetaRoundTrips PRIVATE servers/WebSocketServer.cpp)
    target_sources(bench_List PRIVATE tests/ui/widgets/ListFixture.cpp)
    target_link_libraries(bench_List PRIVATE GTest::gtest)
    target_link_libraries(bench_Weapons PRIVATE GTest::gmock)
    target_link_libraries(bench_Leftovers PRIVATE GTest::gmock)
    foreach(name Menu StillPages)
        target_sources(bench_${name} PRIVATE tests/ui/Menus.cpp tests/meta/TestMetaConnection.cpp)
        target_link_libraries(bench_${name} PRIVATE GTest::gmock)
    endforeach()
endif()

add_test(NAME complete_texts COMMAND text_tables --complete ${CMAKE_SOURCE_DIR}/content)
add_test(NAME content COMMAND content_tool ${CMAKE_SOURCE_DIR}/content check)
add_test(NAME folder_as_patch COMMAND content_tool ${CMAKE_SOURCE_DIR}/content read ${CMAKE_SOURCE_DIR}/content)
set_tests_properties(folder_as_patch PROPERTIES PASS_REGULAR_EXPRESSION "can't be read")

# The layers below the game include nothing of it, and only what starts the game includes its interface. The meta server
# has layers, too: what there is, what happens with it, and who answers requests.
set(layers engine|core|config|battle_net|meta)
set(starters ui|launch|devtools|app)
add_test(NAME layers COMMAND sh -c "
    ! grep -rnE '^#include \"[a-z_]+/' src/engine src/core src/config src/battle_net src/meta |
        grep -vE '#include \"(${layers})/' &&
    ! grep -rn '^#include \"ui/' src | grep -vE '^src/(${starters})/' &&
    cd servers/meta &&
    ! grep -r 'include \"servers/meta/' data | grep -v '/meta/data/' &&
    ! grep -r 'include \"servers/meta/' operations | grep -vE '/meta/(data|operations)/' &&
    ! grep -r 'include \"servers/meta/' handlers | grep -vE '/meta/(data|operations|handlers)/'"
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})

# The game starts from whatever folder it was unpacked to, also after that was renamed, twice at once, and by a link.
add_test(NAME first_start WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMAND bash -euc [[
    folder=$(mktemp -d)
    trap 'rm -r "$folder"' EXIT
    mkdir "$folder/game"
    cp -r --parents play scripts cmake CMakePresets.json src/core/text src/engine/assets "$folder/game"
    cat >"$folder/game/CMakeLists.txt" <<'END'
cmake_minimum_required(VERSION 3.25)
project(game NONE)
foreach(tool text_tables content_tool)
    add_executable(${tool} IMPORTED)
    set_target_properties(${tool} PROPERTIES IMPORTED_LOCATION /bin/true)
endforeach()
add_custom_target(client COMMAND mkdir busy COMMAND sleep 0.5 COMMAND rmdir busy COMMAND ln -sf /bin/true client)
include(cmake/Content.cmake)
END
    cd "$folder"
    ln -s game/play link
    ./link --help &
    game/play --help
    wait $!
    mv game "game (1)"
    "game (1)/play" --help
    # Who had to be root for the packages goes on as himself.
    himself="setpriv --reuid 65534 --clear-groups"
    if [ "$(id -u)" = 0 ] && chown -R 65534 . && $himself test -w game*; then
        rm -r "game (1)/build"
        "game (1)/play" --help
        $himself "game (1)/play" --help
    fi]])

# Who closes the terminal ends the game in an orderly way.
add_test(NAME closed_terminal COMMAND bash -euc [[
    exec {log}< <(QUELLBRIM_LOG=1 exec "$0" --headless --meta ws://127.0.0.1:1/ 2>&1)
    read -r <&$log
    kill -HUP $!
    wait $!]] $<TARGET_FILE:client> WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
set_tests_properties(closed_terminal PROPERTIES
    ENVIRONMENT "XDG_DATA_HOME=${CMAKE_BINARY_DIR}/closed_terminal;ASAN_OPTIONS=detect_leaks=0")
