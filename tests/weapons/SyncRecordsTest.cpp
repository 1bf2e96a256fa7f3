/*
 * Writes records of weapons, reloads and aim to a bit stream and reads them back, as a client
 * would that already holds some other state. Send does both with the same Fields method and
 * returns the record read along with its size in bits. The tests then compare contents and check
 * that an idle or unchanged record stays tiny.
 */
#include "weapons/ShootingRange.h"

using namespace Game;
using CharacterLogic::AimLogic, CharacterLogic::ReloadLogic, CharacterLogic::WeaponLogic;

namespace {

// What clients learn of a character's weapons.
struct SyncRecordsTest : ShootingRange {
    // The record as it is read again by one who has another one, with its size in bits.
    template <class Wire, class Record, class... Known>
    std::pair<Record, std::size_t> Send(Record sent, Record known, Known... parts) {
        Vexnet::BinaryStream stream(64);
        Wire writer(stream, true, parts...);
        sent.Fields(writer);
        EXPECT_TRUE(writer.IsGood());
        const std::size_t size = stream.Offset();
        // Back to the beginning, as the reader uses the same stream; it must end at the very bit
        // where the writer did.
        stream.Reset();
        Wire reader(stream, false, parts...);
        // Reads over the older state, so a field that is neither sent nor cleared by the reader
        // would keep its old value and show up in the result.
        known.Fields(reader);
        EXPECT_TRUE(reader.IsGood());
        EXPECT_EQ(stream.Offset(), size);
        return {known, size};
    }
};

TEST_F(SyncRecordsTest, WeaponsArriveByTheirIds) {
    const WeaponLogic::SyncData held{.primaryWeapon = own->weapon->PrimaryWeapon(),
                                     .secondaryWeapon = own->weapon->SecondaryWeapon(),
                                     .currentMainWeapon = own->weapon->SecondaryWeapon(),
                                     .isSecondaryWeaponSelected = true};
    EXPECT_EQ(Send<Vexnet::Wire>(held, {}).first, held);
    // The receiver still knows three weapons, and all must be cleared by a record that takes 5
    // bits.
    const auto [none, size] = Send<Vexnet::Wire>(WeaponLogic::SyncData{.isMainWeaponSpined = true}, held);
    EXPECT_EQ(none, WeaponLogic::SyncData{.isMainWeaponSpined = true});
    EXPECT_EQ(size, 5u);
}

TEST_F(SyncRecordsTest, ReloadsArriveOnlyWhileTheyRun) {
    ReloadLogic::SyncData running;
    running.isReloading = running.isAutoReloading = true;
    running.reloadStartTime = GameTime::Milliseconds(1500);
    running.reloadEndTime = GameTime::Milliseconds(3000);
    running._autoReloadWeaponId = own->weapon->SecondaryWeapon()->NetworkIdentity()->objectId;
    running.autoReloadTickStartTime = GameTime::Milliseconds(1515);
    running.autoReloadTickFinishTime = GameTime::Milliseconds(2520);
    running.autoReloadTickStartAmmo = 3;
    // The highest value that fits eight bits must arrive uncut.
    running.autoReloadTickFinishAmmo = 255;
    EXPECT_EQ(Send<Vexnet::Wire>(running, {}).first, running);
    const auto [none, size] = Send<Vexnet::Wire>(ReloadLogic::SyncData(), running);
    EXPECT_EQ(none, ReloadLogic::SyncData());
    EXPECT_EQ(size, 2u);
}

TEST_F(SyncRecordsTest, AimArrivesByItsChangedParts) {
    AimLogic::SyncData known, now;
    now.aimProgress = 0.005f; // too little to tell
    now.aimedTime = 2.5f;
    now.aimTarget = enemies[0]->BattleEntity();
    now.aimTargetIndex = 1;
    now.isBackAim = true;
    Vexnet::SyncChanges changes(false);
    known.ApplyCurrentState(now, changes);
    // Three bits stand for four changed fields, so two of them share a part. The tiny step in
    // progress sets none.
    EXPECT_EQ(changes.Parts(), 0b100110u);
    constexpr std::uint64_t all = 0b111111;
    // The mask names the parts to leave out, here 0b011001, the reverse of what changed.
    const AimLogic::SyncData read = Send<Vexnet::SyncWire>(known, AimLogic::SyncData(), all & ~changes.Parts()).first;
    EXPECT_EQ(read.aimTarget, now.aimTarget);
    EXPECT_EQ(read.aimTargetIndex, 1);
    EXPECT_NEAR(read.aimedTime, 2.5f, 0.01f);
    EXPECT_TRUE(read.isBackAim);
    // With every part left out, one bit for each of the six remains.
    EXPECT_EQ(Send<Vexnet::SyncWire>(known, known, all).second, 6u);
}

} // namespace
