#pragma once

#include "characters/Health.h"
#include "core/frame/FastBehaviour.h"

namespace Game {

class Character;

namespace CharacterLogic {

// One of the parts that a character is made of. The character drives them in a fixed order; overrides of OnAwake call
// it.
class AbstractLogic : public Utils::FastBehaviour {
    REFLECTED(AbstractLogic)

public:
    // It still runs during the character's last breath.
    virtual bool IsLastBreath() const { return false; }
    virtual void OnAwake(Character& character) { _c = &character; }
    // What a logic creates for the network takes its ids from the counter.
    virtual void OnStart(int& freeNetworkId) {}
    // Once every logic has started.
    virtual void OnPostStart(int& freeNetworkId) {}
    virtual void OnDeath(const Health::DeathInfo& info) {}
    virtual void OnInjure(const Health::DeathInfo& info) {}
    virtual void OnRevive() {}
    virtual void OnCure() {}
    virtual void SetActive(bool isActive) {}
    // The base's empty updates say that a class has no use for them, so an override never calls them.
    // Each fixed step where the match is decided. Only some of the steps are full ones, for costly work.
    virtual void ServerUpdate(bool fullUpdate) { _unusedUpdates |= OnServer; }
    // Late in each frame where the match is shown.
    virtual void ClientUpdate() { _unusedUpdates |= OnClient; }
    // The animator moved the character.
    virtual void AnimatorMoveEvent(float dt) { _unusedUpdates |= OnMove; }

    enum Update : std::uint8_t { OnServer = 1, OnClient = 2, OnMove = 4 };
    bool Wants(Update update) const { return (_unusedUpdates & update) == 0 && IsActiveAndEnabled(); }

    Character& Owner() const { return *_c; }

protected:
    Character* _c = nullptr;

private:
    std::uint8_t _unusedUpdates = 0;
};

} // namespace CharacterLogic
} // namespace Game
