#pragma once

#include "config/model/AbstractEnum.h"
#include "content/battle/DamageType.h"
#include "meta/Currency.h"
#include "progression/QuestId.h"
#include "progression/quests/QuestType.h"

#include <string>
#include <vector>

namespace Game {

enum class PlayerActionInputType : std::uint8_t;

// Something that a quest counts. The meta server does the counting; here the conditions are only kept for it. Each type
// has one record of conditions, and every counter carries them all.
struct QuestCounter {
    REFLECTED_RECORD(QuestCounter)

    enum class Type : std::uint8_t {
        Kill = 0,
        Assist = 1,
        OnlineMatchFinished = 2,
        AccountLevelReached = 3,
        AccountLevelNext = 4,
        BuyItem = 5,
        EquipmentChanged = 6,
        EmotionSent = 7,
        MetaRequestSent = 8,
        FriendAdded = 9,
        SquadMemberInvited = 10,
        DivisionReached = 11,
        DivisionNext = 12,
        GameAction = 13,
        MoneyCaseHoldTime = 14,
        EnterControllable = 15,
        MatchLeader = 17,
        QuestCompleted = 18,
        OnlineMatchKills = 19,
        ClanJoined = 20,
        DistanceTravelled = 21,
        RiseUpAlly = 22,
        CompleteZombieBoss = 23,
        LaunchRoulette = 24,
        FindEasterBunny = 25,
        KillWithEachPreset = 26,
        EarnPatch = 27,
        MutualKill = 28,
        CollectItem = 29,
        FinishOnMinPosition = 30,
        ItemUpgraded = 31,
        CurrencySpent = 32,
        ItemListClaimed = 33,
        QuestSecretSent = 34,
        TotalCurrencyEarned = 35,
        QuestReady = 36,
        ZombieModeLevelPassed = 37,
        QuestsFromPoolCompleted = 38,
        BattleRoyaleBoxesOpened = 39
    };
    // By which the best of a match are found.
    enum class LeaderMetricType : std::uint8_t {
        None = 0,
        StayAliveDamageTaken = 1,
        ControlPointCapturesCount = 2,
        ControlPointCaptureTime = 3,
        KillsDuringControlPointDefense = 4,
        MoneyCaseScore = 6,
        TotalKills = 7,
        Assists = 8,
        ManDamageDealt = 9,
        VehicleDamageDealt = 10,
        VehicleKills = 11,
        MeleeKills = 12,
        ExplosiveKills = 13,
        PhysicsKills = 14,
        SniperKills = 15,
        PatchesReceived = 16,
        SoftCurrencyReceived = 17,
        MVP = 18,
        ZombieKills = 19,
        MostValuableLook = 20
    };
    // As CharacterRelationsType, but four bytes wide.
    enum class RelationsType : std::int32_t { None = 0, Self = 1, Ally = 2, Enemy = 4, Zombie = 16 };

    struct KillModifier { // what the kill, the player and the victim must be
        REFLECTED_RECORD(KillModifier)
        DamageType damageType = DamageType::None;
        Data::HeroId heroId;
        std::vector<Data::HatId> hatIds;
        bool moneyCase = false;
        Data::WeaponClass enemyWeaponClass;
        Data::HeroId enemyHeroId;
        std::vector<Data::HatId> enemyHatIds;
        bool enemyMoneyCase = false;
        bool zombie = false;
        bool streak = false;
        bool targetIsInSmoke = false;
        bool rewardEntireTeam = false;
        bool enemyAttackedByClanMember = false;
        bool controllableDriverClanMember = false;
        bool controllableClanAllSeats = false;
        Data::LevelId levelId;
        Data::ZombieDataId zombieId;
        std::vector<Data::ControllableType> enemyControllableTypes;
    };
    struct LaunchRouletteModifier {
        REFLECTED_RECORD(LaunchRouletteModifier)
        int successRingsCountThreshold = 0;
    };
    struct KillWithEachPresetModifier {
        REFLECTED_RECORD(KillWithEachPresetModifier)
        int killsCount = 0;
    };
    struct EarnPatchModifier {
        REFLECTED_RECORD(EarnPatchModifier)
        Data::PatchId patchId;
    };
    struct AssistModifier {
        REFLECTED_RECORD(AssistModifier)
        Data::HeroId heroId;
    };
    struct OnlineMatchFinishedModifier {
        REFLECTED_RECORD(OnlineMatchFinishedModifier)
        bool win = false;
        bool streak = false;
        bool clanSquad = false;
        bool enemyClanSquad = false;
        int minScore = 0;
        Data::LevelId levelId;
        int minSquadSize = 0;
        Data::WeaponClass primaryWeaponClass;
        Data::WeaponClass secondaryWeaponClass;
        Data::HeroId heroId;
        Data::HeroSkinId heroSkinId;
        Data::AbilityId abilityId;
    };
    struct BuyItemModifier {
        REFLECTED_RECORD(BuyItemModifier)
        Data::WeaponClass weaponClass;
        Data::WeaponId weaponId;
        Data::HeroId heroId;
        Data::AbilityId abilityId;
        Data::PPID productPlacementId;
        int level = -1;
    };
    struct EquipmentChangedModifier {
        REFLECTED_RECORD(EquipmentChangedModifier)
        Data::WeaponClass primaryWeaponClass;
        Data::WeaponClass secondaryWeaponClass;
        Data::HeroId heroId;
        Data::AbilityId abilityId;
    };
    struct MetaRequestSentModifier {
        REFLECTED_RECORD(MetaRequestSentModifier)
        enum class RequestType : std::uint8_t {
            ChangeName = 3,
            ChangeHeroSkin = 9,
            ChangeAvatar = 14,
            UpdateCountryCode = 19,
            GetLeaderboard = 20,
            ClaimVideoReward = 23,
            ChangeWeaponSkin = 34,
            GetVoiceChatLoginToken = 74
        };
        RequestType type = RequestType::ChangeName;
    };
    struct QuestSecretSentModifier { // sending a code that the player found
        REFLECTED_RECORD(QuestSecretSentModifier)
        void AfterFieldsRead();

        std::string secret;  // as he types it
        std::string _secret; // as files and patches have it, so that nobody reads it there: echo -n 1234 | rev | base64
    };
    struct DivisionReachedModifier {
        REFLECTED_RECORD(DivisionReachedModifier)
        int division = 0;
    };
    struct GameActionModifier {
        REFLECTED_RECORD(GameActionModifier)
        PlayerActionInputType type{};
        Data::ControllableType controllableType;
    };
    struct MoneyCaseHoldTimeModifier {
        REFLECTED_RECORD(MoneyCaseHoldTimeModifier)
        Data::WeaponClass primaryWeaponClass;
        Data::WeaponClass secondaryWeaponClass;
        Data::HeroId heroId;
        Data::HeroSkinId heroSkinId;
        Data::AbilityId abilityId;
        bool streak = false;
        Data::LevelId levelId;
    };
    struct EnterControllableModifier {
        REFLECTED_RECORD(EnterControllableModifier)
        Data::ControllableType type;
    };
    struct MatchLeaderModifier {
        REFLECTED_RECORD(MatchLeaderModifier)
        LeaderMetricType metric = LeaderMetricType::None;
    };
    struct QuestCompletedModifier {
        REFLECTED_RECORD(QuestCompletedModifier)
        QuestType type = QuestType::Tutorial;
        QuestId questId = 0;
    };
    struct QuestReadyModifier {
        REFLECTED_RECORD(QuestReadyModifier)
        QuestType type = QuestType::Tutorial;
        QuestId questId = 0;
    };
    struct OnlineMatchKillsModifier {
        REFLECTED_RECORD(OnlineMatchKillsModifier)
        int minKills = 0;
        bool win = false;
        bool streak = false;
        int minSquadSize = 0;
        DamageType damageType = DamageType::None;
        Data::WeaponClass weaponClass;
        Data::HeroId heroId;
        bool moneyCase = false;
        Data::WeaponClass enemyWeaponClass;
        Data::HeroId enemyHeroId;
        bool enemyAttackedByClanMember = false;
        bool enemyMoneyCase = false;
        bool zombie = false;
        Data::LevelId levelId;
    };
    struct CompleteZombieBossModifier {
        REFLECTED_RECORD(CompleteZombieBossModifier)
        Data::ZombieDataId zombieId;
    };
    struct DistanceTravelledModifier {
        REFLECTED_RECORD(DistanceTravelledModifier)
        enum class TravelType : std::uint8_t { Walking = 0, Driving = 1 };
        TravelType type = TravelType::Walking;
    };
    struct FinishOnPositionModifier {
        REFLECTED_RECORD(FinishOnPositionModifier)
        int minPosition = 0;
    };
    struct ItemUpgradedModifier {
        REFLECTED_RECORD(ItemUpgradedModifier)
        enum class ItemType : std::int32_t {
            Weapon = 0,
            Ability = 1,
            Hero = 2,
            PrimaryWeapon = 3,
            SecondaryWeapon = 4
        };
        ItemType itemType = ItemType::Weapon;
    };
    struct CurrencySpentModifier {
        REFLECTED_RECORD(CurrencySpentModifier)
        Meta::Currency priceType = Meta::Currency::None;
    };
    struct ItemListClaimedModifier {
        REFLECTED_RECORD(ItemListClaimedModifier)
        std::vector<Data::KitItemsListId> listIds;
    };
    struct TotalCurrencyEarnedModifier {
        REFLECTED_RECORD(TotalCurrencyEarnedModifier)
        Meta::Currency priceType = Meta::Currency::None;
    };
    struct ZombieModeLevelPassedModifier {
        REFLECTED_RECORD(ZombieModeLevelPassedModifier)
        int level = 0;
    };
    struct BattleRoyaleBoxesOpenedModifier {
        REFLECTED_RECORD(BattleRoyaleBoxesOpenedModifier)
        Data::BoxType boxType;
    };
    struct QuestsFromPoolCompletedModifier {
        REFLECTED_RECORD(QuestsFromPoolCompletedModifier)
        Data::QuestsPoolId questsPoolId;
    };

    Type type = Type::Kill;
    int threshold = 1; // to be reached
    bool isLimited = false;
    int limit = 0;
    KillModifier killModifier;
    LaunchRouletteModifier launchRouletteModifier;
    KillWithEachPresetModifier killWithEachPresetModifier;
    EarnPatchModifier earnPatchModifier;
    AssistModifier assistModifier;
    OnlineMatchFinishedModifier onlineMatchFinishedModifier;
    BuyItemModifier buyItemModifier;
    EquipmentChangedModifier equipmentChangedModifier;
    MetaRequestSentModifier metaRequestSentModifier;
    QuestSecretSentModifier questSecretSentModifier;
    DivisionReachedModifier divisionReachedModifier;
    GameActionModifier gameActionModifier;
    MoneyCaseHoldTimeModifier moneyCaseHoldTimeModifier;
    EnterControllableModifier enterControllableModifier;
    MatchLeaderModifier matchLeaderModifier;
    QuestCompletedModifier questCompletedModifier;
    QuestReadyModifier questReadyModifier;
    OnlineMatchKillsModifier onlineMatchKillsModifier;
    CompleteZombieBossModifier completeZombieBossModifier;
    DistanceTravelledModifier distanceTravelledModifier;
    // What CollectItem asks for.
    bool isFirstInMatch = false;
    std::vector<Data::BattleCollectibleItemId> collectibleItems;
    std::vector<RelationsType> characterRelationsTypes;
    FinishOnPositionModifier finishOnPositionModifier;
    ItemUpgradedModifier itemUpgradedModifier;
    CurrencySpentModifier currencySpentModifier;
    ItemListClaimedModifier itemListClaimedModifier;
    TotalCurrencyEarnedModifier totalCurrencyEarnedModifier;
    ZombieModeLevelPassedModifier zombieModeLevelPassedModifier;
    BattleRoyaleBoxesOpenedModifier battleRoyaleBoxesOpenedModifier;
    QuestsFromPoolCompletedModifier questsFromPoolCompletedModifier;
};

} // namespace Game
