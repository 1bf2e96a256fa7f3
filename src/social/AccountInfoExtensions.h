#pragma once

#include "config/ids/Ids.h"
#include "content/CountryCodes.h"
#include "meta/messages/PlayerRecords.h"

#include <string>

namespace Meta {
struct ClanInfo;
struct ClanPreviewInfo;
} // namespace Meta

namespace Game {

// What lists show of a player. For the player himself his account counts, which may be newer than the card.
struct AccountInfoExtensions {
    static Meta::AccountInfo Own(); // the player's own card, as others would see it
    // Of somebody in the results of a match.
    template <class Player>
    static Meta::AccountInfo Of(const Player& player) {
        return {.playerId = player.playerId,
                .tag = player.tag,
                .tagColor = player.tagColor,
                .name = player.name,
                .experience = player.experience,
                .rating = player.rating,
                .countryCode = player.countryCode,
                .avatarId = player.avatarId,
                .avatarFrameLevel = player.avatarFrameLevel,
                .avatarFrameGrade = player.avatarFrameGrade};
    }
    static bool IsLocal(const Meta::AccountInfo& info);
    static std::string Name(const Meta::AccountInfo& info); // with the clan's tag
    static int Level(const Meta::AccountInfo& info);
    // The country; null for an unknown one.
    static const CountryCodes::LocalizationData* LocalizationData(const Meta::AccountInfo& info);
    static Data::AvatarId AvatarId(const Meta::AccountInfo& info);
    static int AvatarFrameLevel(const Meta::AccountInfo& info);
    static int AvatarFrameGrade(const Meta::AccountInfo& info);
    static int Rating(const Meta::AccountInfo& info);
};

// The same for a clan.
struct ClanPreviewInfoExtensions {
    static Meta::ClanPreviewInfo Of(const Meta::ClanInfo& info); // what others see of the clan
    static bool IsLocal(const Meta::ClanPreviewInfo& info);
    static std::string GetFormattedName(const Meta::ClanPreviewInfo& info);
    static Engine::Sprite* GetFlagSprite(const Meta::ClanPreviewInfo& info); // of the country
    static Engine::Sprite* GetIconSprite(const Meta::ClanPreviewInfo& info);
};

} // namespace Game
