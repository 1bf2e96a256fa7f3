/*
 * Ties the curl functions the engine uses to one LateLibrary object, while the curl header
 * supplies their declarations.
 */
#pragma once

#include "engine/device/LateLibrary.h"

#include <curl/curl.h>

// What the engine calls of curl. Whatever lacks here, the linker misses.
namespace Engine {

// Inline makes this one object across all includers, and constinit requires constant
// initialization, so it is ready before dynamic initializers run.
inline constinit LateLibrary curl("libcurl.so.4");
LATE_FUNCTION(curl, curl_easy_cleanup)
LATE_FUNCTION(curl, curl_easy_getinfo)
LATE_FUNCTION(curl, curl_easy_init)
LATE_FUNCTION(curl, curl_easy_perform)
LATE_FUNCTION(curl, curl_easy_setopt)
LATE_FUNCTION(curl, curl_easy_strerror)
LATE_FUNCTION(curl, curl_multi_add_handle)
LATE_FUNCTION(curl, curl_multi_cleanup)
LATE_FUNCTION(curl, curl_multi_info_read)
LATE_FUNCTION(curl, curl_multi_init)
LATE_FUNCTION(curl, curl_multi_perform)
LATE_FUNCTION(curl, curl_multi_remove_handle)
LATE_FUNCTION(curl, curl_slist_append)
LATE_FUNCTION(curl, curl_slist_free_all)

} // namespace Engine
