#pragma once

#include "engine/assets/ConfigAsset.h"
#include "meta/messages/MatchResults.h"

namespace Utils {

// Made-up values for the end of a match.
class TestMatchResultData : public Engine::ConfigAsset {
    REFLECTED(TestMatchResultData)

public:
    struct PatchInfo {
        REFLECTED_RECORD(PatchInfo)

        Data::PatchId patchId;
        int amount = 0;
    };
    struct RouletteTestElement {
        REFLECTED_RECORD(RouletteTestElement)

        Meta::RouletteResult::State state{};
        float chance = 0, chanceDelta = 0, premiumChanceDelta = 0; // percent
        std::uint32_t energyRecoveryTimeout = 0;                   // seconds
        std::uint32_t energy = 0;
        int softCurrencyReward = 0;
    };
    struct Leader {
        REFLECTED_RECORD(Leader)

        std::string name;
        Data::HeroId hero;
        Data::HeroSkinId heroSkin;
        Data::HatId hat;
        Data::WeaponId primaryWeapon;
        Data::CollectibleWeaponId collectibleWeaponId;
        Data::WeaponSkinId primaryWeaponSkinId;
        std::vector<Data::ModuleId> primaryWeaponModules;
        Data::WeaponId secondaryWeapon;
        Data::WeaponSkinId secondaryWeaponSkinId;
        Data::AbilityId primaryAbility, secondaryAbility;
        Data::AvatarId avatarId;
        std::uint8_t avatarFrameLevel = 0;
        std::uint16_t avatarFrameGrade = 0;
    };

    Meta::MatchType matchType{};
    // Of the account, before the match.
    std::int64_t accountSoftCurrency = 0, accountHardCurrency = 0;
    int accountRating = 0, accountExperience = 0;

    int ratingDelta = 0;
    int rewardsNumber = 0;                                          // of the match
    std::uint32_t experienceMultiplier = 0, currencyMultiplier = 0; // by how much each of them brings more
    bool hasCompetitionRewards = false;
    Data::CompetitionDataId competitionId;
    std::vector<PatchInfo> patches;
    int levelUpRewardsNumber = 0;
    std::vector<RouletteTestElement> elements;
    std::vector<Leader> leaders; // at least three; ten players are made of them
    Data::LevelId level;
};

// Makes the event that ends a match, without one.
class TestMatchDoneEventCreator {
public:
    static Meta::MatchDoneEvent GetTestMatchDoneEvent(const TestMatchResultData& matchData);
};

} // namespace Utils
