/*
 * Carries out the player's changes to loadout and looks. Most actions fill a request and hand it
 * to Ask with the caller's callbacks; changes to local marks are passed along as a further
 * callback instead of being made up front. Presets are the exception: they are replaced locally
 * and stored without a request. Equipping emotions and hats first requires an authenticated
 * connection.
 */
#include "account/AccountOperation.h"
#include "account/LoadoutActions.h"
#include "account/StoredPresets.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "progression/ProgressionConfigs.h"

#include <algorithm>

namespace Game {

using namespace AccountOperation;

// The new list must be in place before Save, which is given this object, and before Update, so
// that both work with the new presets. No request is sent: the index and the refusal callback are
// ignored, and success is called before the method returns.
void LoadoutActions::UpdatePresets(int, std::vector<Preset> presets, Done success,
                                   Refused<Meta::UpdatePresetsRequest>) {
    _presets = std::move(presets);
    StoredPresets::Save(*this);
    Update();
    success();
}

// Either replaces all current presets or changes nothing. The whole input is validated first,
// including entries beyond the current count, so one invalid extra entry stops the override. It
// neither saves nor calls Update.
void LoadoutActions::OverridePresets(const std::vector<Preset>& presetsForOverride) {
    if (presetsForOverride.size() < _presets.size()) {
        Engine::Log::Error("[Account]: not enough presets for override, {0} < {1}", presetsForOverride.size(),
                           _presets.size());
        return;
    }
    if (const auto invalid = std::ranges::find_if_not(presetsForOverride, &Preset::IsValid);
        invalid != presetsForOverride.end()) {
        Engine::Log::Error("[Account]: found invalid preset for override {0}", invalid->ToString());
        return;
    }
    // The number of presets stays the same: with 3 current and 5 given, the first 3 are copied.
    // The size check above keeps this from reading past the end of a shorter input.
    std::copy_n(presetsForOverride.begin(), _presets.size(), _presets.begin());
}

void LoadoutActions::ChangeWeaponCollectibleId(Data::WeaponId weaponId, Data::CollectibleWeaponId collectibleWeaponId,
                                               Done success, Refused<Meta::ChangeCollectibleWeaponRequest> failure) {
    Meta::ChangeCollectibleWeaponRequest request;
    request.weaponId = weaponId;
    request.collectibleId = collectibleWeaponId;
    Ask(*this, request, success, failure);
}

// Returns a reference either to the argument or to the configured default, so don't keep the
// result of a call made with a temporary string.
const std::string& LoadoutActions::PrepareName(const std::string& name) {
    return name.empty() ? EmptyAccountConfig::Instance().defaultName : name;
}

void LoadoutActions::ChangeName(const std::string& name, Done success, Refused<Meta::ChangeNameRequest> failure) {
    constexpr int freeChanges = 1;
    Meta::ChangeNameRequest request;
    request.newName = PrepareName(name);
    // This callback only reports the spending to analytics. The count and the penalty are read
    // when it runs, not when the request is made: a count of 1 reports nothing, 2 reports a price.
    Ask(*this, request, success, failure, {}, [this](const auto&) {
        if (_nameChanges > freeChanges)
            Utils::Analitycs::RewardAnalytics::CurrencySpent(
                {.currencyType = "Hard",
                 .price = AccountLimitationsConfig::Instance().GetChangeNamePrice(_changeNamePenalty),
                 .itemType = "NameChange",
                 .itemName = "NameChange"});
    });
}

void LoadoutActions::ChangeAvatar(Data::AvatarId id, Done success, Done failure) {
    Meta::ChangeAvatarRequest request;
    request.avatarId = id;
    // The lambda captures the id by value, since it may run after this method has returned and its
    // parameters are gone. The same holds for the skin changes below.
    Ask(*this, request, success, failure, {.snapshot = Snapshot::Quiet}, [this, id](const auto&) {
        GetAvatar(id).isNew = false;
        _wasAvatarChanged = true;
    });
}

void LoadoutActions::ChangeHeroSkin(Data::HeroSkinId id, Data::HeroId heroId, Done success, Done failure) {
    Meta::ChangeHeroSkinRequest request;
    request.skinId = id;
    request.heroId = heroId;
    Ask(*this, request, success, failure, {.snapshot = Snapshot::Quiet}, [this, id, heroId](const auto&) {
        GetHeroSkin(id).isNew = false;
        GetHero(heroId).wasSkinChanged = true;
    });
}

void LoadoutActions::ChangeWeaponSkin(Data::WeaponId weaponId, Data::WeaponSkinId skinId, Done success, Done failure) {
    Meta::ChangeWeaponSkinRequest request;
    request.weaponId = weaponId;
    request.skinId = skinId;
    Ask(*this, request, success, failure, {.snapshot = Snapshot::Quiet}, [this, weaponId, skinId](const auto&) {
        // The new mark of a weapon skin is kept per weapon class, so the class has to be looked up
        // first. Without weapon data that mark is left alone, but the weapon is still flagged as
        // having changed its skin.
        if (const WeaponData* weapon = WeaponIdExtensions::GetData(weaponId))
            GetWeaponSkin(skinId, weapon->classType).isNew = false;
        GetWeapon(weaponId).wasSkinChanged = true;
    });
}

// An invalid id or a missing connection ends the call before Ask, and neither callback is called.
// Callers must not wait for one in those cases.
void LoadoutActions::EquipHeroEmotion(Data::HeroEmotionId id, int slotIndex, Done success,
                                      Refused<Meta::EquipEmotionRequest> failure) {
    if (!id.IsValidValue())
        return Engine::Log::Error("Hero emotion equipment failed: invalid emotion id");
    if (!CheckConnection())
        return;
    Meta::EquipEmotionRequest request;
    // The position is sent as a single byte, so the index has to lie within 0 to 255; 256 would
    // arrive as 0.
    request.emotionPosition = static_cast<std::uint8_t>(slotIndex);
    request.emotionId = id;
    Ask(*this, request, success, failure,
        {.snapshot = Snapshot::Quiet,
         .isRefusalTold = false,
         .complaint = Engine::Format("EquipHeroEmotion({0}) error: ", id.Value())});
}

// As with emotions, a failed connection check returns without calling success or failure.
void LoadoutActions::ChangeHat(Data::HeroId heroId, Data::HatId id, Done success,
                               Refused<Meta::ChangeHatRequest> failure) {
    if (!CheckConnection())
        return;
    Meta::ChangeHatRequest request;
    request.heroId = heroId;
    request.hatId = id;
    Ask(*this, request, success, failure,
        {.snapshot = Snapshot::Quiet,
         .isRefusalTold = false,
         .complaint = Engine::Format("EquipHat({0}) error: ", id.Value())});
}

void LoadoutActions::ChangeTalents(Data::HeroId heroId, const std::vector<int>& talents, Done success,
                                   Refused<Meta::ChangeTalentsRequest> failure) {
    Meta::ChangeTalentsRequest request;
    request.heroId = heroId;
    // The order must be kept, because the position of a talent in the list stands for its tree
    // node. Each value is narrowed to one byte, so it must fit in 0 to 255.
    for (const int talent : talents)
        request.talents.push_back(static_cast<std::uint8_t>(talent));
    Ask(*this, request, success, failure);
}

void LoadoutActions::MountWeaponModule(Data::ModuleId moduleId, Data::WeaponId weaponId, Done success,
                                       Refused<Meta::MountModuleRequest> failure) {
    Meta::MountModuleRequest request;
    request.moduleId = moduleId;
    request.weaponId = weaponId;
    Ask(*this, request, success, failure, {.complaint = "MountWeaponModule error: "});
}

// The module id alone goes into the request; the weapon id is accepted but not used.
void LoadoutActions::UnmountWeaponModule(Data::ModuleId moduleId, Data::WeaponId, Done success, Done failure) {
    Meta::UnmountModuleRequest request;
    request.moduleId = moduleId;
    Ask(*this, request, success, failure);
}

// Treats a missing connection and an unauthenticated one alike. The message is shown only when
// there is a current screens object, but the result is false either way, so callers must stop.
bool LoadoutActions::CheckConnection() {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    if (connection && connection->IsAuthed())
        return true;
    if (IScreens::Current())
        Popups().ShowConnectToChangeAccountMessage();
    return false;
}

} // namespace Game
