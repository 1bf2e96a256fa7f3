#pragma once

#include "characters/AbstractLogic.h"
#include "characters/visual/VisualBehaviour.h"
#include "content/buffs/BuffData.h"

namespace Engine {
class Projector;
class ShapeRenderer;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class CharacterHeroSkin;
class CharacterRagdoll;
class OverridedDeathRagdoll;
class ParticlesEmitter;

namespace CharacterLogic {

// All that a character looks like: its clothes, how it stands out to who looks on, what flies around when it is hit or
// healed, and the bodies that take its place when it falls.
class VisualLogic : public AbstractLogic {
    REFLECTED(VisualLogic)

public:
    using Emitters = std::vector<ParticlesEmitter*>;

    // Shown while a buff of the family holds.
    class BuffEffect {
    public:
        REFLECTED_RECORD(BuffEffect)

        BuffData::Family Family() const { return _buffFamily; }
        const Engine::SceneObject* Template() const { return _effectTemplate; }
        const Engine::Transform* Root() const { return _effectRoot; }

        Emitters emitters;

    private:
        BuffData::Family _buffFamily = BuffData::Family::Adrenaline;
        Engine::SceneObject* _effectTemplate = nullptr;
        Engine::Transform* _effectRoot = nullptr;
    };

    // None for a character that leaves no body.
    CharacterRagdoll* Ragdoll() const { return _ragdoll.Get(); }
    Engine::Transform* Hips() const { return _hips; }
    Engine::Transform* Head() const { return _head; }
    Engine::Transform* LeftHand() const { return _leftHand; }
    // Null without one of that name.
    Engine::Transform* FindBone(std::string_view name) const;
    CharacterHeroSkin* HeroSkin() const { return _heroSkin.Get(); }
    // Of his weapons and abilities: what is shown and hidden with him.
    const std::vector<Engine::SceneObject*>& WeaponSkins() const { return _weaponSkins; }
    // Weapons bring theirs, and take them along to whoever picks them up.
    void AddWeaponSkins(const std::vector<Engine::SceneObject*>& skins);
    void RemoveWeaponSkins(const std::vector<Engine::SceneObject*>& skins);
    // What he wears besides his clothes, for as long as he exists.
    void AddAccessory(Engine::SceneObject& accessory) { _accessories.push_back(&accessory); }
    Utils::AudioClipPlayer* UltimatePlayer() const { return _ultimatePlayer; }
    CharacterLogic::VisualBehaviour* VisualBehaviour() const { return _visualBehaviour.get(); }
    bool IsZombie() const;
    // The player, or whom he watches after the end of his only life.
    bool IsViewer() const;
    bool IsOnViewersSide() const;
    // That of his team, as the viewer sees it; the viewer himself is white.
    Engine::Color ColorForViewer() const;
    // The match is about him now: he is hunted by the viewer's team, or has what both teams want.
    bool IsGoal() const;
    // By the player, who knows where his mates are and sees the nearest enemies. Only smoke grenades hide the others.
    bool IsSeenInSmoke() const;
    bool IsVisualsActive() const;
    // It lies there as a ragdoll.
    bool IsVisualsActiveFalling() const;
    // Where the character's head is now, also while it lies.
    Engine::Transform* CurrentHead() const;

    void InitInvisibilityEffects(const Engine::SceneObject* enter, const Engine::SceneObject* exit);
    // Nothing shows it while it lies or is inside something.
    void SetVisualsActive(bool isEnabled);
    void SetInside(bool isInside);
    void ResetAim() { _isAimed = false; }

    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void OnRevive() override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;
    void OnEnable() override;
    void OnDisable() override;

    bool IsVisualsActiveForced = true; // as it was last asked for
    bool isInSight = false;            // of the player, as the battle's screen found last

private:
    using CharacterRenderer = VisualBehaviour::CharacterRenderer;

    void ApplyNewWeaponGeometry(const std::vector<Engine::SceneObject*>& skins);
    void SpawnRagdoll(int& freeNetworkId);
    void InitEffects();
    void SpawnVisuals();
    void OnGameStart();
    std::vector<CharacterRenderer> InitRenderers() const;
    // As the viewer sees it.
    const Engine::Color& TeamColor() const;

    void UpdateGrass();
    void ShowBuffEffects() const;
    void AimAtOthers() const;
    void UpdateDye();
    bool IsVisibleInSmoke() const;
    bool CoversPlayer() const;
    void UpdateBlob();
    void UpdateRing() const;
    void MoveEffects() const;
    // Of a part of the standing model: where it is seen, also while the character lies.
    Engine::Vector3 SeenPosition(const Engine::Transform* part) const;
    Engine::Vector3 EffectPosition() const { return SeenPosition(_onHealthChangedEffectRoot); }

    void OnHealthChangedUpdateVisual(const Health::ChangeInfo& info);
    // False if it was too soon after the last one.
    bool ShowOnHealthChangedEffect(const Emitters& emitters, double& lastTime);
    void ShowBody();
    void ShowDeathEffects(const Health::DeathInfo& info) const;
    void ShowAfterUpdate();
    void TryPlaySpawnVoiceLine();

    CharacterRagdoll* _ragdollTemplate = nullptr;
    OverridedDeathRagdoll* _overridedDeathRagdollTemplate = nullptr;
    Engine::Transform* _hips = nullptr;
    Engine::Transform* _head = nullptr;
    Engine::Transform* _leftHand = nullptr;
    Engine::Projector* _blob = nullptr;
    Engine::ShapeRenderer* _ring = nullptr; // around the feet
    Engine::SceneObject* _onHealthChangedEffectTemplate = nullptr;
    Engine::SceneObject* _onHealthChangedByLocalCharacterEffectTemplate = nullptr;
    Engine::SceneObject* _onHealthIncreasedEffectTemplate = nullptr;
    Engine::SceneObject* _onHealthIncreasedLocalCharacterEffectTemplate = nullptr;
    float _healthChangedEffectCooldown = 0.1f; // seconds
    Engine::SceneObject* _onDeathEffectTemplate = nullptr;
    Engine::SceneObject* _onOverridedDeathEffectTemplate = nullptr;
    Engine::Transform* _onHealthChangedEffectRoot = nullptr;
    Engine::SceneObject* _zombieNoBloodRagdollModificator = nullptr;
    std::vector<BuffEffect> _buffEffects;
    Engine::SceneObject* _fxGrassDeformEmitterTemplate = nullptr;
    Engine::SceneObject* _fxGrassDeformTemplate = nullptr;
    float _deformTimer = 0.5f;         // seconds between two marks in the grass
    int _smokeVisibilityLayerMask = 0; // what hides a character
    Utils::AudioClipPlayer* _ultimatePlayer = nullptr;

    Engine::Ref<CharacterRagdoll> _ragdoll;
    Engine::Ref<OverridedDeathRagdoll> _overridedDeathRagdollInstance;
    Engine::Ref<CharacterHeroSkin> _heroSkin;
    std::vector<Engine::SceneObject*> _weaponSkins;
    std::vector<Engine::SceneObject*> _accessories;
    float _curTimer = 0;
    Emitters _onHealthChangedEmitters;
    Emitters _onHealthChangedByLocalCharacterEmitters;
    Emitters _onHealthIncreasedEmitters;
    Emitters _onHealthIncreasedLocalCharacterEmitters;
    Emitters _onDeathEmitters;
    Emitters _ragdollSubstituteEmitters;
    Emitters _grassDeformEmitters;
    Engine::Ref<Engine::SceneObject> _grassDeformInstance;
    std::unique_ptr<CharacterLogic::VisualBehaviour> _visualBehaviour; // from the start of the battle on
    const Engine::SceneObject* _enterFx = nullptr;
    const Engine::SceneObject* _exitFx = nullptr;
    bool _isInside = false;
    bool _isAimed = false; // by the local player, in this frame
    bool _isDyed = false;
    Engine::Ref<Engine::SceneObject> _onOverridedDeathEffect;
    bool _isSpawnVoiceLinePlayed = false;
    float _blobTimer = 0;
    double _lastOnHealthChangedEffectTime = -1e9; // none yet
    double _lastOnHealthIncreasedEffectTime = -1e9;
    double _effectsEnd = -1e9; // until then their particles fly
};

} // namespace CharacterLogic
} // namespace Game
