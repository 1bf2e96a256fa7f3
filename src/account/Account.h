#pragma once

#include "account/Preset.h"
#include "config/ids/Ids.h"
#include "engine/base/Event.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Game {

class WeaponData;

// What the player owns and has chosen.
class Account {
public:
    using Preset = AccountPreset;

    // When a view of the account was taken. A view is replaced, never edited, once the account has moved on.
    struct AccountData {
        void Init(const Account& account);

        std::string playerId;
        std::int64_t serverVersion = -1;
        std::int64_t clientVersion = -1;
    };

    struct Weapon {
        int level = 0;
        Data::WeaponSkinId skinId;
        Data::CollectibleWeaponId collectibleWeaponId;
        std::vector<Data::ModuleId> modules; // one for each slot, 0 for an empty one
        bool isNew = false;
        bool wasSkinJustChanged = false;
    };
    struct Hero {
        int level = 0;
        int shards = 0;
        Data::HeroSkinId skinId;
        Data::HatId hatId;
        std::vector<int> talents;
        bool wasSkinJustChanged = false;
    };
    struct Ability {
        bool isUnlocked = false;
        bool isNew = false;
        bool wasUpgraded = false;
        std::unordered_map<int, int> upgradeLevels; // by upgrade id
    };
    struct HeroSkin {
        bool isUnlocked = false;
        int shards = 0;
    };
    struct Hat {
        bool isNew = false;
        bool isTemporary = false;
        double expirationTime = 0; // Unix time
    };
    // How far the player has come with a row of taunts of the dance event.
    struct GameplayEventData {
        int danceComboId = 0;
        bool rewardIsClaimed = false;
        int completedTauntsCount = 0;
    };

    static Account& Instance();
    static Engine::Event<>& OnChanged();

    // What a player has who starts on this device, without the meta server.
    void InitNew();

    // To be called after every change: views of the account are outdated then.
    void MarkChanged();
    bool IsAccountDataOutdated(const AccountData& data) const;

    int MaxReachedRating() const { return std::max(rating, highestClaimedRatingReward); }
    Data::HeroId GetPresetHero(int preset) const;

    bool IsWeaponUnlocked(Data::WeaponId id) const { return GetWeaponLevel(id) > 0; }
    int GetWeaponLevel(Data::WeaponId id) const;
    Data::WeaponSkinId GetSelectedWeaponSkin(Data::WeaponId id) const;
    bool IsNewWeapon(Data::WeaponId id) const;
    Data::CollectibleWeaponId GetCollectibleWeaponId(Data::WeaponId id) const;
    std::vector<Data::ModuleId> GetWeaponMountedModules(Data::WeaponId id) const;
    bool HasGreaterWeaponInClass(const WeaponData& weapon) const;
    // These answer once after each change.
    bool WasWeaponSkinJustChanged(Data::WeaponId id);
    bool WasHeroSkinJustChanged(Data::HeroId id);
    bool WasAbilityUpgraded(Data::AbilityId id);

    bool IsHeroUnlocked(Data::HeroId id) const { return GetHeroLevel(id) > 0; }
    int GetHeroLevel(Data::HeroId id) const;
    int GetHeroShards(Data::HeroId id) const;
    Data::HeroSkinId GetSelectedHeroSkin(Data::HeroId id) const;
    Data::HatId GetSelectedHeroHat(Data::HeroId id) const;
    std::vector<int> GetHeroTalents(Data::HeroId id) const;
    // Unlocked, or with all its shards.
    bool IsHeroSkinUseless(Data::HeroSkinId id) const;
    int GetHeroSkinShards(Data::HeroSkinId id) const;

    bool IsAbilityUnlocked(Data::AbilityId id) const;
    bool IsNewAbility(Data::AbilityId id) const;
    int GetAbilityUpgradeLevel(Data::AbilityId id, int upgradeId) const;
    int GetAbilitySummaryLevel(Data::AbilityId id) const;

    bool IsNewHat(Data::HatId id) const;
    bool GetIsHatTemporary(Data::HatId id) const;
    double GetHatExpirationTimeout(Data::HatId id) const;

    // Begins an empty record for a combo without one.
    GameplayEventData& GetGameplayEventDataByDanceComboId(int comboId);

    std::string playerId;
    std::string name;
    int rating = 0;
    int highestClaimedRatingReward = 0;
    int activePreset = 0;
    std::vector<Preset> presets;
    std::unordered_map<Data::WeaponId, Weapon> weapons;
    std::unordered_map<Data::HeroId, Hero> heroes;
    std::unordered_map<Data::AbilityId, Ability> abilities;
    std::unordered_map<Data::HeroSkinId, HeroSkin> heroSkins;
    std::unordered_map<Data::HatId, Hat> hats;
    std::unordered_map<int, GameplayEventData> danceCombos;

private:
    std::int64_t _serverVersion = 0;
    std::int64_t _clientVersion = 0;
};

// Keeps a view of the account and takes a new one when the account has moved on.
template <class View>
class AccountView {
public:
    template <class Build>
    const View& Get(Build build) const {
        if (!_isTaken || Account::Instance().IsAccountDataOutdated(_view)) {
            _view = {};
            _view.Init(Account::Instance());
            build(_view);
            _isTaken = true;
        }
        return _view;
    }

private:
    mutable View _view;
    mutable bool _isTaken = false;
};

} // namespace Game
