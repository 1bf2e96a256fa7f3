#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/math/Color.h"
#include "meta/Currency.h"
#include "meta/ItemRarity.h"
#include "meta/messages/ClanRecords.h"
#include "social/clan/ClanShopItemData.h"

#include <string>
#include <string_view>
#include <vector>

namespace Game {

// The rules of clans: who may do what, limits and prices. It also writes the names of clans and of their members.
class ClansConfig : public Utils::ConfigSingleton<ClansConfig> {
    REFLECTED(ClansConfig)

public:
    struct ClanMemberPermissionSet {
        REFLECTED_RECORD(ClanMemberPermissionSet)

        Meta::ClanMemberRole role{};
        bool changeRole = false, kick = false, invite = false;
        bool clanName = false, clanTag = false, clanIcon = false, clanFlag = false, clanMinRating = false,
             clanEntryPolicy = false, clanMessage = false, clanCountry = false;
        bool clanMembersLimit = false;
    };
    struct ClanEntryPolicyPermissionSet {
        REFLECTED_RECORD(ClanEntryPolicyPermissionSet)

        Meta::ClanEntryPolicy entryPolicy{};
        std::vector<ClanMemberPermissionSet> permissionSets;
    };
    struct ClanEntryPolicySet {
        REFLECTED_RECORD(ClanEntryPolicySet)

        Meta::ClanEntryPolicy entryPolicy{};
        std::string nameLocalizationKey, descriptionLocalizationKey;
    };
    struct MembersLimitLevel {
        REFLECTED_RECORD(MembersLimitLevel)

        Meta::Currency priceType{};
        int requiredPriceValue = 0; // what all must collect
        int portionPriceValue = 0;  // one donation
    };
    struct ClanKickLimit {
        REFLECTED_RECORD(ClanKickLimit)

        Meta::ClanMemberRole role{};
        std::uint32_t limit = 0;
    };
    struct TagColor {
        REFLECTED_RECORD(TagColor)

        int price = 0;
        Engine::Color color;
    };
    struct ClanShopItemType {
        REFLECTED_RECORD(ClanShopItemType)

        ClanShopItemData::Type id{};
        float weight = 0;
    };
    struct WakeUpPrice {
        REFLECTED_RECORD(WakeUpPrice)

        Meta::ItemRarity rarity{};
        int hardPrice = 0;
    };
    // The missions that the player was last told of.
    struct ClanMissionsPref {
        int count = 0;
        int time = 0;
        bool isNew = false;
    };

    // What isn't listed may do nothing, has no texts and costs nothing.
    ClanMemberPermissionSet GetPermissionSet(Meta::ClanEntryPolicy entryPolicy, Meta::ClanMemberRole role) const;
    ClanEntryPolicySet GetEntryPolicySet(Meta::ClanEntryPolicy entryPolicy) const;
    int GetKickLimit(Meta::ClanMemberRole role) const;
    int GetWakeUpPrice(Meta::ItemRarity rarity) const;
    // White for a colour that doesn't exist.
    Engine::Color GetTagColor(int index) const;

    // What players have typed can't change the look of a text.
    static std::string FixString(std::string_view text);
    static std::string FormatClanTag(std::string_view tag, const Engine::Color& color);
    // "[TAG]name" of a player, the bare name without a tag. Battles have it without colours.
    static std::string FormatName(std::string_view name, std::string_view tag);
    static std::string FormatName(std::string_view name, std::string_view tag, const Engine::Color& color);
    // "[TAG] name" of a clan, and of players where their name stands alone.
    static std::string FormatClanName(std::string_view name, std::string_view tag, const Engine::Color& color);
    // Whether somebody looks for that name: by a part of it, in capitals or not, also behind the tag as it is read.
    static bool IsFoundBy(std::string_view typed, std::string_view name, std::string_view tag);

    // Further lines for the question whether to leave a clan or to exclude somebody; empty where nothing is lost.
    static std::string GetRejoinWarning(std::string_view localizationKey);
    static std::string GetClanPassLeaveWarning(std::string_view localizationKey);
    static std::string GetLeadLeaveWarning();
    static std::string GetLooksLeaveWarning();
    static std::string GetClanPassWarning(std::string_view localizationKey, std::string_view playerName);

    static void UpdateClanMissionsPrefs(int count, int time);
    static void SetClanMissionsNotNew();
    static ClanMissionsPref GetClanMissionsPrefs();

    std::uint32_t clanNameCharsLimit = 0, clanTagCharsLimit = 0, clanMessageCharsLimit = 0;
    std::uint32_t defaultMembersLimitValue = 0;
    std::uint32_t membersLimitIncrement = 0; // for each level of donations
    std::vector<MembersLimitLevel> donationMembersLimitLevels;
    std::vector<int> shopMembersLimitLevelPrices;
    std::uint32_t clanJoinCooldownDays = 0; // after having left a clan
    std::vector<ClanKickLimit> kickLimits;
    Data::ClanFlagId emptyClanFlag;
    std::vector<Data::ClanIconId> freeClanIcons; // every clan has them, and these flags
    std::vector<Data::ClanFlagId> freeClanFlags;
    std::vector<TagColor> tagColors; // clans name their colour by its place here
    std::vector<WakeUpPrice> wakeUpPrices;
    std::uint16_t fakeMembersLifetime = 15; // seconds
    float clubPassClanMissionRewardMult = 2;
    // Seconds between two requests that nobody forced.
    std::int32_t clanUpdateInterval = 15;
    std::int32_t clanMissionsUpdateInterval = 30;
    std::int32_t clanMissionsUpdateTimeout = 600; // after such a pause they end
    float clanMissionEfficiencyAddFactor = 0.923f;
    float clanMissionEfficiencyPowFactor = 0.7f;

    // Only the server uses these.
    std::int32_t maxPopularity = 0;
    float popularityDeltaPerPurchase = 0, popularityDeltaPerDay = 0;
    float priceSMax = 0, priceSigma = 0;
    std::int32_t priceRoundFactor = 0;
    std::vector<Data::ClanShopItemDataId> clanShopItemIds;
    std::vector<ClanShopItemType> clanShopItemTypes;
    std::uint16_t chatHistoryMessagesCount = 50;
    Data::PushDataId clanMissionCompletedPushId;

private:
    std::vector<ClanEntryPolicyPermissionSet> _entryPolicyPermissionSets;
    std::vector<ClanEntryPolicySet> _entryPolicySets;
};

} // namespace Game
