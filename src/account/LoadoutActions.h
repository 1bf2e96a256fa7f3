#pragma once

#include "account/Account.h"

namespace Meta {

struct BuyAbilityRequest;
struct BuyEmotionRequest;
struct BuyHatRequest;
struct BuyItemLevelRequest;
struct BuyModuleForIntelRequest;
struct BuyTalentNodeForIntelRequest;
struct ChangeCollectibleWeaponRequest;
struct ChangeHatRequest;
struct ChangeNameRequest;
struct ChangeTalentsRequest;
struct EquipEmotionRequest;
struct MountModuleRequest;
struct UnlockShardedItemLevelRequest;
struct UpdatePresetsRequest;
struct UpgradeAbilityRequest;

} // namespace Meta

namespace Game {

class TalentNode;

// What the player does with what he fights with, and how he looks. As all operations of AccountActions, each asks the
// server, takes in the account that comes with the answer and calls one of two callbacks, which may be left out.
class LoadoutActions : public Account {
public:
    // The one account there is.
    static LoadoutActions& Instance() { return static_cast<LoadoutActions&>(Account::Instance()); }

    // Loadouts and looks, in AccountLooks.cpp. Loadouts are the client's own.
    void UpdatePresets(int activePreset, Done success = {}, Refused<Meta::UpdatePresetsRequest> failure = {}) {
        UpdatePresets(activePreset, _presets, std::move(success), std::move(failure));
    }
    virtual void UpdatePresets(int activePreset, std::vector<Preset> presets, Done success = {},
                               Refused<Meta::UpdatePresetsRequest> failure = {});
    // In place of the first loadouts; all or none.
    void OverridePresets(const std::vector<Preset>& presetsForOverride);
    virtual void ChangeWeaponCollectibleId(Data::WeaponId weaponId, Data::CollectibleWeaponId collectibleWeaponId,
                                           Done success = {},
                                           Refused<Meta::ChangeCollectibleWeaponRequest> failure = {});
    virtual void ChangeName(const std::string& name, Done success = {}, Refused<Meta::ChangeNameRequest> failure = {});
    // The default one for a player without a name.
    static const std::string& PrepareName(const std::string& name);
    virtual void ChangeAvatar(Data::AvatarId id, Done success = {}, Done failure = {});
    virtual void ChangeHeroSkin(Data::HeroSkinId id, Data::HeroId heroId, Done success = {}, Done failure = {});
    virtual void ChangeWeaponSkin(Data::WeaponId weaponId, Data::WeaponSkinId skinId, Done success = {},
                                  Done failure = {});
    virtual void EquipHeroEmotion(Data::HeroEmotionId id, int slotIndex, Done success = {},
                                  Refused<Meta::EquipEmotionRequest> failure = {});
    virtual void ChangeHat(Data::HeroId heroId, Data::HatId id, Done success = {},
                           Refused<Meta::ChangeHatRequest> failure = {});
    virtual void ChangeTalents(Data::HeroId heroId, const std::vector<int>& talents, Done success = {},
                               Refused<Meta::ChangeTalentsRequest> failure = {});
    virtual void MountWeaponModule(Data::ModuleId moduleId, Data::WeaponId weaponId, Done success = {},
                                   Refused<Meta::MountModuleRequest> failure = {});
    virtual void UnmountWeaponModule(Data::ModuleId moduleId, Data::WeaponId weaponId, Done success = {},
                                     Done failure = {});

    // Buying and upgrading what the player fights with, in AccountPurchases.cpp. The price is the one that the player
    // was shown; when the server has another one, newer configuration comes with its refusal.
    virtual void BuyWeapon(Data::WeaponId id, Meta::Currency priceType, std::uint32_t price, Done success = {},
                           Refused<Meta::BuyItemLevelRequest> failure = {}, bool isRecommendation = false);
    void BuyWeaponLevel(const Meta::BuyItemLevelRequest& req, Done success, Refused<Meta::BuyItemLevelRequest> failure,
                        std::uint32_t price, bool isRecommendation);
    virtual void UnlockHero(Data::HeroId id, std::uint32_t requiredShards, int level, Done success = {},
                            Refused<Meta::UnlockShardedItemLevelRequest> failure = {}, bool isRecommendation = false);
    void UnlockHeroLevel(const Meta::UnlockShardedItemLevelRequest& request, Done success,
                         Refused<Meta::UnlockShardedItemLevelRequest> failure);
    virtual void BuyAbility(Data::AbilityId id, Meta::Currency priceType, std::uint32_t price, Done success = {},
                            Refused<Meta::BuyAbilityRequest> failure = {}, bool isRecommendation = false);
    virtual void UpgradeAbility(Data::AbilityId id, int upgradeId, int level, Meta::Currency priceType,
                                std::uint32_t price, Done success = {},
                                Refused<Meta::UpgradeAbilityRequest> failure = {}, bool isRecommendation = false);
    virtual void BuyModuleForIntel(Data::ModuleId moduleId, int priceValue, Done success = {},
                                   Refused<Meta::BuyModuleForIntelRequest> failure = {});
    // Null where the hero's tree has none.
    static const TalentNode* FindTalentNode(Data::HeroId heroId, int nodeId);
    virtual void BuyTalentNodeForIntel(Data::HeroId heroId, int nodeId, Done success = {},
                                       Refused<Meta::BuyTalentNodeForIntelRequest> failure = {});
    virtual void BuyHeroEmotion(Data::HeroEmotionId id, Meta::Currency priceType, std::uint32_t price,
                                bool isRecommendation, bool isSale, Rewarded success = {},
                                Refused<Meta::BuyEmotionRequest> failure = {});
    virtual void BuyHat(Data::HatId id, Meta::Currency priceType, std::uint32_t price, bool isRecommendation,
                        bool isSale, Done success = {}, Refused<Meta::BuyHatRequest> failure = {});

protected:
    // False, after a message to the player, when the server can't be asked now.
    static bool CheckConnection();
};

} // namespace Game
