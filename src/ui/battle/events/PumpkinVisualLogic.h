/*
 * Declares a collectible that chooses its model by the owner's relation to the local player and
 * its pickup effects by the relations of both owner and collector.
 */
#pragma once

#include "battle/BattleCollectibleItemVisualLogic.h"
#include "characters/CharacterRelations.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

// A pumpkin on the ground, in the colours of friend and foe. Whoever picks it up sees what it was worth.
class PumpkinBattleCollectibleItemVisualLogic : public BattleCollectibleItemVisualLogic {
    REFLECTED(PumpkinBattleCollectibleItemVisualLogic)

public:
    struct EffectRelationsInfo {
        REFLECTED_RECORD(EffectRelationsInfo)

        CharacterRelationsType collectorToPlayerRelationsType = CharacterRelationsType::None;
        // Null means that this pairing shows no effect. The template itself is not shown; Play
        // makes a copy of it.
        Engine::SceneObject* collectEffectTemplate = nullptr;
        Utils::AudioClipPlayer* collectAudioTemplate = nullptr;
    };
    struct RelationsInfo {
        REFLECTED_RECORD(RelationsInfo)

        CharacterRelationsType ownerToPlayerRelationsType = CharacterRelationsType::None;
        // Must be set, as ActivateVisuals switches it on or off without a test.
        Engine::SceneObject* visualItem = nullptr;
        std::vector<EffectRelationsInfo> collectEffects;
    };

    void ActivateVisuals(Data::BattleCollectibleItemId id, TeamId localTeam, TeamId ownerTeam, TeamId initiatorTeam,
                         int deactivationTime) override;
    void VisualizeCollect(Data::BattleCollectibleItemId id, TeamId localTeam, Character* owner, Character* initiator,
                          Character* collector) override;

private:
    void Play(const EffectRelationsInfo& effect) const;
    // Static, since the score comes from the battle's current event and not from this object's
    // table.
    static void ShowScore(Data::BattleCollectibleItemId id, const Character& owner, const Character& collector);

    // Entries sharing an owner relation are handled together, not just the first.
    std::vector<RelationsInfo> _relationsInfo;
};

} // namespace Game
