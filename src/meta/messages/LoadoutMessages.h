/*
 * Defines the requests by which a player changes what they own or wear, from weapon levels, skins
 * and hats to modules, talents and intels. Nothing is computed here: a request names the item, and
 * a purchase also states the price. Responses are aliases of the forms in ResponseForms.h, several
 * of them given the request's own ResponseType, so a new outcome for such a request means
 * extending that enum.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"
#include "meta/ItemRarity.h"
#include "meta/Message.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseForms.h"

#include <cstdint>
#include <vector>

namespace Meta {

// Covers both weapon kinds with one id type, so itemType has to agree with the weapon in itemId;
// nothing in the struct ties them together.
struct BuyItemLevelRequest : Request<BuyItemLevelRequest> {
    REFLECTED(BuyItemLevelRequest)

    enum class ItemType : std::uint8_t { PrimaryWeapon, SecondaryWeapon };

    ItemType itemType{};
    Data::WeaponId itemId;
    std::uint8_t level = 0;
    Currency priceType{};
    // The price the buyer expects; PriceChanged, named in the Response alias, is the outcome for
    // one that no longer holds.
    std::uint32_t price = 0;

    using Response = UpdatingResponse<BuyResultObsolete, BuyResultObsolete::PriceChanged>;
};

struct ChangeHeroSkinRequest : Request<ChangeHeroSkinRequest> {
    REFLECTED(ChangeHeroSkinRequest)

    Data::HeroSkinId skinId;
    Data::HeroId heroId;

    using Response = AccountResponse;
};

struct ChangeAvatarRequest : Request<ChangeAvatarRequest> {
    REFLECTED(ChangeAvatarRequest)

    Data::AvatarId avatarId;

    using Response = AccountResponse;
};

// Its ItemType is separate from the one in BuyItemLevelRequest: 0 is Hero here and PrimaryWeapon
// there, and itemId is a HeroId to match.
struct UnlockShardedItemLevelRequest : Request<UnlockShardedItemLevelRequest> {
    REFLECTED(UnlockShardedItemLevelRequest)

    enum class ItemType : std::uint8_t { Hero };
    // Values follow position, from Success at 0 to RequiredShardsChanged at 4, so an outcome
    // inserted in between renumbers the later ones.
    enum class ResponseType : std::uint8_t {
        Success,
        NotEnoughShards,
        AlreadyUnlocked,
        NotEnoughItemLevel,
        RequiredShardsChanged
    };

    ItemType itemType{};
    Data::HeroId itemId;
    std::uint8_t level = 0;
    std::uint32_t requiredShards = 0; // that the player expects the level to need

    using Response = UpdatingResponse<ResponseType, ResponseType::RequiredShardsChanged>;
};

struct UpdatePresetsRequest : Request<UpdatePresetsRequest> {
    REFLECTED(UpdatePresetsRequest)

    enum class ResponseType : std::uint8_t { Success, InvalidPresets };

    std::uint8_t activePreset = 0;
    std::vector<AccountPreset> presets;

    using Response = ResultAccountResponse<ResponseType>;
};

struct ChangeWeaponSkinRequest : Request<ChangeWeaponSkinRequest> {
    REFLECTED(ChangeWeaponSkinRequest)

    Data::WeaponId weaponId;
    // May be empty, as the field list marks it MayBeNone; weaponId has no such mark.
    Data::WeaponSkinId skinId;

    using Response = AccountResponse;
};

struct BuyAbilityRequest : Request<BuyAbilityRequest> {
    REFLECTED(BuyAbilityRequest)

    Data::AbilityId abilityId;
    Currency priceType{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<BuyResultObsolete, BuyResultObsolete::PriceChanged>;
};

struct UpgradeAbilityRequest : Request<UpgradeAbilityRequest> {
    REFLECTED(UpgradeAbilityRequest)

    Data::AbilityId abilityId;
    std::uint8_t upgradeId = 0, level = 0;
    Currency priceType{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<BuyResultObsolete, BuyResultObsolete::PriceChanged>;
};

struct BuyHeroShardsRequest : Request<BuyHeroShardsRequest> {
    REFLECTED(BuyHeroShardsRequest)

    Data::HeroId heroId;
    // Both have 16 bits, so amount tops out at 65535 and a larger number wraps on conversion.
    std::uint16_t modifierId = 0, amount = 0;
    Currency currency{};
    // Left out of the message when currency is Currency::None, whatever value it holds.
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

struct BuyEmotionRequest : Request<BuyEmotionRequest> {
    REFLECTED(BuyEmotionRequest)

    Data::HeroEmotionId emotionId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

struct EquipEmotionRequest : Request<EquipEmotionRequest> {
    REFLECTED(EquipEmotionRequest)

    enum class ResponseType : std::uint8_t { Success, EmotionAlreadyChanged, NoEmotion, InvalidEmotionPosition };

    // The struct sets no limit of its own; InvalidEmotionPosition is the outcome for a position
    // that is not accepted.
    std::uint8_t emotionPosition = 0;
    Data::HeroEmotionId emotionId;

    using Response = ResultAccountResponse<ResponseType>;
};

struct BuyHatRequest : Request<BuyHatRequest> {
    REFLECTED(BuyHatRequest)

    Data::HatId hatId;
    Currency currency{};
    // Conditional on currency like the emotion price, yet the answer is an UpdatingResponse and
    // not a BuyResponse, so code handling one does not fit the other as it stands.
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct ChangeHatRequest : Request<ChangeHatRequest> {
    REFLECTED(ChangeHatRequest)

    enum class ResponseType : std::uint8_t { Success, NoHat };

    Data::HeroId heroId;
    // May be empty in the request, unlike heroId. NoHat is an outcome in the response, not a value
    // to send.
    Data::HatId hatId;

    using Response = ResultAccountResponse<ResponseType>;
};

struct MountModuleRequest : Request<MountModuleRequest> {
    REFLECTED(MountModuleRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        ModulesDisabled,
        NotFoundModule,
        NotEnoughWeaponLevel,
        MountedModule
    };

    Data::ModuleId moduleId;
    Data::WeaponId weaponId;

    using Response = ResultAccountResponse<ResponseType>;
};

struct UnmountModuleRequest : Request<UnmountModuleRequest> {
    REFLECTED(UnmountModuleRequest)

    Data::ModuleId moduleId;

    using Response = AccountResponse;
};

struct BuyModuleForIntelRequest : Request<BuyModuleForIntelRequest> {
    REFLECTED(BuyModuleForIntelRequest)

    Data::ModuleId moduleId;
    // No currency or rarity accompanies it, whereas BuyTalentNodeForIntelRequest sends the rarity
    // too.
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct BuyIntelsRequest : Request<BuyIntelsRequest> {
    REFLECTED(BuyIntelsRequest)

    ItemRarity rarity{};
    std::uint16_t amount = 0;
    Currency currency{};
    // Listed without a condition, so it is sent even with Currency::None, unlike the price of hero
    // shards, emotions and hats.
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

struct ChangeCollectibleWeaponRequest : Request<ChangeCollectibleWeaponRequest> {
    REFLECTED(ChangeCollectibleWeaponRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        InvalidWeaponClass,
        NotAvailableCollectibleWeapon,
        WeaponDataHasChanged
    };

    Data::WeaponId weaponId;
    Data::CollectibleWeaponId collectibleId;

    using Response = ResultAccountResponse<ResponseType>;
};

struct BuyTalentNodeForIntelRequest : Request<BuyTalentNodeForIntelRequest> {
    REFLECTED(BuyTalentNodeForIntelRequest)

    Data::HeroId heroId;
    std::uint8_t nodeIndex = 0;
    ItemRarity rarity{}; // of the node, and so of the intel that pays for it
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct ChangeTalentsRequest : Request<ChangeTalentsRequest> {
    REFLECTED(ChangeTalentsRequest)

    enum class ResponseType : std::uint8_t { Success, UnlockedTalentsCountMismatch };

    Data::HeroId heroId;
    // One byte per entry; UnlockedTalentsCountMismatch ties the number of entries to the talents
    // that are unlocked.
    std::vector<std::uint8_t> talents;

    using Response = ResultAccountResponse<ResponseType>;
};

struct ConvertIntelsRequest : Request<ConvertIntelsRequest> {
    REFLECTED(ConvertIntelsRequest)

    enum class ResponseType : std::uint8_t { Success, ConvertingCurrencyMismatch, NotEnoughCurrency };
    struct Intels {
        REFLECTED_RECORD(Intels)

        ItemRarity rarity{};
        std::uint16_t amount = 0;
    };

    // One rarity is gained per request, while intelsToSpent can mix several: 10 of one rarity and
    // 5 of another are two entries.
    Intels desiredIntels;
    std::vector<Intels> intelsToSpent;
    std::uint32_t softCurrencyToSpent = 0;

    using Response = UpdatingResponse<ResponseType, ResponseType::ConvertingCurrencyMismatch>;
};

} // namespace Meta
