/*
 * Fills the cards that show what a leader had in a match: hero, two weapons and two abilities. The
 * tab keeps a copy of the preset and hands each part to its card along with the hero, whose level
 * and talents enter the described values. A card looks up the content by id, hides itself if there
 * is none, and otherwise writes its texts before it sets modules, sign or picture. Pictures are
 * prepared when the page is enabled and released when it is disabled, so each Enable draws the
 * cards again.
 */
#include "ui/battle/results/GameResultEquipment.h"

#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/loot/LootVisualsConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/results/GameResultLeaders.h"
#include "ui/loadout/HeroLook.h"
#include "ui/loadout/WeaponModuleViews.h"
#include "ui/loadout/WeaponPropertiesView.h"
#include "ui/preview/RenderViews.h"

namespace Game::UI {

REFLECT(LeaderEquipmentView, Engine::Component, FIELD(_picture), FIELD(_sign), FIELD(_nameLabel), FIELD(_levelLabel),
        FIELD(_detailsLabel), FIELD(_modulesSetView))
REFLECT(GameResultEquipmentTab, AbstractScreenTab, FIELD(_nameLabel), FIELD(_hero), FIELD(_primaryWeapon),
        FIELD(_secondaryWeapon), FIELD(_firstAbility), FIELD(_secondAbility), FIELD(_backButton))

namespace {

// Puts the comma before each name but the first, so "A" and then "B" give "A, B" with nothing to
// trim at the end.
void Append(std::string& names, const std::string& name) {
    names += (names.empty() ? "" : ", ") + name;
}

// The position in the list is the node of the tree and the value there is the talent picked at
// that node, so chosen[2] = 1 asks node 2 for its talent 1. A node or talent that isn't found is
// left out of the text, and a hero without a tree gives an empty one.
std::string NamesOfTalents(const HeroData& hero, const std::vector<std::uint8_t>& chosen) {
    const TalentTreeData* tree = TalentTreeIdExtensions::GetData(hero.TalentTree());
    std::string names;
    for (std::size_t i = 0; tree && i < chosen.size(); ++i) {
        const TalentNode* node = tree->GetNode(static_cast<int>(i));
        if (const TalentData* talent = node ? node->GetTalent(chosen[i]) : nullptr)
            Append(names, TextsManager::GetText(talent->Name()));
    }
    return names;
}

// Packs the hero's data, level and talents into the form the property texts take. The hero pointer
// is passed on as the lookup gives it, without a check here.
WeaponPropertiesView::Owner OwnerOf(const Meta::PresetHero& hero) {
    return {.hero = HeroIdExtensions::GetData(Data::HeroId(hero.id)),
            .level = hero.level,
            .talents = {hero.talents.begin(), hero.talents.end()}};
}

} // namespace

void LeaderEquipmentView::Show(const std::string& name, const std::string& level, std::string details) {
    SetObjectActive(true);
    // Clears what an earlier preset may have left on the card, as the same cards serve one leader
    // after another. SetWeapon and SetAbility therefore set modules and sign only after this call;
    // set before it, they would be lost.
    _sign->SetEnabled(false);
    _nameLabel->SetText(name);
    _levelLabel->SetText(level);
    _detailsLabel->SetText(std::move(details));
    _modulesSetView->SetModules({});
}

// Lets go of picture and modules but leaves the texts, which the next Show overwrites.
void LeaderEquipmentView::Release() {
    _picture->Release();
    _modulesSetView->Disable();
}

void LeaderEquipmentView::SetHero(const Meta::PresetHero& preset) {
    const HeroData* hero = HeroIdExtensions::GetData(Data::HeroId(preset.id));
    if (!hero)
        return SetObjectActive(false);
    const TalentTreeData* talents = TalentTreeIdExtensions::GetData(hero->TalentTree());
    const int total = talents ? talents->NodesCount() : 0;
    // The skin is optional: without data for it the details simply begin with the health line.
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(preset.skinId);
    std::string details = skin ? skin->GetFormatedName() + "\n" : std::string();
    details += HealthText(*hero, preset.level, OwnerOf(preset).talents);
    // Compares the talents in the preset with the nodes of the tree, for instance 3 of 5. Left out
    // for a hero without nodes.
    if (total > 0)
        details += "\n" + TextsManager::GetTextFormat("operator_talents_count_label", preset.talents.size(), total);
    if (const std::string names = NamesOfTalents(*hero, preset.talents); !names.empty())
        details += "\n" + names;
    details += "\n" + hero->GetFormattedDescription(preset.level, true);
    Show(TextsManager::GetText(hero->name),
         TextsManager::GetTextFormat("loadout_level", preset.level, hero->upgrades.size()), std::move(details));
    // The portrait needs only skin and hat; the weapon has a card of its own.
    RenderCharacterDisplayData display;
    display.character.heroSkinId = preset.skinId;
    display.character.hatId = preset.hatId;
    _picture->Prepare(ERenderSceneType::Static_SingleCharacterDefaultPortrait, display);
}

void LeaderEquipmentView::SetWeapon(const Meta::PresetWeapon& preset, bool isPrimary, const Meta::PresetHero& owner) {
    const WeaponData* weapon = WeaponIdExtensions::GetData(Data::WeaponId(preset.id));
    if (!weapon)
        return SetObjectActive(false);
    // May be null, which is the ordinary weapon. If it is there, it gives the card its name and
    // the picture its geometry, while the level still counts against the upgrades of the weapon
    // itself.
    const auto* collectible = CollectibleWeaponIdExtensions::GetData(preset.collectibleId);
    // Only primary weapons take modules.
    const std::vector<Data::ModuleId> modules = isPrimary ? preset.moduleIds : std::vector<Data::ModuleId>();
    const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(preset.skinId);
    Show(collectible ? collectible->GetFormattedName() : weapon->GetFormattedFirstName(false),
         TextsManager::GetTextFormat("loadout_level", preset.level, weapon->upgrades.size()),
         (skin ? skin->GetFormatedName() + "\n" : std::string()) +
             WeaponPropertiesView::Describe(*weapon, preset.level, modules, collectible, OwnerOf(owner)));
    // The filtered list is used for the description, the module icons and the picture alike, so a
    // secondary weapon shows no modules in any of them.
    _modulesSetView->SetModules(modules);
    _picture->Prepare(
        ERenderSceneType::Static_SingleWeaponDefault,
        RenderWeaponDisplayData{.id = preset.id,
                                .geometryId = collectible ? collectible->geometryId : Data::WeaponGeometryId(),
                                .skinId = preset.skinId,
                                .modules = modules});
}

void LeaderEquipmentView::SetAbility(const Meta::PresetAbility& preset, const Meta::PresetHero& owner) {
    const AbilityData* ability = AbilityIdExtensions::GetData(Data::AbilityId(preset.id));
    if (!ability)
        return SetObjectActive(false);
    // An ability has no level of its own in the preset. It is the sum over its upgrades, so levels
    // 2 and 3 make 5, and no upgrades make 0. The map keeps the single levels, which the
    // description needs.
    int level = 0;
    std::map<int, int> upgrades;
    for (const Meta::PresetAbility::Upgrade& upgrade : preset.upgrades) {
        level += upgrade.level;
        upgrades[upgrade.id] = upgrade.level;
    }
    Show(ability->GetFormatedName(), WeaponPropertiesView::LevelText(*ability, level),
         WeaponPropertiesView::Describe(*ability, upgrades, OwnerOf(owner)));
    // Exactly one of the two is shown: the rendered picture for an ability with a model, the flat
    // sign for one without.
    _sign->SetEnabled(!ability->geometryId.IsValidValue());
    if (ability->geometryId.IsValidValue())
        return _picture->Prepare(ERenderSceneType::Static_SingleWeaponDefault,
                                 RenderWeaponDisplayData{.id = preset.id, .isAbility = true});
    const LootVisualsConfig::AbilityVisuals look =
        LootVisualsConfig::Instance().GetAbilityVisuals(ability->AbilityId());
    // The card may still hold the render of an ability shown before, which would otherwise stay
    // beside the sign.
    _picture->Release();
    _sign->SetSprite(look.icon);
    _sign->SetColor(look.backColor);
}

void GameResultEquipmentTab::SetData(const Meta::PlayerPreset& preset, const std::string& playerName) {
    // Copied, because the page draws from it again on each Enable, long after the caller's call
    // has ended.
    _preset = preset;
    _nameLabel->SetText(playerName);
    // On a hidden page only the data is stored, and Enable draws it. A page already open gets no
    // new Enable, so it has to be redrawn here.
    if (Enabled())
        ShowEquipment();
}

void GameResultEquipmentTab::ShowEquipment() {
    // All five cards are set each time, so a part that this leader lacks hides its card instead of
    // keeping that of the leader before.
    _hero->SetHero(_preset.hero);
    _primaryWeapon->SetWeapon(_preset.primaryWeapon, true, _preset.hero);
    _secondaryWeapon->SetWeapon(_preset.secondaryWeapon, false, _preset.hero);
    _firstAbility->SetAbility(_preset.firstAbility, _preset.hero);
    _secondAbility->SetAbility(_preset.secondAbility, _preset.hero);
}

void GameResultEquipmentTab::Init(AbstractScreen& parentScreen) {
    _backButton->onClick.Add(this, &GameResultEquipmentTab::OnBackButtonClicked);
}

void GameResultEquipmentTab::Enable(const EnableSate& state) {
    // Needed even with an unchanged preset, since Disable has released the pictures.
    ShowEquipment();
}

void GameResultEquipmentTab::OnBackButtonClicked() {
    ParentScreen().ToggleTab(0);
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->BeginAnew(); // with the way on, though quests lie below both pages
}

void GameResultEquipmentTab::Disable() {
    // The counterpart of ShowEquipment: a card added there has to be listed here too, or its
    // picture would outlive the page.
    for (LeaderEquipmentView* view : {_hero, _primaryWeapon, _secondaryWeapon, _firstAbility, _secondAbility})
        view->Release();
}

} // namespace Game::UI
