/*
 * Declares the logic of an injured character, the component that sends its revive progress, and
 * the modificator that gives a character this logic with its templates. Templates have to be set
 * before OnStart(), which makes copies of them.
 */
#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "battle_net/LogicSyncComponent.h"
#include "characters/AbstractLogic.h"

namespace Game {

class ControllableEntrance;
class InjuredCharacterControllable;

namespace CharacterLogic {

// The character is injured instead of dead: it lies on the ground until team mates have revived it.
class InjureLogic : public AbstractLogic {
    REFLECTED(InjureLogic)

public:
    struct SyncData {
        // The range 0 to 1 is part of the format and matches the clamp in UpdateLogic(), so a
        // wider progress would need both changed.
        void Fields(Vexnet::Wire& wire) { wire.Float(reviveProgress, 6, 0, 1); }
        bool operator==(const SyncData&) const = default;
        float reviveProgress = 0; // 0 to 1
    };

    void SetupTemplates(const InjuredCharacterControllable* controllableTemplate,
                        const Engine::SceneObject* reviveVisualTemplate);

    void OnStart(int& freeNetworkId) override;
    void OnInjure(const Health::DeathInfo& info) override;
    void OnCure() override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;

    SyncData sync;

private:
    bool IsThrownDown() const;
    void LieDown();
    void UpdateLogic(float dt);
    void UpdateVisual();

    // Only read and copied, never shown or entered itself.
    const InjuredCharacterControllable* _controllableTemplate = nullptr;
    const Engine::SceneObject* _reviveVisualTemplate = nullptr;
    // Seconds of healing until it is up again, and without a healer until that is lost.
    float _reviveTime = 0;
    // A divisor like the time above, so neither may be 0 when UpdateLogic() runs.
    float _reviveResetTime = 0;
    // Null until OnStart(). The host's code uses it unchecked, so no injury or update may come
    // before that.
    InjuredCharacterControllable* _controllable = nullptr;
    ControllableEntrance* _controllableEntrance = nullptr;
    // Null on a pure server or without a template, which UpdateVisual() checks.
    Engine::SceneObject* _reviveVisual = nullptr;
};

} // namespace CharacterLogic

class SyncCharacterInjureComponent
    : public LogicSyncComponent<SyncCharacterInjureComponent, CharacterLogic::InjureLogic::SyncData,
                                CharacterLogic::InjureLogic> {
    REFLECTED(SyncCharacterInjureComponent)

public:
    static int Number();
    CharacterLogic::InjureLogic::SyncData& Record() const { return _syncable->sync; }
};

class AddInjureLogic : public AbstractModificator {
    REFLECTED(AddInjureLogic)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    // Passed on unchanged by Modify(); the copies for each character are made later, in
    // InjureLogic::OnStart().
    InjuredCharacterControllable* _controllableTemplate = nullptr;
    Engine::SceneObject* _reviveVisualTemplate = nullptr;
};

} // namespace Game
