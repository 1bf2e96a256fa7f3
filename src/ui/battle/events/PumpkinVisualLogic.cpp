/*
 * Shows a pumpkin in the model that fits its owner's relation to the local team, and plays effects
 * when somebody picks it up. ActivateVisuals switches the models; VisualizeCollect later works out
 * the relations of owner and collector, plays the entries that match both, and adds a floating
 * score for the local player alone. Both read the same relations table, which is filled from data.
 */
#include "ui/battle/events/PumpkinVisualLogic.h"

#include "battle/BattleEntity.h"
#include "battle/events/RaduzevivModule.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "progression/EventData.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/icons/CharactersIcons.h"

namespace Game {

// The two templates may be left empty in the data, and Play tests for that. The visualItem below
// has no such mark, and ActivateVisuals uses it without a test.
REFLECT(PumpkinBattleCollectibleItemVisualLogic::EffectRelationsInfo, Engine::NoBase,
        FIELD(collectorToPlayerRelationsType), FIELD(collectEffectTemplate, Engine::MayBeMissing),
        FIELD(collectAudioTemplate, Engine::MayBeMissing))
REFLECT(PumpkinBattleCollectibleItemVisualLogic::RelationsInfo, Engine::NoBase, FIELD(ownerToPlayerRelationsType),
        FIELD(visualItem), FIELD(collectEffects))
REFLECT(PumpkinBattleCollectibleItemVisualLogic, BattleCollectibleItemVisualLogic, FIELD(_relationsInfo))

namespace {

// The Ref is taken by value, so the routine keeps its own copy across the wait, after the caller's
// has gone.
Engine::Routine DestroyLater(Engine::Ref<Engine::SceneObject> effect) {
    co_await Engine::Seconds(3);
    Engine::Destroy(effect.Get());
}

} // namespace

// Goes through the whole table and not just to the first match, so that the same pass turns off a
// model left on from an earlier activation. If no entry fits the relation, no model is shown.
void PumpkinBattleCollectibleItemVisualLogic::ActivateVisuals(Data::BattleCollectibleItemId, TeamId localTeam,
                                                              TeamId ownerTeam, TeamId, int) {
    const CharacterRelationsType relation = CharacterRelationsTypeExtension::GetRelationsType(ownerTeam, localTeam);
    for (const RelationsInfo& info : _relationsInfo)
        info.visualItem->SetActive(info.ownerToPlayerRelationsType == relation);
}

// Both owner and collector must be given, as they are used without a test. An effect plays only if
// its own key and that of its outer entry match; if several entries do, they all play.
void PumpkinBattleCollectibleItemVisualLogic::VisualizeCollect(Data::BattleCollectibleItemId id, TeamId localTeam,
                                                               Character* owner, Character*, Character* collector) {
    using Relations = CharacterRelationsTypeExtension;
    const CharacterRelationsType ownerRelation = Relations::GetRelationsType(owner->BattleEntity()->teamId, localTeam);
    const CharacterRelationsType collectorRelation = Relations::GetRelationsType(collector, localTeam);
    for (const RelationsInfo& info : _relationsInfo)
        for (const EffectRelationsInfo& effect : info.collectEffects)
            if (info.ownerToPlayerRelationsType == ownerRelation &&
                effect.collectorToPlayerRelationsType == collectorRelation)
                Play(effect);
    // A spectator may be watching the very character that collects, so that case is ruled out
    // before the comparison.
    if (!LocalSettings::Instance().IsSpectator && collector == BattleManager::Instance()->LocalCharacter())
        ShowScore(id, *owner, *collector);
}

void PumpkinBattleCollectibleItemVisualLogic::Play(const EffectRelationsInfo& effect) const {
    if (effect.collectEffectTemplate) {
        Engine::SceneObject& shown = Engine::Instantiate(*effect.collectEffectTemplate, GetTransform().Position(), {});
        // Runs on the battle manager, so the three seconds do not depend on this collectible
        // staying active.
        BattleManager::Instance()->StartRoutine(DestroyLater(&shown));
    }
    if (effect.collectAudioTemplate)
        effect.collectAudioTemplate->Play(0, 0, true, GetTransform().Position());
}

// Gives up silently unless the event's module, its rules and the screen are there and the rules
// want floating text. A missing currency is no obstacle: the number is then shown without a sign.
void PumpkinBattleCollectibleItemVisualLogic::ShowScore(Data::BattleCollectibleItemId id, const Character& owner,
                                                        const Character& collector) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* module = battle.GetModule<RaduzevivBattleManagerModule>();
    const auto* rules = battle.MatchEventData.GetData<GameplayEventHatKillConfirmData>();
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    if (!module || !rules || !screen || !rules->FloatingTextSettings().DisplayFloatingText())
        return;
    const EventData* event = EventIdExtensions::GetData(battle.MatchEventId);
    const CurrencyVisualsData* currency = event ? event->CustomCurrencyVisuals() : nullptr;
    screen->CharacterIcons()->ShowFloatingText(Engine::Format(
        "<color={0}><size={1}>+{2} {3}</size></color>", UIConfig::Instance()->PumpkinCollectTextColorHex(),
        rules->FloatingTextSettings().FloatingTextSize(), module->GetPickupScore(id, owner, collector),
        currency ? currency->CurrencySign() : std::string()));
}

} // namespace Game
