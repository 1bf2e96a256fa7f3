/*
 * Works out changed loadouts and sends them, together with hats, skins and pictures, to the
 * account. The With functions change a copy of a preset and settle conflicts inside it; nothing is
 * stored until the result is given to Save. Save and the Change functions each wrap one
 * LoadoutActions call in an Operation, which carries the waiting message and hands the call its
 * two callbacks. For rewards, ChooseToPutOn narrows a list down to what fits, and PutOn takes one
 * thing from it and then calls itself with the rest.
 */
#include "ui/loadout/LoadoutEditing.h"

#include "account/KitReward.h"
#include "account/LoadoutActions.h"
#include "account/StoredPresets.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/util/AnalyticsEvent.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/loadout/CharacterAbilitiesView.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/RewardLook.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

namespace {

// The weapon of that class that he carries, first where others see him.
Data::WeaponId CarriedOf(Data::WeaponClass weaponClass) {
    const Account& account = Account::Instance();
    const AccountPreset& own = account.GetPreset(account.ActivePreset());
    // The primary weapon of a preset is tried before its secondary one. If neither preset carries
    // the class, the caller gets an empty id.
    for (const AccountPreset& preset : {CharacterAbilitiesView::CarriedBy(own.heroId, account.ActivePreset()), own})
        for (const Data::WeaponId id : {preset.primaryWeaponId, preset.secondaryWeaponId})
            if (const WeaponData* weapon = WeaponIdExtensions::GetData(id); weapon && weapon->classType == weaponClass)
                return id;
    return {};
}

// Shards of a look that the player has were the last ones that it took.
KitReward Completed(KitReward thing) {
    using enum Meta::KitRewardType;
    const Account& account = Account::Instance();
    // With the type changed, the thing is handled like a whole look from here on. Shards of a look
    // that is still locked keep their type, and CanPutOn turns them down because WearerOf finds
    // nobody for them.
    if (thing.type == AvatarShards && account.IsAvatarUnlocked(thing.avatarId)) {
        thing.type = Avatar;
    } else if (thing.type == HeroSkinShards && account.IsHeroSkinUnlocked(thing.heroSkinId)) {
        thing.type = HeroSkin;
    } else if (thing.type == WeaponSkinShards && account.IsWeaponSkinUnlocked(thing.skinId, thing.weaponClass)) {
        thing.type = WeaponSkin;
        // A finish is unlocked for a weapon class, but CanPutOn and ChangeWeaponSkin need one
        // certain weapon.
        thing.weaponId = CarriedOf(thing.weaponClass);
    }
    return thing;
}

// Null for what no hero wears.
const HeroData* WearerOf(const KitReward& thing) {
    const Account& account = Account::Instance();
    return thing.type == Meta::KitRewardType::Weapon || thing.type == Meta::KitRewardType::WeaponSkin
               ? HeroIdExtensions::GetData(account.GetPresetHero(account.ActivePreset()))
           : thing.type == Meta::KitRewardType::Hat
               ? HeroIdExtensions::GetData(account.GetProperHeroForHat(thing.hatId))
           : thing.type == Meta::KitRewardType::HeroSkin ? HeroesDataCollection::Instance().GetItem(thing.heroSkinId)
                                                         : nullptr;
}

// Of things of a kind that can be put on, those with the same number would take each other's place.
int PlaceOf(const KitReward& thing) {
    // The weapon data exists, because ChooseToPutOn compares only things that passed CanPutOn. A
    // primary weapon gives 1 and any other 0, so one of each can be chosen together.
    if (thing.type == Meta::KitRewardType::Weapon)
        return WeaponIdExtensions::GetData(thing.weaponId)->IsPrimary();
    if (thing.type == Meta::KitRewardType::WeaponSkin)
        return thing.weaponId.Value();
    // Hats compete for each hero, and so do hero skins. Pictures have no wearer and share 0, so at
    // most one of them is chosen.
    const HeroData* wearer = WearerOf(thing);
    return wearer ? wearer->HeroId().Value() : 0;
}

// The order of the collection decides. The id is empty if nothing else in the slot is unlocked.
Data::WeaponId FirstUnlocked(WeaponSlot slot, Data::WeaponId except) {
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetItems(slot))
        if (weapon->WeaponId() != except && weapon->ActualAccountData().isUnlocked)
            return weapon->WeaponId();
    return {};
}

void AdaptWeapons(AccountPreset& preset, const HeroData& hero) {
    // The preset must still name the old hero here. If both heroes follow the same rule, the
    // weapons stay; if the old one is unknown, the secondary weapon is chosen anew.
    const HeroData* before = HeroIdExtensions::GetData(preset.heroId);
    if (before && before->CanEquipTwoPrimaryWeapons() == hero.CanEquipTwoPrimaryWeapons())
        return;
    // The primary weapon stays in either case. For a hero with two primary weapons it is passed
    // over in the search, or he would carry it twice: with A in the first place and A and B
    // unlocked in this order, he gets B.
    preset.secondaryWeaponId = hero.CanEquipTwoPrimaryWeapons()
                                   ? FirstUnlocked(WeaponSlot::Primary, preset.primaryWeaponId)
                                   : FirstUnlocked(WeaponSlot::Secondary, {});
}

} // namespace

void LoadoutEditing::Save(const std::vector<std::pair<int, AccountPreset>>& changes) {
    LoadoutActions& account = LoadoutActions::Instance();
    std::vector<AccountPreset> presets = account.Presets();
    // A place outside the list makes at() throw before anything is reported or sent, and a
    // negative one does too, as the cast turns it into a huge number. If a place comes twice, the
    // later preset wins.
    for (const auto& [index, preset] : changes)
        presets.at(static_cast<std::size_t>(index)) = preset;
    Report("UpdatePresets");
    // All presets go along, not just the changed ones. The callback holds its own copy of them,
    // since the local list ends with this function.
    Operation<Meta::UpdatePresetsRequest>{.waiting = "dialog_message_updating_preset", .otherwise = SayDisconnected()}
        .Run([&account, presets](auto done, auto refused) {
            account.UpdatePresets(account.ActivePreset(), presets, done, refused);
        });
}

// The ids are copied into the callback, and done is moved into the operation. The other Change
// functions work the same way.
void LoadoutEditing::ChangeHat(Data::HeroId hero, Data::HatId hat, Engine::Action<> done) {
    Operation<Meta::ChangeHatRequest>{.waiting = "dialog_message_changing_hat", .done = std::move(done)}.Run(
        [=](auto succeeded, auto refused) { LoadoutActions::Instance().ChangeHat(hero, hat, succeeded, refused); });
}

void LoadoutEditing::ChangeHeroSkin(Data::HeroId hero, Data::HeroSkinId skin, Engine::Action<> done) {
    Operation<Meta::ChangeHeroSkinRequest>{.waiting = "dialog_message_changing_skin", .done = std::move(done)}.Run(
        [=](auto succeeded, auto refused) {
            // The skin comes before the hero here, the other way round than in ChangeHat.
            LoadoutActions::Instance().ChangeHeroSkin(skin, hero, succeeded, refused);
        });
}

void LoadoutEditing::ChangeWeaponSkin(Data::WeaponId weapon, Data::WeaponSkinId skin, Engine::Action<> done) {
    Operation<Meta::ChangeWeaponSkinRequest>{.waiting = "dialog_message_changing_skin", .done = std::move(done)}.Run(
        [=](auto succeeded, auto refused) {
            LoadoutActions::Instance().ChangeWeaponSkin(weapon, skin, succeeded, refused);
        });
}

void LoadoutEditing::ChangeAvatar(Data::AvatarId avatar, Engine::Action<> done) {
    Operation<Meta::ChangeAvatarRequest>{.waiting = "dialog_message_changing_avatar", .done = std::move(done)}.Run(
        [=](auto succeeded, auto refused) { LoadoutActions::Instance().ChangeAvatar(avatar, succeeded, refused); });
}

bool LoadoutEditing::CanPutOn(const KitReward& thing) {
    const Account& account = Account::Instance();
    if (thing.type == Meta::KitRewardType::Weapon) {
        const AccountPreset& preset = account.GetPreset(account.ActivePreset());
        const WeaponData* weapon = WeaponIdExtensions::GetData(thing.weaponId);
        // A weapon in either place counts as in use, so this never offers to move it to the other
        // one.
        return weapon && weapon->ActualAccountData().isUnlocked && preset.primaryWeaponId != thing.weaponId &&
               preset.secondaryWeaponId != thing.weaponId;
    }
    if (thing.type == Meta::KitRewardType::WeaponSkin) {
        const WeaponData* weapon = WeaponIdExtensions::GetData(thing.weaponId);
        // Unlocking goes by class but selection by weapon, so a finish in use on one weapon can
        // still be put on another of the same class.
        return weapon && weapon->ActualAccountData().isUnlocked &&
               account.IsWeaponSkinUnlocked(thing.skinId, weapon->classType) &&
               account.GetSelectedWeaponSkin(thing.weaponId) != thing.skinId;
    }
    if (thing.type == Meta::KitRewardType::Avatar)
        return account.IsAvatarUnlocked(thing.avatarId) && account.AvatarCurrent() != thing.avatarId;
    // Only hats and hero skins find a wearer at this point. Anything else, such as shards of a
    // locked look, gets null and is refused.
    const HeroData* wearer = WearerOf(thing);
    if (!wearer || !wearer->ActualAccountData().isUnlocked)
        return false;
    return thing.type == Meta::KitRewardType::Hat
               ? account.IsHatUnlocked(thing.hatId) && account.GetSelectedHeroHat(wearer->HeroId()) != thing.hatId
               : account.IsHeroSkinUnlocked(thing.heroSkinId) &&
                     account.GetSelectedHeroSkin(wearer->HeroId()) != thing.heroSkinId;
}

std::vector<KitReward> LoadoutEditing::ChooseToPutOn(std::vector<KitReward> things) {
    std::vector<KitReward> chosen;
    // This has to come before the filter, which would drop finished shards as long as they have
    // the type of shards.
    std::ranges::transform(things, things.begin(), Completed);
    for (const KitReward& thing : things) {
        if (!CanPutOn(thing))
            continue;
        const auto rival = std::ranges::find_if(chosen, [&thing](const KitReward& other) {
            return other.type == thing.type && PlaceOf(other) == PlaceOf(thing);
        });
        // Only a higher rarity replaces the rival, so of two equal ones the first stays. The
        // winner takes over the rival's position in the list.
        if (rival == chosen.end())
            chosen.push_back(thing);
        else if (RewardLook::Of(thing).rarity > RewardLook::Of(*rival).rarity)
            *rival = thing;
    }
    const auto isPicture = [](const KitReward& thing) {
        return thing.type == Meta::KitRewardType::Avatar;
    };
    // A list of nothing but a picture is left alone; a picture next to a hat, say, is dropped.
    if (!std::ranges::all_of(chosen, isPicture))
        std::erase_if(chosen, isPicture);
    return chosen;
}

const HeroData* LoadoutEditing::WhoGets(const std::vector<KitReward>& things) {
    const HeroData* hero = nullptr;
    for (const KitReward& thing : things) {
        const HeroData* wearer = WearerOf(thing);
        // Things without a wearer don't count. A weapon belongs to the hero of the active preset,
        // so together with a hat for another hero the answer is null.
        if (wearer && hero && wearer != hero)
            return nullptr;
        hero = wearer ? wearer : hero;
    }
    return hero;
}

void LoadoutEditing::PutOn(std::vector<KitReward> things) {
    // The list is chosen anew on each round, so what has come into use meanwhile drops out. The
    // empty list ends the chain.
    things = ChooseToPutOn(std::move(things));
    if (things.empty())
        return;
    LoadoutActions& account = LoadoutActions::Instance();
    // This must be a copy, since pop_back destroys the element.
    const KitReward thing = things.back();
    things.pop_back();
    const auto goOn = [things] {
        PutOn(things);
    };
    if (thing.type == Meta::KitRewardType::Weapon) {
        const int preset = account.ActivePreset();
        const bool isSecondary = !WeaponIdExtensions::GetData(thing.weaponId)->IsPrimary();
        account.SetWeaponIsNotNew(thing.weaponId, false);
        Save(preset, WithWeapon(account.GetPreset(preset), thing.weaponId, isSecondary));
        // Save takes no callback, so the next thing follows at once. The other kinds go on through
        // their done callback.
        return goOn();
    }
    if (thing.type == Meta::KitRewardType::WeaponSkin) {
        account.SetWeaponSkinNotNew(thing.skinId);
        return ChangeWeaponSkin(thing.weaponId, thing.skinId, goOn);
    }
    if (thing.type == Meta::KitRewardType::Avatar)
        return ChangeAvatar(thing.avatarId, goOn);
    // CanPutOn has refused everything without a wearer, so this isn't null. Only hero skins and
    // hats are left here.
    const Data::HeroId wearer = WearerOf(thing)->HeroId();
    if (thing.type == Meta::KitRewardType::HeroSkin)
        return ChangeHeroSkin(wearer, thing.heroSkinId, goOn);
    account.SetHatNotNew(thing.hatId);
    ChangeHat(wearer, thing.hatId, goOn);
}

bool LoadoutEditing::AreLooksSold() {
    // Test mode counts as sold even without a server. Otherwise asking also shows the message, so
    // call this when the player tries something, not just to look.
    const bool areSold = !LaunchParams::WithoutMeta() || LocalSettings::Instance().TestMode();
    if (!areSold)
        Popups().ShowConnectToChangeAccountMessage();
    return areSold;
}

AccountPreset LoadoutEditing::WithHero(AccountPreset preset, const HeroData& hero) {
    // This comes before the new hero is entered, because AdaptWeapons compares him with the one in
    // the preset. Afterwards it would compare him with himself and change nothing.
    AdaptWeapons(preset, hero);
    preset.heroId = hero.HeroId();
    hero.AdaptAbilities(preset.firstAbilityId, preset.secondAbilityId, StoredPresets::OwnedAbilities());
    return preset;
}

AccountPreset LoadoutEditing::WithAbility(AccountPreset preset, const AbilityData& ability, bool isSecond) {
    Data::AbilityId& place = isSecond ? preset.secondAbilityId : preset.firstAbilityId;
    Data::AbilityId& other = isSecond ? preset.firstAbilityId : preset.secondAbilityId;
    // With A first and B second, putting B first moves A to the second place. An ability of the
    // same family in the other place gives way likewise. If the place was empty, there is nothing
    // to move, and the hero is asked for an ability that goes beside the new one.
    if (other == ability.AbilityId() || ability.BelongsToSameFamily(other)) {
        if (!place.IsValidValue()) {
            const HeroData* hero = HeroIdExtensions::GetData(preset.heroId);
            place = hero ? hero->LastAbilityBeside(ability.AbilityId(), StoredPresets::OwnedAbilities())
                         : Data::AbilityId();
        }
        other = place;
    }
    place = ability.AbilityId();
    return preset;
}

AccountPreset LoadoutEditing::WithWeapon(AccountPreset preset, Data::WeaponId weapon, bool isSecondary) {
    Data::WeaponId& place = isSecondary ? preset.secondaryWeaponId : preset.primaryWeaponId;
    Data::WeaponId& other = isSecondary ? preset.primaryWeaponId : preset.secondaryWeaponId;
    // The old weapon has to move before its place is overwritten. A weapon that wasn't carried
    // just replaces the one in its place.
    if (other == weapon)
        other = place;
    place = weapon;
    return preset;
}

} // namespace Game::UI
