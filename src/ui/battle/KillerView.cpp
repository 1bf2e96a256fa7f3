#include "ui/battle/KillerView.h"

#include "battle/BattleManager.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/loadout/CharacterSpawnData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/images/AvatarView.h"

namespace Game::UI::GameScreenComponents {

REFLECT(KillerView, Engine::Component, FIELD(_characterView), FIELD(_killerNameLabel), FIELD(_killerStatsLabel),
        FIELD(_weaponNameGroup), FIELD(_weaponNameLabel), FIELD(_weaponLevelLabel),
        FIELD(_killerAvatarView, Engine::MayBeMissing), FIELD(_talentsLabel, Engine::MayBeMissing))

void KillerView::SetData(const KillerData& data) {
    const Character* own = BattleManager::Instance() ? BattleManager::Instance()->LocalCharacter() : nullptr;
    const Character* killer = data.killer ? data.killer.Get() : own;
    GetSceneObject().SetActive(own && killer);
    if (!own || !killer)
        return;
    InitKillerInfo(*killer);
    if (_killerAvatarView) {
        _killerAvatarView->GetSceneObject().SetActive(data.avatarId.IsValidValue());
        _killerAvatarView->SetData(data.avatarId, data.avatarFrameLevel, data.avatarFrameGrade);
    }
    const bool isEnemy =
        CharacterRelationsTypeExtension::GetRelationsType(own, killer) == CharacterRelationsType::Enemy;
    _weaponNameGroup->SetActive(isEnemy);
    if (isEnemy)
        DisplayKillerWeaponInfo(*killer, data.isSecondaryWeaponSelected);
}

void KillerView::InitKillerInfo(const Character& killer) {
    const CharacterSpawnData& spawnData = killer.battleLogic->spawnData;
    _killerNameLabel->SetText(killer.battleLogic->playerName);
    const HeroData* hero = HeroIdExtensions::GetData(spawnData.hero.id);
    if (!hero)
        return;
    _characterView->SetSprite(hero->portraitSprite);
    const Engine::Color& color = UIConfig::Instance()->GetRarityColorSet(hero->rarity).color;
    _killerStatsLabel->SetText(Engine::Format("{0} {1} {2}",
                                              UIConfig::GetColorizedString(TextsManager::GetText(hero->name), color),
                                              TextsManager::GetText("startscreen_level"), spawnData.hero.level));
    if (!_talentsLabel)
        return;
    const TalentTreeData* talents = TalentTreeIdExtensions::GetData(hero->TalentTree());
    const int total = talents ? talents->NodesCount() : 0;
    _talentsLabel->SetEnabled(total > 0);
    _talentsLabel->SetText(
        TextsManager::GetTextFormat("operator_talents_count_label", spawnData.hero.talents.size(), total));
}

void KillerView::DisplayKillerWeaponInfo(const Character& killer, bool isSecondary) {
    const CharacterSpawnData& spawnData = killer.battleLogic->spawnData;
    const CharacterSpawnData::Weapon& weapon = isSecondary ? spawnData.secondaryWeapon : spawnData.primaryWeapon;
    const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
    if (!data)
        return _weaponNameGroup->SetActive(false);
    const auto* collectible = CollectibleWeaponIdExtensions::GetData(weapon.collectibleWeaponId);
    _weaponNameLabel->SetText((collectible ? collectible->GetFormattedName() : data->GetFormattedFirstName(false)) +
                              " " + data->GetFormattedLastName());
    _weaponLevelLabel->SetText(Engine::Format("{0} {1}", TextsManager::GetText("startscreen_level"), weapon.level));
}

void KillerView::Clear() {
    for (Engine::UIText* label : {_killerNameLabel, _killerStatsLabel, _weaponNameLabel, _weaponLevelLabel})
        label->SetText({});
    GetSceneObject().SetActive(false);
}

} // namespace Game::UI::GameScreenComponents
