/*
 * Answers what a hero can wear, carry and show, joining his static configuration with the player's
 * account. AdaptAbilities turns a loadout's two abilities into ones this hero can use, with
 * CanCarry as the filter and LastAbilityBeside as the source of replacements. Account values are
 * gathered by BuildAccountData and reach callers through ActualAccountData, while the level for an
 * upgrade is asked of Account directly. Content checks at the end test his own abilities, his
 * talents' levels and, for playable heroes, completeness.
 */
#include "content/heroes/HeroData.h"

#include "abilities/modificators/AbstractAbilityModificator.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/audio/AudioSource.h"
#include "engine/reflect/Needed.h"
#include "guide/Alerts.h"
#include "progression/ProgressionConfigs.h"

#include <algorithm>

DATA_ID_SOURCE(HeroId, HeroesDataCollection)

namespace Game {

REFLECT(HeroData::UpgradeData, Engine::NoBase, FIELD(healthModifier), FIELD(healthUiValue), FIELD(gearScore),
        FIELD(requiredShards))
REFLECT(HeroData::DescriptionFormatData, Engine::NoBase, FIELD(data))
REFLECT(HeroData, Data::AbstractData, FIELD(_talentTree), FIELD(rarity), FIELD(excludeFromRandomItemListItems),
        FIELD(_canEquipTwoPrimaryWeapons), FIELD(abilityType), FIELD(uniqueAbilityIds), FIELD(_unequippableAbilities),
        FIELD(skins), FIELD(upgrades, Engine::Needed), FIELD(_baseHealth), FIELD(killCharacterAudioPlayer),
        FIELD(playableType), FIELD(_battleLogDisplayFlags), FIELD(name), FIELD(description),
        FIELD(_heroLevelFormatValues), FIELD(recommendationDescription), FIELD(squadSprite), FIELD(popupDescription),
        FIELD(viewDiplayType), FIELD(customAnimationName), FIELD(voicePitch, Engine::NoPatch),
        FIELD(perk, Engine::NoPatch), FIELD(ratingThreshold, Engine::NoPatch), FIELD(spawnVoiceLines, Engine::NoPatch),
        FIELD(enemyUltimateLines, Engine::NoPatch), FIELD(teamUltimateLines, Engine::NoPatch),
        FIELD(backSprite, Engine::NoPatch), FIELD(portraitSprite, Engine::NoPatch),
        FIELD(imageSpriteReference, Engine::NoPatch))
REFLECT(HeroesDataCollection, Data::AbstractDataCollection)

bool HeroData::CanUseSkin(Data::HeroSkinId skinId) const {
    return std::find(skins.begin(), skins.end(), skinId) != skins.end();
}

// A unique ability passes only when this hero lists it; another one must be equippable and absent
// from _unequippableAbilities.
bool HeroData::CanCarry(const AbilityData& ability) const {
    return ability.IsUniqueHeroAbility() ? std::ranges::count(uniqueAbilityIds, ability.AbilityId()) > 0
                                         : ability.equipmentType == AbilityData::EquipmentType::IsEquippable &&
                                               std::ranges::count(_unequippableAbilities, ability.AbilityId()) == 0;
}

void HeroData::AdaptAbilities(Data::AbilityId& first, Data::AbilityId& second,
                              const std::vector<const AbilityData*>& owned) const {
    // Clears ids without data and ones the hero can't carry. Unique abilities go too, even his
    // own: for a UniqueAbility hero the next step puts those back from uniqueAbilityIds, each in
    // its proper slot.
    for (Data::AbilityId* id : {&first, &second}) {
        const AbilityData* ability = AbilityIdExtensions::GetData(*id);
        if (!ability || ability->IsUniqueHeroAbility() || !CanCarry(*ability))
            *id = {};
    }
    if (abilityType == AbilityType::UniqueAbility && !uniqueAbilityIds.empty()) {
        first = uniqueAbilityIds[0];
        // With a single unique ability the second slot stays the player's choice, unless it is
        // empty or of the first one's family. Its data is read without a null test because the
        // loop above has cleared ids that have none.
        if (uniqueAbilityIds.size() > 1)
            second = uniqueAbilityIds[1];
        else if (!second.IsValidValue() || AbilityIdExtensions::GetData(second)->BelongsToSameFamily(first))
            second = LastAbilityBeside(first, owned);
        return;
    }
    // Has to come before first is filled: what stood in second must not limit that search.
    if (abilityType == AbilityType::SingleAbility)
        second = {};
    if (!first.IsValidValue())
        first = LastAbilityBeside(second, owned);
    // Say the player owns only A and the loadout has it second: nothing goes beside A, so A moves
    // to first, and the search below finds nothing and leaves second empty.
    if (!first.IsValidValue()) // the player has no other one
        std::swap(first, second);
    if (abilityType != AbilityType::SingleAbility && !second.IsValidValue())
        second = LastAbilityBeside(first, owned);
}

Data::AbilityId HeroData::LastAbilityBeside(Data::AbilityId other, const std::vector<const AbilityData*>& owned) const {
    // Goes from the end and skips the other ability and its family: owned A, B, C beside C, with B
    // of C's family, gives A if he can carry it. Entries of owned must not be null.
    for (auto ability = owned.rbegin(); ability != owned.rend(); ++ability)
        if (CanCarry(**ability) && (*ability)->AbilityId() != other && !(*ability)->BelongsToSameFamily(other))
            return (*ability)->AbilityId();
    return {};
}

std::string HeroData::GetFormatedName(bool invertColor) const {
    const UIConfig::RarityColorSet& colors = UIConfig::Instance().GetRarityColorSet(rarity);
    return UIConfig::GetColorizedString(TextsManager::GetText(name), invertColor ? colors.textColor : colors.color);
}

std::string HeroData::GetFullFormatedName() const {
    return Utils::StringUtils::ToUpper(TextsManager::GetText("equipment_screen_operator_slot")) + " " +
           GetFormatedName(false);
}

std::string HeroData::GetFormattedDescription(int heroLevel, bool hideAvailableAbilitySlots) const {
    std::string text = TextsManager::GetText(description);
    if (!_heroLevelFormatValues.empty()) {
        // Level 1 reads entry 0. With 5 entries, level 0 also reads entry 0 and level 7 reads
        // entry 4. The test for empty must come first, as last would be -1 and std::clamp needs
        // its low bound not above the high one.
        const int last = static_cast<int>(_heroLevelFormatValues.size()) - 1;
        text = Engine::FormatTexts(text, _heroLevelFormatValues[std::clamp(heroLevel - 1, 0, last)].data);
    }
    if (hideAvailableAbilitySlots)
        return text;
    const int slots = abilityType == AbilityType::SingleAbility ? 1 : 2;
    return text + "\n" + TextsManager::GetTextFormat("str_special_slots_count", slots);
}

int HeroData::DisplayedHealth(int level) const {
    int health = 0;
    // With values 100, 20 and 30, levels 0 and 1 show 100, level 2 shows 120 and level 3 shows
    // 150. A level beyond the list adds nothing more.
    for (std::size_t i = 0; i < upgrades.size(); ++i)
        if (i == 0 || static_cast<int>(i) < level)
            health += upgrades[i].healthUiValue;
    return health;
}

const HeroData::AccountData& HeroData::ActualAccountData() const {
    return _accountData.Get([this](AccountData& view) { BuildAccountData(view); });
}

void HeroData::BuildAccountData(AccountData& view) const {
    Account& account = Account::Instance();
    view.skinId = account.GetSelectedHeroSkin(HeroId());
    view.hatId = account.GetSelectedHeroHat(HeroId());
    view.isUnlocked = account.IsHeroUnlocked(HeroId());
    view.wasSkinJustChanged = account.WasHeroSkinJustChanged(HeroId());
    view.level = account.GetHeroLevel(HeroId());
    view.shards = account.GetHeroShards(HeroId());
    view.talents = account.GetHeroTalents(HeroId());
    view.missionState = account.GetHeroMissionState(HeroId());
    view.missionId = account.GetHeroCurrentMission(HeroId());
    // Both counts are added to, so view has to come in with them at zero. One ready skin, one with
    // 4 shards and one with none give 1 and 2.
    for (const Data::HeroSkinId skin : skins) {
        const bool isReady = account.IsHeroSkinUseless(skin);
        view.readyToUseSkinsCount += isReady;
        view.suitableForDisplaySkinsCount += isReady || account.GetHeroSkinShards(skin) > 0;
    }
}

bool HeroData::CanUpgradeOrUnlockHero() const {
    // The current level is also the index of the next step: level 0 needs
    // upgrades[0].requiredShards, and with 5 upgrades level 5 is the top and gives false.
    const auto level = static_cast<std::size_t>(Account::Instance().GetHeroLevel(HeroId()));
    return level < upgrades.size() && ActualAccountData().shards >= upgrades[level].requiredShards;
}

bool HeroData::HasAlert() const {
    return CanUpgradeOrUnlockHero() || UI::AlertManager::HasAlert<UI::HeroSkinAlert>(HeroId());
}

AbilityData::UpgradeModifier
HeroData::GetAbilityUpgradeModifier(Data::AbilityId abilityId, int heroLevel, AbilityData::UpgradeModifier::Type type,
                                    const std::vector<AbstractModificator*>& heroModificators) const {
    AbilityData::UpgradeModifier modifier(type);
    const auto addAll = [&](const std::vector<AbstractModificator*>& modificators) {
        // The cast skips modificators that aren't for abilities, and null entries with them. The
        // rest are handed the same modifier in turn, the perk's before heroModificators.
        for (const AbstractModificator* modificator : modificators) {
            const auto* forAbility = dynamic_cast<const AbstractAbilityModificator*>(modificator);
            if (forAbility && forAbility->Concerns(abilityId))
                forAbility->GetAbilityUpgradeModifier(heroLevel, modifier);
        }
    };
    if (perk)
        addAll(perk->Modificators());
    addAll(heroModificators);
    return modifier;
}

Data::AbstractData* HeroesDataCollection::DefaultItem() const {
    return GetItem(EmptyAccountConfig::Instance().defaultOperatorId);
}

namespace {

const Data::ContentCheck ownAbilitiesCheck(+[](const HeroData& hero, std::string& message) {
    message = "what only this hero can do needs the equipmentType IsUniqueHeroAbility";
    return std::ranges::all_of(hero.uniqueAbilityIds, [](Data::AbilityId id) {
        const AbilityData* ability = AbilityIdExtensions::GetData(id);
        return !ability || ability->IsUniqueHeroAbility();
    });
});

const Data::ContentCheck talentsCheck(+[](const HeroData& hero, std::string& message) {
    const TalentTreeData* tree = TalentTreeIdExtensions::GetData(hero.TalentTree());
    // Without a tree the loop ends at once and the check passes. A node for level 6 fails a hero
    // with 5 upgrades, one for level 5 doesn't.
    for (int i = 0; tree && i < tree->NodesCount(); ++i)
        if (const TalentNode* node = tree->GetNode(i);
            node && node->OperatorLevelMinimum() > std::ssize(hero.upgrades)) {
            message = Engine::Format("his talents need level {0}, but he has {1} upgrades",
                                     node->OperatorLevelMinimum(), hero.upgrades.size());
            return false;
        }
    return true;
});

const Data::ContentCheck completeCheck(+[](const HeroData& hero, std::string& message) {
    // Playable_EventZombie is let through here as well as NonPlayable.
    if (hero.playableType != HeroData::OperatorPlayableType::Playable)
        return true;
    if (hero.skins.empty())
        message = "he has no outfit in skins";
    else if (!hero.TalentTree().IsValidValue())
        message = "he has no _talentTree";
    else if (!hero.portraitSprite || !hero.squadSprite || !hero.imageSpriteReference.RuntimeKeyIsValid())
        message = "he needs his pictures: portraitSprite, imageSpriteReference and squadSprite";
    // No branch clears message, so a pass depends on its having come in empty.
    return message.empty();
});

} // namespace

} // namespace Game
