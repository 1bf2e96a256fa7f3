#include "battle/events/NewYearLooks.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/PickableItem.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/UberOldMonitor.h"
#include "content/battle/MissionType.h"
#include "engine/base/Log.h"
#include "engine/graphics/Lighting.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(NY2022MapVisualBattleManagerModule::FogSettings, Engine::NoBase, FIELD(enabled), FIELD(color), FIELD(fogMode),
        FIELD(start), FIELD(density))
REFLECT(NY2022MapVisualBattleManagerModule, BattleManagerModuleBehaviour, FIELD(_snowTemplate), FIELD(_fogSettings),
        FIELD(_LUTData, Engine::MayBeMissing))
REFLECT(NY2022MoneyCaseReplacementBattleManagerModule::MoneyCaseReplacement, Engine::NoBase, FIELD(heroSkinId),
        FIELD(staticPickableVisuals), FIELD(skinnedPickableVisuals))
REFLECT(NY2022MoneyCaseReplacementBattleManagerModule, BattleManagerModuleBehaviour,
        FIELD(_uncarriedMoneyCaseVisualTemplate), FIELD(_specificSkinsMoneyCaseReplacement),
        FIELD(_defaultMoneyCaseReplacement))

void NY2022MapVisualBattleManagerModule::ProcessMapLoaded(const MatchInfo& match) {
    if (NetworkEnviroment::IsServer())
        return;
    BattleManager::Instance()->SetEnableRain(false);
    // There is a roof over those who fight zombies.
    const bool isOutside = BattleManager::Instance()->MissionType() != MissionType::ZombieMode;
    BattleManager::Instance()->SetEnableSnow(isOutside);
    _isSnowDue = true;
    if (isOutside)
        ApplyFog();
}

void NY2022MapVisualBattleManagerModule::Update() {
    GameCamera* camera = _isSnowDue ? GameCamera::Current() : nullptr;
    if (!camera)
        return;
    camera->OverrideSnow(_snowTemplate);
    auto* monitor = camera->GetComponent<UberOldMonitor>();
    if (_LUTData && monitor)
        _LUTData->SetupTexture(*monitor);
    _isSnowDue = false;
}

void NY2022MapVisualBattleManagerModule::OnDestroy() {
    if (_LUTData)
        _LUTData->Clear();
}

void NY2022MapVisualBattleManagerModule::ApplyFog() const {
    std::vector<Engine::Sky*> skies; // not those of the menu's heroes
    for (Engine::SceneObject* root : Engine::Scenes::Active().Roots())
        root->CollectBelow(skies, true);
    for (Engine::Sky* sky : skies) {
        if (!_fogSettings.enabled) {
            sky->hazeStart = sky->hazeEnd = std::numeric_limits<float>::max();
            continue;
        }
        sky->haze = _fogSettings.color;
        if (_fogSettings.fogMode == FogMode::Linear) {
            sky->hazeStart = _fogSettings.start;
            sky->hazeEnd = std::max(sky->hazeEnd, _fogSettings.start + 1);
            continue;
        }
        // Where a twentieth of what lies behind is still seen.
        constexpr float reach = 3;
        sky->hazeStart = 0;
        sky->hazeEnd = (_fogSettings.fogMode == FogMode::Exponential ? reach : std::sqrt(reach)) /
                       std::max(_fogSettings.density, 0.0001f);
    }
}

void NY2022MoneyCaseReplacementBattleManagerModule::StartBattle() {
    const auto& world = NetworkEnviroment::World();
    if (NetworkEnviroment::IsServer() || !world.HasComponents<PickableItem>())
        return;
    bool isCaseThere = false, isSwapped = false;
    for (const Engine::Ref<PickableItem>& item : *world.GetComponents<PickableItem>())
        if (item && item->Type() == PickableItemType::MoneyCase) {
            isCaseThere = true;
            isSwapped |= item->SwapVisual(_uncarriedMoneyCaseVisualTemplate);
        }
    if (isCaseThere && !isSwapped)
        Engine::Log::Error("Failed to swap money case visual to event one");
}

// A skin's own replacement counts also where it is empty; without one and without a default the skin keeps its case.
template <class Visuals>
const Visuals* NY2022MoneyCaseReplacementBattleManagerModule::Replacing(Visuals MoneyCaseReplacement::* visuals,
                                                                        Data::HeroSkinId skinId) const {
    const auto found = std::ranges::find(_specificSkinsMoneyCaseReplacement, skinId, &MoneyCaseReplacement::heroSkinId);
    if (found != _specificSkinsMoneyCaseReplacement.end())
        return &((*found).*visuals);
    const Visuals& usual = _defaultMoneyCaseReplacement.*visuals;
    return usual.empty() ? nullptr : &usual;
}

const NY2022MoneyCaseReplacementBattleManagerModule::StaticVisuals*
NY2022MoneyCaseReplacementBattleManagerModule::GetCharacterStaticPickableVisuals(Data::HeroSkinId skinId) {
    return Replacing(&MoneyCaseReplacement::staticPickableVisuals, skinId);
}

const NY2022MoneyCaseReplacementBattleManagerModule::SkinnedVisuals*
NY2022MoneyCaseReplacementBattleManagerModule::GetCharacterSkinnedPickableVisuals(Data::HeroSkinId skinId) {
    return Replacing(&MoneyCaseReplacement::skinnedPickableVisuals, skinId);
}

} // namespace Game
