/*
 * Declares how an event's collectible looks in battle and what its pickup leads to. The logic
 * class holds a table keyed by the owner's relation to the local player, and inside it a list of
 * effects keyed by the collector's relation. The model is a separate component that receives the
 * deactivation time and has an idle and a disappearing state. The subclasses differ only in
 * PickupScore, which tells what a pickup was worth.
 */
#pragma once

#include "battle/BattleCollectibleItemVisualLogic.h"
#include "characters/CharacterRelations.h"
#include "core/frame/FastBehaviour.h"

#include <optional>

namespace Engine {
class Animator;
}

namespace Utils {
class AudioClipPlayer;
class SceneObjectDelayedDeactivator;
} // namespace Utils

namespace Game {

// The model of a collectible, which shows when it is about to vanish.
class EventBattleCollectibleItemVisualItem : public Utils::FastBehaviour {
    REFLECTED(EventBattleCollectibleItemVisualItem)

public:
    void Activate(GameTime deactivationTime);
    void Deactivate();

    // Asks for the update event that OnUpdateEvent answers. A subclass with an Awake of its own
    // has to do the same.
    void Awake() override { AddEvent(EventType::OnUpdate); }
    void OnUpdateEvent() override;

private:
    float DisappearAnimationDuration() const; // seconds

    Engine::Animator* _animator = nullptr;
    std::string _idleAnimationStateName;
    std::string _disappearAnimationStateName;
    // Never stands for no start yet, so a fresh item has no disappearance pending.
    GameTime _disappearAnimationStartNetworkTime = GameTime::Never();
};

// A collectible of an event in the colours of friend and foe. Whoever picks it up sees what it was worth.
class EventBattleCollectibleItemVisualLogic : public BattleCollectibleItemVisualLogic {
    REFLECTED(EventBattleCollectibleItemVisualLogic)

public:
    struct RelationsInfo {
        REFLECTED_RECORD(RelationsInfo)

        struct EffectRelationsInfo {
            REFLECTED_RECORD(EffectRelationsInfo)

            CharacterRelationsType collectorToPlayerRelationsType = CharacterRelationsType::None;
            // One pairing of owner and collector can have several effects, but a single sound.
            std::vector<Utils::SceneObjectDelayedDeactivator*> collectEffectTemplates;
            Utils::AudioClipPlayer* collectAudioTemplate = nullptr;
        };

        // The outer key. The collector's side is matched inside collectEffects, so the same
        // collector can have different effects for a friend's item and an enemy's.
        CharacterRelationsType ownerToPlayerRelationsType = CharacterRelationsType::None;
        EventBattleCollectibleItemVisualItem* visualItem = nullptr;
        std::vector<EffectRelationsInfo> collectEffects;
    };

    void ActivateVisuals(Data::BattleCollectibleItemId id, TeamId localTeam, TeamId ownerTeam, TeamId initiatorTeam,
                         GameTime deactivationTime) override;
    void DeactivateVisuals() override;
    void VisualizeCollect(Data::BattleCollectibleItemId id, TeamId localTeam, Character* owner, Character* initiator,
                          Character* collector) override;

protected:
    // What the event's module gives for it; none: nothing is shown.
    virtual std::optional<int> PickupScore(Data::BattleCollectibleItemId id, const Character& owner,
                                           const Character& collector) const = 0;

private:
    void Play(const RelationsInfo::EffectRelationsInfo& effect);
    void ProcessEffectEnd(Utils::SceneObjectDelayedDeactivator* effect);

    std::vector<RelationsInfo> _relationsInfo;
};

// Supplies just the score; the models, the effects and their table stay with the base class.
class PumpkinBattleCollectibleItemVisualLogic : public EventBattleCollectibleItemVisualLogic {
    REFLECTED(PumpkinBattleCollectibleItemVisualLogic)

protected:
    std::optional<int> PickupScore(Data::BattleCollectibleItemId id, const Character& owner,
                                   const Character& collector) const override;
};

// Replaces only PickupScore too, so a change to the base class reaches both events.
class EggBattleCollectibleItemVisualLogic : public EventBattleCollectibleItemVisualLogic {
    REFLECTED(EggBattleCollectibleItemVisualLogic)

protected:
    std::optional<int> PickupScore(Data::BattleCollectibleItemId id, const Character& owner,
                                   const Character& collector) const override;
};

} // namespace Game
