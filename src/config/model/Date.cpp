/*
 * Turns a date written year first into Unix seconds, by reordering its parts for the text parser.
 */
#include "config/model/Date.h"

#include "core/text/UnixTime.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

#include <limits>

namespace Data {

REFLECT(Date, Engine::NoBase, FIELD(_seconds))

bool Date::ReadText(std::string_view text) {
    constexpr std::size_t day = std::string_view("2027-01-02").size();
    if (text.size() < day || text[4] != '-' || text[7] != '-')
        return false;
    // "2027-01-02 18:30" becomes "02/01/2027 18:30", and a bare date gets midnight. _seconds is
    // overwritten even when the result is then refused.
    _seconds = Utils::UnixTime::FromString(Engine::Format("{0}/{1}/{2}{3}", text.substr(8, 2), text.substr(5, 2),
                                                          text.substr(0, 4),
                                                          text.size() == day ? " 00:00" : text.substr(day)));
    // What comes after 2038 can't be counted.
    return _seconds >= 0 && _seconds != std::numeric_limits<std::int32_t>::max();
}

} // namespace Data
