#include "ui/loadout/LoadoutCard.h"

#include "abilities/AbstractAbility.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"

namespace Game::UI {

REFLECT(LoadoutCard, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_border), FIELD(_picture), FIELD(_nameLabel),
        FIELD(_lockedGroup), FIELD(_alert))

LoadoutLook LoadoutLook::Of(const WeaponData& weapon) {
    return {.name = TextsManager::GetText(weapon.firstName),
            .picture = weapon.iconSprite,
            .color = weapon.isPremium ? UIConfig::Instance()->goldColor : UIConfig::Instance()->whiteColor,
            .isOwned = weapon.ActualAccountData().isUnlocked,
            .isNew = weapon.HasAlert()};
}

LoadoutLook LoadoutLook::Of(const AbilityData& ability) {
    return {.name = TextsManager::GetText(ability.name),
            .picture = ability.asset ? ability.asset->GetActionButtonIcon() : nullptr,
            .color = UIConfig::Instance()->GetRarityColorSet(ability.rarity).color,
            .isOwned = ability.ActualAccountData().isUnlocked,
            .isNew = ability.HasAlert()};
}

LoadoutLook LoadoutLook::Of(const HeroData& hero) {
    return {.name = TextsManager::GetText(hero.name),
            .picture = hero.portraitSprite,
            .color = UIConfig::Instance()->GetRarityColorSet(hero.rarity).color,
            .isOwned = hero.ActualAccountData().isUnlocked,
            .isNew = hero.HasAlert()};
}

void LoadoutCard::Awake() {
    AbstractInfiniteScrollItemView::Awake();
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void LoadoutCard::OnCanvasEnabled() {
    AbstractInfiniteScrollItemView::OnCanvasEnabled();
    if (Data())
        OnDataSetWrapper(Data());
}

void LoadoutCard::OnDataSetWrapper(const ScrollRecord& record) {
    const auto* weapon = record.TryAs<const WeaponData>();
    const auto* ability = record.TryAs<const AbilityData>();
    const LoadoutLook look = weapon    ? LoadoutLook::Of(*weapon)
                             : ability ? LoadoutLook::Of(*ability)
                                       : LoadoutLook::Of(*record.As<const HeroData>());
    _border->SetColor(look.color);
    _nameLabel->SetText(look.name);
    _nameLabel->SetColor(look.color);
    _picture->SetSprite(look.picture);
    _picture->SetEnabled(look.picture);
    _picture->SetAlpha(look.isOwned ? 1 : 0.5f);
    _lockedGroup->SetActive(!look.isOwned);
    _alert->SetActive(look.isNew);
}

} // namespace Game::UI
