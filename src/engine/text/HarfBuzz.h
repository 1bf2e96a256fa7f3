#pragma once

#include "engine/device/LateLibrary.h"

#include <hb.h>

// What the engine calls of HarfBuzz. Whatever lacks here, the linker misses.
namespace Engine {

inline constinit LateLibrary harfBuzz("libharfbuzz.so.0");
LATE_FUNCTION(harfBuzz, hb_blob_create_from_file_or_fail)
LATE_FUNCTION(harfBuzz, hb_blob_destroy)
LATE_FUNCTION(harfBuzz, hb_buffer_add_utf32)
LATE_FUNCTION(harfBuzz, hb_buffer_create)
LATE_FUNCTION(harfBuzz, hb_buffer_destroy)
LATE_FUNCTION(harfBuzz, hb_buffer_get_direction)
LATE_FUNCTION(harfBuzz, hb_buffer_get_glyph_infos)
LATE_FUNCTION(harfBuzz, hb_buffer_get_glyph_positions)
LATE_FUNCTION(harfBuzz, hb_buffer_guess_segment_properties)
LATE_FUNCTION(harfBuzz, hb_buffer_reverse)
LATE_FUNCTION(harfBuzz, hb_face_create)
LATE_FUNCTION(harfBuzz, hb_face_destroy)
LATE_FUNCTION(harfBuzz, hb_font_create)
LATE_FUNCTION(harfBuzz, hb_font_destroy)
LATE_FUNCTION(harfBuzz, hb_font_make_immutable)
LATE_FUNCTION(harfBuzz, hb_font_set_scale)
LATE_FUNCTION(harfBuzz, hb_shape)

} // namespace Engine
