/*
 * Declares the account that answers the operations of AccountActions locally. The public methods
 * override what would ask a server and keep its signatures, so callers work through the base class
 * and needn't know which account they have. The private helpers are the shared steps: taking a
 * price, freeing a module, and finishing with an update and the callback.
 */
#pragma once

#include "account/AccountActions.h"

namespace Game {

// The account of a client without a meta server: begins anew with every start and does at once what the player asks.
// Nobody checks prices; a balance never falls below 0.
class OfflineAccount : public AccountActions {
public:
    // Has to follow every change made here, before the success callback; Finish sees to both.
    void Update() override;

    using AccountActions::UpdatePresets;
    // Overriding this one would hide the shorter overload with the active preset alone, hence the
    // using declaration above.
    void UpdatePresets(int activePreset, std::vector<Preset> presets, Done success,
                       Refused<Meta::UpdatePresetsRequest> failure) override;
    void ChangeWeaponCollectibleId(Data::WeaponId weaponId, Data::CollectibleWeaponId collectibleWeaponId, Done success,
                                   Refused<Meta::ChangeCollectibleWeaponRequest> failure) override;
    // Default arguments aren't repeated in the overrides. They belong to the type through which a
    // call is made, so callbacks can be left out only when calling through the base class.
    void ChangeName(const std::string& name, Done success, Refused<Meta::ChangeNameRequest> failure) override;
    void ChangeAvatar(Data::AvatarId id, Done success, Done failure) override;
    void ChangeHeroSkin(Data::HeroSkinId id, Data::HeroId heroId, Done success, Done failure) override;
    void ChangeWeaponSkin(Data::WeaponId weaponId, Data::WeaponSkinId skinId, Done success, Done failure) override;
    void ChangeHat(Data::HeroId heroId, Data::HatId id, Done success, Refused<Meta::ChangeHatRequest> failure) override;
    void ChangeTalents(Data::HeroId heroId, const std::vector<int>& talents, Done success,
                       Refused<Meta::ChangeTalentsRequest> failure) override;
    // Moves the module if it is on another weapon, and frees the place if another module is there.
    void MountWeaponModule(Data::ModuleId moduleId, Data::WeaponId weaponId, Done success,
                           Refused<Meta::MountModuleRequest> failure) override;
    void UnmountWeaponModule(Data::ModuleId moduleId, Data::WeaponId weaponId, Done success, Done failure) override;

    // Raises the weapon by one level; the first level is the purchase itself.
    void BuyWeapon(Data::WeaponId id, Meta::Currency priceType, std::uint32_t price, Done success,
                   Refused<Meta::BuyItemLevelRequest> failure, bool isRecommendation) override;
    void UnlockHero(Data::HeroId id, std::uint32_t requiredShards, int level, Done success,
                    Refused<Meta::UnlockShardedItemLevelRequest> failure, bool isRecommendation) override;
    void BuyAbility(Data::AbilityId id, Meta::Currency priceType, std::uint32_t price, Done success,
                    Refused<Meta::BuyAbilityRequest> failure, bool isRecommendation) override;
    // Here level is the one to reach, not the one that the upgrade has now.
    void UpgradeAbility(Data::AbilityId id, int upgradeId, int level, Meta::Currency priceType, std::uint32_t price,
                        Done success, Refused<Meta::UpgradeAbilityRequest> failure, bool isRecommendation) override;
    void BuyModuleForIntel(Data::ModuleId moduleId, int priceValue, Done success,
                           Refused<Meta::BuyModuleForIntelRequest> failure) override;
    void BuyTalentNodeForIntel(Data::HeroId heroId, int nodeId, Done success,
                               Refused<Meta::BuyTalentNodeForIntelRequest> failure) override;
    // Succeeds with an empty list of rewards.
    void BuyHeroEmotion(Data::HeroEmotionId id, Meta::Currency priceType, std::uint32_t price, bool isRecommendation,
                        bool isSale, Rewarded success, Refused<Meta::BuyEmotionRequest> failure) override;

    // Doesn't check whether the next reward is due yet; that is up to the caller.
    void ClaimPeriodicReward(Rewarded success, Refused<Meta::ClaimPeriodicRewardRequest> failure) override;
    void ClaimTrainingCash(const Engine::Json& matchResult, int cash, Done success,
                           Refused<Meta::OfflineMatchResultsRequest> failure) override;

private:
    // Never refuses, so conditions must be checked before it is called.
    void Charge(Meta::Currency priceType, std::int64_t price);
    void ChargeIntel(Meta::ItemRarity rarity);
    // Does nothing for an invalid id, so it may be called with the content of an empty place.
    void TakeOff(Data::ModuleId moduleId);
    // The last step of an operation that succeeds: nothing may be changed after it, as the
    // callback has already seen the account.
    void Finish(const Done& success);
};

} // namespace Game
