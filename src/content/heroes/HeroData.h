#pragma once

#include "account/AccountRecords.h"
#include "account/AccountView.h"
#include "config/model/AbstractDataCollection.h"
#include "content/abilities/AbilityData.h"
#include "content/look/IAlertableScrollItem.h"
#include "engine/assets/AssetReference.h"
#include "engine/graphics/Sprite.h"
#include "meta/ItemRarity.h"

namespace Engine {
class AudioSource;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class AbstractAbilityModificator;
class AbstractModificator;
class Perk;

namespace UI {

// How a preview animates a character.
enum class EAnimationDisplayType : std::uint8_t {
    None = 0,
    Idle = 1,
    Idle_Start = 2,
    Special = 3,
    Special_Start = 4,
    Custom = 5
};

} // namespace UI

// A hero: the operator that a player takes into battle.
class HeroData : public Data::AbstractData, public UI::IAlertableScrollItem {
    REFLECTED(HeroData)

public:
    static constexpr int MIN_HERO_LEVEL = 0;

    enum class AbilityType : std::uint8_t { SingleAbility = 0, TwoAbilities = 1, UniqueAbility = 2 };
    enum class OperatorPlayableType : std::uint8_t { NonPlayable = 0, Playable = 1, Playable_EventZombie = 10 };
    enum class BattleLogDisplayFlag : std::uint8_t { None = 0, Killer = 1, Victim = 2 };
    using MissionState = HeroMissionState;

    struct UpgradeData {
        REFLECTED_RECORD(UpgradeData)
        int healthModifier = 0; // added by this level
        int healthUiValue = 0;
        int gearScore = 0;
        int requiredShards = 0; // to reach the next level
    };
    // The arguments of the description at one level.
    struct DescriptionFormatData {
        REFLECTED_RECORD(DescriptionFormatData)
        std::vector<std::string> data;
    };

    // The player's side of the hero.
    struct AccountData : AccountCapture {
        bool isUnlocked = false;
        bool wasSkinJustChanged = false;
        bool wasHatJustChanged = false;
        int level = 0;
        int shards = 0;
        int readyToUseSkinsCount = 0;
        int suitableForDisplaySkinsCount = 0;
        std::vector<int> talents;
        Data::HeroSkinId skinId;
        Data::HatId hatId;
        MissionState missionState = MissionState::Ready;
        int missionId = 0;
    };

    Data::HeroId HeroId() const { return Data::HeroId(id); }
    // By whose number the animators know how he stands and moves.
    Data::HeroId MovesAs() const { return model.IsValidValue() ? model : HeroId(); }
    Data::TalentTreeId TalentTree() const { return _talentTree; }
    bool CanEquipTwoPrimaryWeapons() const { return _canEquipTwoPrimaryWeapons; }
    const std::vector<Data::AbilityId>& UnequippableAbilities() const { return _unequippableAbilities; }
    std::uint8_t BattleLogDisplayFlags() const { return _battleLogDisplayFlags; }
    bool HasBattleLogDisplayFlag(BattleLogDisplayFlag flag) const {
        return (static_cast<int>(flag) & _battleLogDisplayFlags) != 0;
    }
    bool CanUseSkin(Data::HeroSkinId skinId) const;
    bool CanCarry(const AbilityData& ability) const;
    // A loadout's for this hero: his own, and of the player's others where he can't carry what is there.
    void AdaptAbilities(Data::AbilityId& first, Data::AbilityId& second,
                        const std::vector<const AbilityData*>& owned) const;
    // The last one that goes with the other, as the better ones stand at the end.
    Data::AbilityId LastAbilityBeside(Data::AbilityId other, const std::vector<const AbilityData*>& owned) const;

    std::string GetFormatedName(bool invertColor) const;
    std::string GetFullFormatedName() const;
    std::string GetFormattedDescription(int heroLevel, bool hideAvailableAbilitySlots) const;

    // All levels up to this one add to it; a locked hero has the first.
    int DisplayedHealth(int level) const;

    const AccountData& ActualAccountData() const;
    // Set by screens that show another player.
    AccountData& FakeAccountData() { return _fakeAccountData; }
    bool CanUpgradeOrUnlockHero() const;
    bool HasAlert() const override;

    // What the hero's perk and further modificators add to an ability, as a modifier of the asked type.
    AbilityData::UpgradeModifier
    GetAbilityUpgradeModifier(Data::AbilityId abilityId, int heroLevel, AbilityData::UpgradeModifier::Type type,
                              const std::vector<AbstractModificator*>& heroModificators) const;

    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    bool excludeFromRandomItemListItems = false;
    AbilityType abilityType = AbilityType::SingleAbility;
    std::vector<Data::AbilityId> uniqueAbilityIds;
    std::vector<Data::HeroSkinId> skins;
    std::vector<UpgradeData> upgrades; // one for each level
    Utils::AudioClipPlayer* killCharacterAudioPlayer = nullptr;
    float voicePitch = 1; // of his cries
    OperatorPlayableType playableType = OperatorPlayableType::NonPlayable;
    std::string name;
    std::string description;
    std::string recommendationDescription;
    Engine::Sprite* squadSprite = nullptr;
    std::string popupDescription;
    UI::EAnimationDisplayType viewDiplayType = UI::EAnimationDisplayType::Special;
    std::string customAnimationName;

    // Not changed by patches.
    Perk* perk = nullptr;
    int ratingThreshold = 0; // below it, loadouts with this hero stay locked
    Utils::AudioClipPlayer* spawnVoiceLines = nullptr;
    std::vector<Engine::AudioSource*> enemyUltimateLines;
    std::vector<Engine::AudioSource*> teamUltimateLines;
    Engine::Sprite* backSprite = nullptr;
    Engine::Sprite* portraitSprite = nullptr;
    Engine::AssetReference imageSpriteReference;
    // Whoever came by a patch has all of these, and his bearing, from the hero of the build whose body he has.
    Data::HeroId model;

    // Set by screens.
    bool isRecommendation = false;
    bool showUpgradeCounter = false;

private:
    void BuildAccountData(AccountData& view) const;

    Data::TalentTreeId _talentTree;
    bool _canEquipTwoPrimaryWeapons = false;
    std::vector<Data::AbilityId> _unequippableAbilities;
    int _baseHealth = 0;
    std::uint8_t _battleLogDisplayFlags = 0;
    std::vector<DescriptionFormatData> _heroLevelFormatValues;
    AccountView<AccountData> _accountData;
    AccountData _fakeAccountData;
};

class HeroesDataCollection : public Data::DataCollection<HeroesDataCollection> {
    REFLECTED(HeroesDataCollection)

public:
    using AbstractDataCollection::GetItems;

    HeroData* GetItem(Data::HeroId id) const { return AbstractDataCollection::GetItem<HeroData>(id.Value()); }
    // The first hero that may wear the skin.
    HeroData* GetItem(Data::HeroSkinId id) const { return _cacheBySkinId.GetResult(*this, id); }
    const std::vector<HeroData*>& GetItems() const { return GetItems<HeroData>(); }
    const std::vector<HeroData*>& GetItems(HeroData::OperatorPlayableType playableType) const {
        return _cacheByPlayableType.GetResult(*this, static_cast<int>(playableType));
    }
    const std::vector<HeroData*>& GetPlayableOperators() const {
        return GetItems(HeroData::OperatorPlayableType::Playable);
    }

    Data::AbstractData* DefaultItem() const override;

private:
    mutable Data::Caches::AllByKey<HeroesDataCollection, HeroData, int> _cacheByPlayableType{
        [](const HeroData& hero, const auto& add) {
            add(static_cast<int>(hero.playableType));
        }};
    mutable Data::Caches::FirstByKey<HeroesDataCollection, HeroData, Data::HeroSkinId> _cacheBySkinId{
        [](const HeroData& hero, const auto& add) {
            for (const Data::HeroSkinId skin : hero.skins)
                add(skin);
        }};
};

} // namespace Game
