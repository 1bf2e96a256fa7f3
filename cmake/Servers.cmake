# A meta server and battle servers for one machine, and the program that runs them. The tests play against them, too.
sources_below(server_sources servers/*.cpp)
list(FILTER server_sources EXCLUDE REGEX "/servers/main.cpp$")
# These call the game's classes by the names that the protocol's have, too.
set_source_files_properties(
    servers/meta/Calendar.cpp servers/meta/CheatHandlers.cpp servers/meta/Drawing.cpp servers/meta/Ends.cpp
    servers/meta/Goods.cpp servers/meta/LoadoutHandlers.cpp servers/meta/ProgressHandlers.cpp servers/meta/Quests.cpp servers/meta/ShopHandlers.cpp
    PROPERTIES UNITY_GROUP servers-meta-game)
add_library(local_servers STATIC ${server_sources})
join_sources(local_servers)
target_include_directories(local_servers PUBLIC ${CMAKE_SOURCE_DIR})
target_link_libraries(local_servers PUBLIC game engine)
add_executable(servers servers/main.cpp)
target_link_libraries(servers PRIVATE local_servers game engine)
