/*
 * Turns levels, sides, heroes, abilities and weapon filters into one common item, which holds the
 * choice to send together with the name, colour and picture to show. The cards and ban places
 * below draw such items without knowing what kind they are. IsMade is the shared test of whether a
 * choice has been settled, and OfBan builds on it to turn a settled ban back into an item.
 */
#include "ui/progress/TournamentItem.h"

#include "abilities/AbstractAbility.h"
#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/LevelData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/look/UIConfigSets.h"
#include "content/weapons/WeaponData.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace Game::UI {

using Meta::TournamentMatchChoice;
using Meta::TournamentMatchChoiceSide;
using Meta::TournamentMatchChoiceType;

REFLECT(TournamentScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel), FIELD(_image),
        FIELD(_border), FIELD(_picked))
REFLECT(TournamentBanView, Engine::Component, FIELD(_view), FIELD(_activeBorder), FIELD(_bannedLine))

namespace {

// Nobody can be kept from striking by hand.
bool IsCarried(Data::WeaponClass weaponClass) {
    // One equippable weapon of the class is enough for its name to appear in a filter's item.
    const std::vector<WeaponData*>& weapons = WeaponsDataCollection::Instance().GetEquippableWeapons();
    return std::ranges::find(weapons, weaponClass, &WeaponData::classType) != weapons.end();
}

} // namespace

// Each type of choice keeps its answer in a field of its own, so only that field is examined. A
// type that the switch does not name counts as made, and so OpenChoice passes over it instead of
// stopping there.
bool TournamentItem::IsMade(const TournamentMatchChoice& choice) {
    switch (choice.type) {
    case TournamentMatchChoiceType::Level:
        return choice.levelId.IsValidValue();
    case TournamentMatchChoiceType::Side:
        return choice.side != TournamentMatchChoiceSide::None;
    case TournamentMatchChoiceType::HeroBan:
        return choice.heroId.IsValidValue();
    case TournamentMatchChoiceType::AbilityBan:
        return choice.abilityId.IsValidValue();
    case TournamentMatchChoiceType::WeaponClassFilterBan:
        return choice.weaponClassFilter.IsValidValue();
    }
    return true;
}

TournamentItem TournamentItem::Of(const LevelData& level) {
    TournamentItem item;
    item.choice = Tournament::LevelChoice{level.LevelId()};
    item.name = TextsManager::GetText(level.name);
    // Only one of picture and sprite is filled. OnDataSet looks at the picture first and takes the
    // sprite when there is none.
    if (level.mapBackground.RuntimeKeyIsValid())
        item.picture = level.mapBackground;
    else
        item.sprite = level.map;
    return item;
}

std::string TournamentItem::NameOfSide(TournamentMatchChoiceSide side, const LevelData* level) {
    // Whatever is not Swat is named as the gang, None included, so callers have to sort out None
    // beforehand.
    const bool isSwat = side == TournamentMatchChoiceSide::Swat;
    const MissionType mode = level ? level->missionType : MissionType::Undefined;
    // The role stays empty for a mode without tasks per side, and the name is then the team alone.
    std::string_view role;
    if (mode == MissionType::Control)
        role = isSwat ? "gameinfoscreen_team_role_defense" : "gameinfoscreen_team_role_attack";
    else if (HasSides(mode))
        role = isSwat ? "intel_side_b" : "intel_side_a";
    const std::string team = TextsManager::GetText(isSwat ? "tournament_side_swat" : "tournament_side_gang");
    return role.empty() ? team : Named(team, TextsManager::GetText(role));
}

TournamentItem TournamentItem::Of(TournamentMatchChoiceSide side, const LevelData* level) {
    TournamentItem item;
    item.choice = Tournament::SideChoice{side};
    item.name = NameOfSide(side, level);
    item.picture = Engine::AssetReference("ui/Signs", side == TournamentMatchChoiceSide::Swat ? "Shield" : "Hook");
    return item;
}

TournamentItem TournamentItem::Of(const HeroData& hero) {
    TournamentItem item;
    item.choice = Tournament::OperatorBanChoice{hero.HeroId()};
    item.name = hero.GetFormatedName(false);
    item.color = UIConfig::Instance().GetRarityColorSet(hero.rarity).color;
    item.sprite = hero.portraitSprite;
    return item;
}

TournamentItem TournamentItem::Of(const AbilityData& ability) {
    TournamentItem item;
    item.choice = Tournament::AbilityBanChoice{ability.AbilityId()};
    item.name = TextsManager::GetText(ability.name);
    item.color = UIConfig::Instance().GetRarityColorSet(ability.rarity).color;
    // An ability without an asset still gets an item, only with no sprite.
    item.sprite = ability.asset ? ability.asset->GetActionButtonIcon() : nullptr;
    return item;
}

TournamentItem TournamentItem::Of(Data::WeaponClassFilter weapons) {
    TournamentItem item;
    item.choice = Tournament::WeaponClassFilterBanChoice{weapons};
    // Names are joined only for classes that somebody can equip. The comma depends on the name so
    // far and not on the position: of A, B and C with B not carried comes "A, C", and with A not
    // carried "B, C".
    const std::vector<Data::WeaponClass>& classes = Data::WeaponClassFilterExtensions::GetWeaponClasses(weapons);
    for (const Data::WeaponClass weaponClass : classes)
        if (IsCarried(weaponClass))
            item.name += (item.name.empty() ? "" : ", ") +
                         TextsManager::GetText(UIConfig::Instance().GetWeaponHUDWeaponClassName(weaponClass, false));
    // The picture comes from the first class of the filter, even if that class was left out of the
    // name. A filter without classes gets none, as front() needs an element.
    const auto* images = classes.empty() ? nullptr : UIConfig::Instance().GetWeaponHUDImages(classes.front());
    item.sprite = images ? images->weaponSprite : nullptr;
    return item;
}

// The weapon filter is told by the type, hero and ability by which id leads to data. A ban that is
// still open, or whose id has no data, gives no item.
std::optional<TournamentItem> TournamentItem::OfBan(const TournamentMatchChoice& choice) {
    if (!IsMade(choice))
        return {};
    if (choice.type == TournamentMatchChoiceType::WeaponClassFilterBan)
        return Of(choice.weaponClassFilter);
    if (const HeroData* hero = HeroIdExtensions::GetData(choice.heroId))
        return Of(*hero);
    if (const AbilityData* ability = AbilityIdExtensions::GetData(choice.abilityId))
        return Of(*ability);
    return {};
}

void TournamentScrollItemView::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void TournamentScrollItemView::OnDataSet(const TournamentItem* item) {
    // Without an item the card keeps what it showed before.
    if (!item)
        return;
    _nameLabel->SetText(item->name);
    _border->SetColor(item->color);
    if (item->picture.RuntimeKeyIsValid())
        _image->Load(item->picture);
    else
        _image->Show(item->sprite);
}

void TournamentScrollItemView::OnCanvasDisabled() {
    _image->Unload();
}

void TournamentBanView::SetData(const std::optional<TournamentItem>& item, bool isActive, bool isBanned) {
    _activeBorder->SetActive(isActive);
    // A considered item arrives with isBanned false, so its card is shown without the line. An
    // empty place never has the line either.
    _bannedLine->SetActive(item && isBanned);
    _view->SetShown(item.has_value());
    // The card gets a copy of its own, so the caller's item may be a temporary one.
    if (item)
        _view->SetData(std::make_shared<const TournamentItem>(*item));
}

} // namespace Game::UI
