#pragma once

#include "battle/HeroTriggers.h"
#include "battle_net/Message.h"
#include "characters/input/PlayerActionInput.h"

// What the player does with his hero, from his device to the server.
namespace Game {

class PlayerInputMessage : public Vexnet::Message<PlayerInputMessage> {
public:
    static int Number();
    PlayerInput input;

protected:
    void Fields(Vexnet::Wire& wire) override { input.Fields(wire); }
};

class PlayerActionInputMessage : public Vexnet::Message<PlayerActionInputMessage> {
public:
    static int Number();
    PlayerActionInput input;

protected:
    void Fields(Vexnet::Wire& wire) override { input.Fields(wire); }
};

// The player asks for one of his abilities.
class HeroAbilityMessage : public Vexnet::Message<HeroAbilityMessage> {
public:
    static int Number();
    TriggerHeroAbilityComponent::AbilityType abilityType{};
    AbilityParamsInputModifier abilityParamsInputModifier;

protected:
    void Fields(Vexnet::Wire& wire) override;
};

} // namespace Game
