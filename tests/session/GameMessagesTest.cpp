#include "session/GameMessages.h"
#include "progression/PresetsConfig.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/TestWorld.h"
#include "session/AuthData.h"
#include "session/InputMessages.h"

#include <gmock/gmock.h>

using namespace Game;
using Vexnet::BinaryStream;
using Vexnet::GetMessage;

namespace {

struct GameMessagesTest : testing::Test {
    GameMessagesTest() {
        Vexnet::NetworkEnviroment::Init(Vexnet::NetworkType::Offline, Vexnet::NetworkConfig::Instance());
    }

    // The payload as zeros and ones, first bit first, and the message as it arrives.
    template <class T>
    std::string Send(T& message, Vexnet::MessageRef<T>& received) {
        BinaryStream stream(512);
        EXPECT_TRUE(message.Serialize(stream, T::Number())); // after one of its kind the id takes a single bit
        const unsigned size = static_cast<unsigned>(stream.Offset());
        stream.Reset();
        std::string bits;
        for (unsigned i = 0; i < size; ++i)
            bits += stream.ReadBool() ? '1' : '0';
        stream.Reset();
        stream.ReadBits(1);
        received = Vexnet::ReadMessage<T>(stream, 0);
        EXPECT_FALSE(stream.HasFailed());
        return bits.substr(1);
    }

    TestWorld world;
};

} // namespace

TEST_F(GameMessagesTest, OfferOfLoadouts) {
    const auto sent = GetMessage<SelectPresetMessage>();
    auto received = GetMessage<SelectPresetMessage>();
    sent->activePresetIndex = 2;
    sent->isPresetBlocked[1] = 1;
    std::string blocked(static_cast<std::size_t>(PresetsConfig::Instance().PresetsCount()), '0');
    blocked[1] = '1';
    EXPECT_EQ(Send(*sent, received), "00100" + blocked + "0"); // no killer, the active one, no penalty
    sent->selectPresetPenalty = -12;
    EXPECT_EQ(Send(*sent, received), "00100" + blocked + "10000000000");
    EXPECT_EQ(received->selectPresetPenalty, -10);
    EXPECT_EQ(received->activePresetIndex, 2);
    EXPECT_EQ(received->isPresetBlocked[1], 1);
}

TEST_F(GameMessagesTest, HeroesOfATeam) {
    const auto sent = GetMessage<UpdateRespawnStateMessage>();
    auto received = GetMessage<UpdateRespawnStateMessage>();
    EXPECT_EQ(Send(*sent, received), "0000");
    sent->state.usedHeroes = {{"a", Data::HeroId(3)}, {"b", Data::HeroId(5)}};
    EXPECT_EQ(Send(*sent, received).substr(0, 4), "0100");
    EXPECT_EQ(received->state.usedHeroes, sent->state.usedHeroes);
}

TEST_F(GameMessagesTest, ResultAndEvents) {
    const auto sent = GetMessage<GameResultMessage>();
    auto received = GetMessage<GameResultMessage>();
    EXPECT_EQ(Send(*sent, received), "00000"
                                     "0"
                                     "0");
    EXPECT_EQ(received->winnerTeam, TeamId::NONE);
    sent->winnerTeam = TeamId::SWAT;
    sent->position = 3;
    EXPECT_EQ(Send(*sent, received), "01000"
                                     "1"
                                     "1100"
                                     "0");
    EXPECT_EQ(received->position, 3);

    const auto event = GetMessage<GameLogicEventMessage>();
    auto receivedEvent = GetMessage<GameLogicEventMessage>();
    event->messageType = GameLogicEventMessage::MessageType::ObjectiveLost;
    event->teamId = TeamId::SWAT;
    EXPECT_EQ(Send(*event, receivedEvent), "1100"
                                           "100000000000000000");
    EXPECT_EQ(receivedEvent->teamId, TeamId::SWAT);
}

TEST_F(GameMessagesTest, AbilitiesKeepTheirAim) {
    const auto sent = GetMessage<HeroAbilityMessage>();
    auto received = GetMessage<HeroAbilityMessage>();
    sent->abilityType = HeroAbilityType::SecondAbility;
    sent->abilityParamsInputModifier = {false, {1, -1}, 1};
    EXPECT_EQ(Send(*sent, received), "010"
                                     "0"
                                     "11111111"
                                     "00000000"
                                     "1111111");
    EXPECT_EQ(received->abilityParamsInputModifier, sent->abilityParamsInputModifier);
}

TEST_F(GameMessagesTest, WhatAPlayerBringsAlong) {
    AuthExtraData sent, received;
    sent.presets.resize(1);
    sent.presets[0].name = "Kim";
    sent.equippedHeroEmotionIds = {7, 500};
    BinaryStream one(1024), two(1024);
    ASSERT_TRUE(sent.Serialize(one));
    sent.presets.resize(2);
    sent.activePreset = 1;
    ASSERT_TRUE(sent.Serialize(two));
    two.Reset();
    received.Deserialize(two);
    EXPECT_FALSE(two.HasFailed());
    ASSERT_EQ(received.presets.size(), 2u);
    EXPECT_EQ(received.presets[0].name, "Kim");
    EXPECT_EQ(received.activePreset, 1);
    EXPECT_EQ(received.equippedHeroEmotionIds, sent.equippedHeroEmotionIds);

    AuthTutorialFlagData flag;
    flag.tutorialFlag = true;
    BinaryStream bit(4);
    ASSERT_TRUE(flag.Serialize(bit));
    EXPECT_EQ(bit.Offset(), 1u);
}
