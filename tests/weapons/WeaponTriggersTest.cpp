/*
 * Sends battle triggers through a bit stream from one component to another and compares what
 * arrives. Each test fills the sending component, calls Send and checks the event or the receiving
 * component, since reading may set both. The size that Send returns shows whether optional fields
 * were written.
 */
#include "weapons/WeaponTriggers.h"
#include "battle/BattleTriggers.h"
#include "battle_net/Wire.h"
#include "weapons/ShootingRange.h"

using namespace Game;
using Engine::Vector3;

namespace {

struct WeaponTriggersTest : ShootingRange {
    // Written by one component and read by another one; gives the size in bits.
    template <class Trigger, class Event>
    std::size_t Send(Trigger& from, Trigger& to, Event& event) {
        Vexnet::BinaryStream stream(64);
        Vexnet::Wire writer(stream, true);
        from.Fill(event);
        from.Fields(writer, event);
        EXPECT_TRUE(writer.IsGood());
        const std::size_t size = stream.Offset();
        stream.Reset();
        Vexnet::Wire reader(stream, false);
        // Emptied, so that what the tests find in the event has come through the stream and isn't
        // left over from Fill.
        event = {};
        to.Fields(reader, event);
        EXPECT_TRUE(reader.IsGood());
        // The reader must take exactly as many bits as were written, or whatever follows in a
        // stream would be read from the wrong place.
        EXPECT_EQ(stream.Offset(), size);
        return size;
    }
    template <class Trigger>
    Trigger& Add() {
        return Engine::SceneObject::Create("Trigger").AddComponent<Trigger>();
    }
};

TEST_F(WeaponTriggersTest, PlacesArriveWithinTheWorld) {
    auto& from = Add<TriggerExplodableComponent>();
    auto& to = Add<TriggerExplodableComponent>();
    // The last coordinate lies far outside the world and arrives as the world's lower boundary.
    from.position = {3.25f, 1, -100000};
    from.rotation = Engine::Quaternion::Euler(0, 90, 0);
    PoseEvent event;
    Send(from, to, event);
    EXPECT_NEAR(event.position.x, 3.25f, 0.02f);
    EXPECT_NEAR(event.position.z, Vexnet::NetworkEnviroment::Settings().MinWorldBoundary().z, 0.02f);
    EXPECT_GT(Vector3::Dot(event.rotation * Vector3::Forward(), {1, 0, 0}), 0.99f);
}

TEST_F(WeaponTriggersTest, ShotCarriesItsEndOnlyWhereThatIsAskedFor) {
    auto& from = Add<TriggerWeaponShotComponent>();
    auto& to = Add<TriggerWeaponShotComponent>();
    from.targetPos = {5, 2, 1};
    ShotEvent event;
    EXPECT_EQ(Send(from, to, event), 0u);
    // Both sides need the setting, because it isn't sent: a reader without it would leave the
    // position's bits unread.
    Set(from, R"({"_syncTargetPos": true})");
    Set(to, R"({"_syncTargetPos": true})");
    EXPECT_GT(Send(from, to, event), 0u);
    EXPECT_NEAR(Vector3::Distance(to.targetPos, {5, 2, 1}), 0, 0.02f);
}

TEST_F(WeaponTriggersTest, ReflectedBulletNamesItsWeapon) {
    auto& from = Add<TriggerBulletReflectComponent>();
    auto& to = Add<TriggerBulletReflectComponent>();
    from.weapon = &Spawn(1);
    from.hitPos = {1, 2, 3};
    from.targetPos = {-4, 0, 8};
    BulletReflectEvent event;
    const std::size_t size = Send(from, to, event);
    EXPECT_EQ(to.weapon, from.weapon);
    EXPECT_NEAR(Vector3::Distance(to.targetPos, from.targetPos), 0, 0.02f);
    from.weapon = nullptr;
    // No weapon takes fewer bits, and reading must clear the one that the first Send left in the
    // receiver.
    EXPECT_LT(Send(from, to, event), size);
    EXPECT_EQ(to.weapon, nullptr);
}

TEST_F(WeaponTriggersTest, KillIsReadAlsoWhenTheKillerIsUnknown) {
    auto& from = Add<TriggerKillComponent>();
    auto& to = Add<TriggerKillComponent>();
    from.victim = enemies[0];
    from.damageDealer = {own, DamageType::Mine, DamageType::Bleeding};
    KillEvent event;
    Send(from, to, event);
    EXPECT_EQ(event.damageDealer, from.damageDealer);

    // The id is swapped while the event travels, so the reader finds no such character. The damage
    // type and the victim must still arrive, which shows that the reading kept its place.
    const int id = std::exchange(own->NetworkIdentity()->objectId, 4000); // nobody has it
    Send(from, to, event);
    own->NetworkIdentity()->objectId = id;
    EXPECT_FALSE(event.damageDealer.character);
    EXPECT_EQ(event.damageDealer.damageType, DamageType::Mine);
    EXPECT_EQ(event.victim, enemies[0]);
}

} // namespace
