/*
 * Copies a player's card, such as his id, name, avatar and rating, from the battle's document into
 * a row of whatever type has fields of these names.
 */
#pragma once

#include "engine/json/Json.h"

#include <type_traits>

namespace Matches {

// What every table of results shows of a player, by the battle's document.
template <class Row>
void ReadCard(const Engine::Json& player, Row& row) {
    // Goes through int to the field's own type without clamping, so values must fit.
    const auto read = [&](auto& field, const char* key) {
        field = std::remove_reference_t<decltype(field)>(static_cast<int>(player[key].AsInt()));
    };
    row.playerId = player["player_id"].AsString();
    row.tag = player["tag"].AsString();
    row.name = player["name"].AsString();
    row.countryCode = player["country_code"].AsString();
    read(row.tagColor, "tag_color");
    read(row.avatarId, "avatar_id");
    read(row.avatarFrameLevel, "avatar_frame_level");
    read(row.avatarFrameGrade, "avatar_frame_grade");
    read(row.rating, "rating");
    read(row.experience, "experience");
}

} // namespace Matches
