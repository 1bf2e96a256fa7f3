enable_testing()
find_package(GTest REQUIRED)
include(GoogleTest)

# tests/ mirrors src/: what lies in tests/engine/ needs the engine alone.
sources_below(engine_test_sources tests/engine/*.cpp)
add_executable(engine_tests ${engine_test_sources})
join_sources(engine_tests)
target_include_directories(engine_tests PRIVATE tests)
target_link_libraries(engine_tests PRIVATE engine GTest::gmock GTest::gtest_main)
gtest_discover_tests(engine_tests DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})

# The servers that the tests play against, and a program that runs them.
sources_below(server_sources tests/meta/server/*.cpp)
list(FILTER server_sources EXCLUDE REGEX "/main.cpp$")
# These call the game's classes by the names that the protocol's have, too.
set_source_files_properties(
    tests/meta/server/CheatHandlers.cpp tests/meta/server/Goods.cpp tests/meta/server/LoadoutHandlers.cpp
    tests/meta/server/ProgressHandlers.cpp tests/meta/server/ShopHandlers.cpp
    PROPERTIES UNITY_GROUP tests-meta-game)
add_library(test_servers STATIC ${server_sources} tests/session/BattleServer.cpp tests/engine/net/WebSocketServer.cpp)
join_sources(test_servers)
target_include_directories(test_servers PUBLIC tests)
target_link_libraries(test_servers PUBLIC game engine)
add_executable(servers tests/meta/server/main.cpp)
target_link_libraries(servers PRIVATE test_servers game engine)

sources_below(game_test_sources tests/*.cpp)
list(FILTER game_test_sources EXCLUDE REGEX "/tests/(engine|fuzz|meta/server)/|/BattleServer.cpp$")
add_executable(game_tests ${game_test_sources})
join_sources(game_tests)
target_link_libraries(game_tests PRIVATE test_servers game engine GTest::gmock GTest::gtest_main)
gtest_discover_tests(game_tests DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})

# Each fuzz target is one file; its seeds lie in tests/fuzz/corpus/<name>/ and are replayed as a test.
sources_below(fuzz_sources tests/fuzz/*.cpp)
foreach(source ${fuzz_sources})
    get_filename_component(name ${source} NAME_WE)
    add_executable(fuzz_${name} ${source})
    target_include_directories(fuzz_${name} PRIVATE tests)
    target_link_libraries(fuzz_${name} PRIVATE game engine)
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
    add_test(NAME fuzz_corpus_${name}
        COMMAND fuzz_${name} -runs=0 -artifact_prefix=${CMAKE_BINARY_DIR}/ ${CMAKE_SOURCE_DIR}/tests/fuzz/corpus/${name}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
endforeach()

find_package(benchmark QUIET)
if(benchmark_FOUND)
    sources_below(bench_sources bench/*.cpp)
    foreach(source ${bench_sources})
        get_filename_component(name ${source} NAME_WE)
        add_executable(bench_${name} EXCLUDE_FROM_ALL ${source} tests/config/MovedConfiguration.cpp)
        target_link_libraries(bench_${name} PRIVATE game engine benchmark::benchmark_main)
        target_include_directories(bench_${name} PRIVATE tests)
    endforeach()
    target_sources(bench_MetaRoundTrips PRIVATE tests/engine/net/WebSocketServer.cpp)
    target_sources(bench_List PRIVATE tests/ui/widgets/ListFixture.cpp)
    target_link_libraries(bench_List PRIVATE GTest::gtest)
    target_sources(bench_Menu PRIVATE tests/ui/Menus.cpp tests/meta/TestMetaConnection.cpp)
    target_link_libraries(bench_Menu PRIVATE GTest::gmock)
endif()

add_test(NAME content COMMAND content_tool ${CMAKE_SOURCE_DIR}/content check)
