#pragma once

#include "battle/BattlePlayer.h"
#include "battle_net/Message.h"

namespace Game {

// What a player tells a battle server about himself beside who he is.
class AuthData : public Vexnet::ISerializable {
public:
    bool Serialize(Vexnet::BinaryStream& stream) final;
    void Deserialize(Vexnet::BinaryStream& stream) final;

protected:
    virtual void Fields(Vexnet::Wire& wire) = 0;
};

// His loadouts, for a server that has no meta server to ask. There is at least one.
class AuthExtraData : public AuthData {
public:
    // The account's.
    static AuthExtraData OfAccount();

    std::vector<BattleManager::Player::Gear> presets;
    int activePreset = 0;
    std::vector<int> equippedHeroEmotionIds;

protected:
    void Fields(Vexnet::Wire& wire) override;
};

// Whether he is new.
class AuthTutorialFlagData : public AuthData {
public:
    bool tutorialFlag = false;

protected:
    void Fields(Vexnet::Wire& wire) override { wire.Bool(tutorialFlag); }
};

} // namespace Game
