#pragma once

#include "battle_net/sync/components/SyncAnimatorComponent.h"
#include "characters/controllable/Controllable.h"
#include "engine/base/Event.h"

#include <optional>

namespace Game {

class LootHelperBase;

// Something that a character gets into to take what is inside. Its animator knows by the flag "Open" that it is spent.
class AbstractBox : public Controllable, public Vexnet::ISyncAnimatorOwner {
    REFLECTED(AbstractBox)

public:
    Data::BoxType BoxType() const { return _boxType; }
    virtual bool Unlocked() const; // it can be opened
    virtual void SetUnlocked(bool value);
    virtual int UnlocksAmount() const { return 0; } // how often it was opened

    // Fresh again.
    void Lock();
    // Spent; whoever is inside finishes first.
    void Unlock();
    // Whoever is inside has taken nothing, and may come back.
    void LetOut() { _shouldExit = true; }

    int PropertyMask() const override {
        return Property::IgnoreControllableDirectionOnEnter | Property::HideContextButton |
               Property::SavesWeaponChange | Property::ShowAbilityAssets | Property::HideEmotionsHud |
               Property::HideInGameInfo;
    }
    void ApplyActionInput(const PlayerActionInput& input) override;
    bool CanEnter(const Game::Character* character) const override {
        return Controllable::CanEnter(character) && Unlocked();
    }
    bool ShouldExit() const override { return _shouldExit || !Unlocked() || !IsInReach(); }
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnEnterFinished() override;
    void OnExitStarted() override;
    void OnExitFinished() override;
    void OnCharacterDeath() override;
    void OnCharacterInjured() override;
    void OnClientCharacterEnter(Game::Character& character) override;
    void OnClientCharacterExit(Game::Character& character) override;
    Engine::Animator* GetAnimator() override { return _animator; }

    Engine::Event<AbstractBox&, bool, Game::Character*> OnBoxOpened; // with something in it or not, by whom
    Engine::Event<AbstractBox&, Game::Character*> OnBoxClosed;

protected:
    // Where the match is decided: somebody is inside and looks for something.
    virtual void ProcessBoxOpenFinished() = 0;
    void DispatchBoxOpened(bool hasLoot) { OnBoxOpened.Raise(*this, hasLoot, Character()); }
    void DispatchBoxClosed() { OnBoxClosed.Raise(*this, LastCharacter()); }
    bool IsInReach() const; // it may be thrown away from whoever chooses

    bool _shouldExit = false; // whoever is inside wants to leave
    bool _needToLock = false; // it is spent as soon as he has left
    Engine::Animator* _animator = nullptr;

private:
    Data::BoxType _boxType;
};

// A box whose content is drawn for whoever opens it. It is spent when he has chosen or the time for that is over.
class AbstractLootBox : public AbstractBox {
    REFLECTED(AbstractLootBox)

public:
    void SetupLootManager(LootHelperBase& manager) { _lootManager = &manager; }

protected:
    virtual GameTime GetLockTimestamp() const = 0; // until then there is a choice
    void ProcessBoxOpenFinished() override;

private:
    Engine::Routine GetLoot(GameTime lockTimestamp);

    LootHelperBase* _lootManager = nullptr;
};

// Tells of a player who stays in a box for so long that something may be wrong.
class LootBoxErrorDataLogger : public Engine::Component {
    REFLECTED(LootBoxErrorDataLogger)

public:
    static constexpr float INITIAL_CHECK_DELAY = 5; // seconds
    static constexpr float CHECK_INTERVAL = 5;

    void Initialize(Character& owner);
    void Update() override;

private:
    void ResetCheckTimer() { _nextCheckTime.reset(); }

    Character* _owner = nullptr;
    int _checkAmounts = 0;
    std::optional<double> _nextCheckTime; // seconds of the engine's time
};

} // namespace Game
