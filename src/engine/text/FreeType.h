#pragma once

#include "engine/device/LateLibrary.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_SYNTHESIS_H

// What the engine calls of FreeType. Whatever lacks here, the linker misses.
namespace Engine {

inline constinit LateLibrary freeType("libfreetype.so.6");
LATE_FUNCTION(freeType, FT_Done_Face)
LATE_FUNCTION(freeType, FT_Done_FreeType)
LATE_FUNCTION(freeType, FT_Get_Char_Index)
LATE_FUNCTION(freeType, FT_GlyphSlot_Embolden)
LATE_FUNCTION(freeType, FT_GlyphSlot_Oblique)
LATE_FUNCTION(freeType, FT_Init_FreeType)
LATE_FUNCTION(freeType, FT_Load_Glyph)
LATE_FUNCTION(freeType, FT_New_Face)
LATE_FUNCTION(freeType, FT_Outline_Embolden)
LATE_FUNCTION(freeType, FT_Outline_Get_CBox)
LATE_FUNCTION(freeType, FT_Outline_Translate)
LATE_FUNCTION(freeType, FT_Render_Glyph)
LATE_FUNCTION(freeType, FT_Set_Pixel_Sizes)

} // namespace Engine
