#pragma once

#include "engine/device/LateLibrary.h"

#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/ucol.h>
#include <unicode/uenum.h>
#include <unicode/upluralrules.h>
#include <unicode/utf16.h>

// What the engine calls of ICU. Whatever lacks here, the linker misses.
namespace Engine {

inline constinit LateLibrary icu("libicuuc.so." U_ICU_VERSION_SHORT),
    icuLanguages("libicui18n.so." U_ICU_VERSION_SHORT);
LATE_FUNCTION(icu, u_charDirection)
LATE_FUNCTION(icu, u_charMirror)
LATE_FUNCTION(icu, u_errorName)
LATE_FUNCTION(icu, ubidi_close)
LATE_FUNCTION(icu, ubidi_getLevels)
LATE_FUNCTION(icu, ubidi_open)
LATE_FUNCTION(icu, ubidi_reorderVisual)
LATE_FUNCTION(icu, ubidi_setPara)
LATE_FUNCTION(icu, ubrk_close)
LATE_FUNCTION(icu, ubrk_first)
LATE_FUNCTION(icu, ubrk_next)
LATE_FUNCTION(icu, ubrk_open)
LATE_FUNCTION(icu, ubrk_setText)
LATE_FUNCTION(icu, uenum_close)
LATE_FUNCTION(icu, uenum_unext)
LATE_FUNCTION(icuLanguages, ucol_close)
LATE_FUNCTION(icuLanguages, ucol_getSortKey)
LATE_FUNCTION(icuLanguages, ucol_open)
LATE_FUNCTION(icuLanguages, uplrules_close)
LATE_FUNCTION(icuLanguages, uplrules_getKeywords)
LATE_FUNCTION(icuLanguages, uplrules_open)
LATE_FUNCTION(icuLanguages, uplrules_select)

} // namespace Engine
