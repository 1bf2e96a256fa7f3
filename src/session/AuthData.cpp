/*
 * Carries a player's loadouts or other facts about him over the battle connection. Serialize and
 * Deserialize run the same Fields over a Wire that writes or reads, which keeps the order equal on
 * both sides.
 */
#include "session/AuthData.h"

#include "account/Account.h"
#include "progression/PresetsConfig.h"

#include <algorithm>

namespace Game {

bool AuthData::Serialize(Vexnet::BinaryStream& stream) {
    Vexnet::Wire wire(stream, true);
    Fields(wire);
    return wire.IsGood();
}

void AuthData::Deserialize(Vexnet::BinaryStream& stream) {
    Vexnet::Wire wire(stream, false);
    Fields(wire);
}

AuthExtraData AuthExtraData::OfAccount() {
    const Account& account = Account::Instance();
    AuthExtraData data;
    // Takes only the indices that both the configuration and the account have.
    const int count = std::min(PresetsConfig::Instance().PresetsCount(), static_cast<int>(account.Presets().size()));
    for (int i = 0; i < count; ++i)
        data.presets.push_back(BattleManager::Player::Gear::GetLocalPreset(i));
    data.activePreset = account.ActivePreset();
    for (const Data::HeroEmotionId id : account.EquippedEmotions())
        data.equippedHeroEmotionIds.push_back(id.Value());
    return data;
}

void AuthExtraData::Fields(Vexnet::Wire& wire) {
    wire.Elements(presets, 10, [&](BattleManager::Player::Gear& gear) { gear.Fields(wire); });
    // The range rests on presets, which must therefore come first: three give 0 to 2, none gives 0
    // to 0.
    wire.Int(activePreset, 0, std::max(0, static_cast<int>(presets.size()) - 1));
    wire.Elements(equippedHeroEmotionIds, 16, [&](int& id) { wire.Int(id, 0, 0xFFFF); });
}

} // namespace Game
