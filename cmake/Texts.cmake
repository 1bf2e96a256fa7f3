# The text tables of all languages are built from the readable texts beside them.
set(text_folder ${CMAKE_SOURCE_DIR}/content/resources/Localization)
file(GLOB text_sources CONFIGURE_DEPENDS ${text_folder}/*.json ${text_folder}/*/*.json)
set(text_tables)
foreach(table Shared English Russian French Polish Korean German Italian Spanish Portuguese Brazil Thai Japanese Turkish
        ChineseSimplified ChineseTraditional Malay Arabic Hindi Indonesian Ukrainian)
    list(APPEND text_tables ${text_folder}/${table}.bytes)
endforeach()

add_custom_command(OUTPUT ${text_tables}
    COMMAND text_tables ${CMAKE_SOURCE_DIR}/content
    DEPENDS ${text_sources} src/core/text/LocalizationCacheBuilder.cpp src/core/text/LanguageData.cpp
    COMMENT "Building the text tables")
add_custom_target(texts DEPENDS ${text_tables})
add_dependencies(client texts)
if(TARGET game_tests)
    add_dependencies(game_tests texts)
endif()
