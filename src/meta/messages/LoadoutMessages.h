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

struct BuyItemLevelRequest : Request<BuyItemLevelRequest, RequestType::BuyItemLevel> {
    REFLECTED(BuyItemLevelRequest)

    enum class ItemType : std::uint8_t { PrimaryWeapon, SecondaryWeapon };

    ItemType itemType{};
    Data::WeaponId itemId;
    std::uint8_t level = 0;
    Currency priceType{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<BuyResultObsolete, BuyResultObsolete::PriceChanged>;
};

struct ChangeHeroSkinRequest : Request<ChangeHeroSkinRequest, RequestType::ChangeHeroSkin> {
    REFLECTED(ChangeHeroSkinRequest)

    Data::HeroSkinId skinId;
    Data::HeroId heroId;

    using Response = AccountResponse;
};

struct ChangeAvatarRequest : Request<ChangeAvatarRequest, RequestType::ChangeAvatar> {
    REFLECTED(ChangeAvatarRequest)

    Data::AvatarId avatarId;

    using Response = AccountResponse;
};

struct UnlockShardedItemLevelRequest : Request<UnlockShardedItemLevelRequest, RequestType::UnlockShardedItemLevel> {
    REFLECTED(UnlockShardedItemLevelRequest)

    enum class ItemType : std::uint8_t { Hero };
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

struct UpdatePresetsRequest : Request<UpdatePresetsRequest, RequestType::UpdatePresets> {
    REFLECTED(UpdatePresetsRequest)

    enum class ResponseType : std::uint8_t { Success, InvalidPresets };

    std::uint8_t activePreset = 0;
    std::vector<AccountPreset> presets;

    using Response = ResultAccountResponse<ResponseType>;
};

struct ChangeWeaponSkinRequest : Request<ChangeWeaponSkinRequest, RequestType::ChangeWeaponSkin> {
    REFLECTED(ChangeWeaponSkinRequest)

    Data::WeaponId weaponId;
    Data::WeaponSkinId skinId;

    using Response = AccountResponse;
};

struct BuyAbilityRequest : Request<BuyAbilityRequest, RequestType::BuyAbility> {
    REFLECTED(BuyAbilityRequest)

    Data::AbilityId abilityId;
    Currency priceType{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<BuyResultObsolete, BuyResultObsolete::PriceChanged>;
};

struct UpgradeAbilityRequest : Request<UpgradeAbilityRequest, RequestType::UpgradeAbility> {
    REFLECTED(UpgradeAbilityRequest)

    Data::AbilityId abilityId;
    std::uint8_t upgradeId = 0, level = 0;
    Currency priceType{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<BuyResultObsolete, BuyResultObsolete::PriceChanged>;
};

struct BuyHeroShardsRequest : Request<BuyHeroShardsRequest, RequestType::BuyHeroShards> {
    REFLECTED(BuyHeroShardsRequest)

    Data::HeroId heroId;
    std::uint16_t modifierId = 0, amount = 0;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

struct BuyEmotionRequest : Request<BuyEmotionRequest, RequestType::BuyEmotion> {
    REFLECTED(BuyEmotionRequest)

    Data::HeroEmotionId emotionId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

struct EquipEmotionRequest : Request<EquipEmotionRequest, RequestType::EquipEmotion> {
    REFLECTED(EquipEmotionRequest)

    enum class ResponseType : std::uint8_t { Success, EmotionAlreadyChanged, NoEmotion, InvalidEmotionPosition };

    std::uint8_t emotionPosition = 0;
    Data::HeroEmotionId emotionId;

    using Response = ResultAccountResponse<ResponseType>;
};

struct BuyHatRequest : Request<BuyHatRequest, RequestType::BuyHat> {
    REFLECTED(BuyHatRequest)

    Data::HatId hatId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct ChangeHatRequest : Request<ChangeHatRequest, RequestType::ChangeHat> {
    REFLECTED(ChangeHatRequest)

    enum class ResponseType : std::uint8_t { Success, NoHat };

    Data::HeroId heroId;
    Data::HatId hatId;

    using Response = ResultAccountResponse<ResponseType>;
};

struct MountModuleRequest : Request<MountModuleRequest, RequestType::MountModule> {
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

struct UnmountModuleRequest : Request<UnmountModuleRequest, RequestType::UnmountModule> {
    REFLECTED(UnmountModuleRequest)

    Data::ModuleId moduleId;

    using Response = AccountResponse;
};

struct BuyModuleForIntelRequest : Request<BuyModuleForIntelRequest, RequestType::BuyModuleForIntel> {
    REFLECTED(BuyModuleForIntelRequest)

    Data::ModuleId moduleId;
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct BuyIntelsRequest : Request<BuyIntelsRequest, RequestType::BuyIntels> {
    REFLECTED(BuyIntelsRequest)

    ItemRarity rarity{};
    std::uint16_t amount = 0;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

struct ChangeCollectibleWeaponRequest : Request<ChangeCollectibleWeaponRequest, RequestType::ChangeCollectibleWeapon> {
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

struct BuyTalentNodeForIntelRequest : Request<BuyTalentNodeForIntelRequest, RequestType::BuyTalentNodeForIntel> {
    REFLECTED(BuyTalentNodeForIntelRequest)

    std::uint16_t heroId = 0;
    std::uint8_t nodeIndex = 0;
    ItemRarity rarity{}; // of the node, and so of the intel that pays for it
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct ChangeTalentsRequest : Request<ChangeTalentsRequest, RequestType::ChangeTalents> {
    REFLECTED(ChangeTalentsRequest)

    enum class ResponseType : std::uint8_t { Success, UnlockedTalentsCountMismatch };

    Data::HeroId heroId;
    std::vector<std::uint8_t> talents;

    using Response = ResultAccountResponse<ResponseType>;
};

struct ConvertIntelsRequest : Request<ConvertIntelsRequest, RequestType::ConvertIntels> {
    REFLECTED(ConvertIntelsRequest)

    enum class ResponseType : std::uint8_t { Success, ConvertingCurrencyMismatch, NotEnoughCurrency };
    struct Intels {
        REFLECTED_RECORD(Intels)

        ItemRarity rarity{};
        std::uint16_t amount = 0;
    };

    Intels desiredIntels;
    std::vector<Intels> intelsToSpent;
    std::uint32_t softCurrencyToSpent = 0;

    using Response = UpdatingResponse<ResponseType, ResponseType::ConvertingCurrencyMismatch>;
};

} // namespace Meta
