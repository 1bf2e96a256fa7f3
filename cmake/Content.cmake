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
    VERBATIM # the folder may be called "quellbrim (1)"
    COMMENT "Building the text tables")

# Data patches name assets by numbers, which this list gives to those that aren't loaded yet.
set(asset_list ${CMAKE_SOURCE_DIR}/content/resources/AssetList.bytes)
file(GLOB_RECURSE asset_files CONFIGURE_DEPENDS content/*.json content/*.png content/*.wav)
list(FILTER asset_files EXCLUDE REGEX "/resources/Localization/")
add_custom_command(OUTPUT ${asset_list}
    COMMAND content_tool ${CMAKE_SOURCE_DIR}/content list ${asset_list}
    DEPENDS ${asset_files} src/engine/assets/ContentReader.cpp
    VERBATIM
    COMMENT "Listing the assets")

add_custom_target(content_tables DEPENDS ${text_tables} ${asset_list})
add_dependencies(client content_tables)
if(TARGET game_tests)
    add_dependencies(game_tests content_tables)
endif()
