#include "servers/meta/operations/Wheels.h"

#include "abilities/modificators/RouletteChanceIncrementModificator.h"
#include "account/Account.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Rewards.h"
#include "shop/RouletteData.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

ServedProgress::Wheel& WheelOf(ServedPlayer& player, const Game::RouletteData& roulette, std::size_t circle) {
    const auto index = static_cast<std::int32_t>(circle);
    for (ServedProgress::Wheel& wheel : player.progress.wheels)
        if (wheel.roulette == roulette.id && wheel.circle == index)
            return wheel;
    ServedProgress::Wheel& wheel = player.progress.wheels.emplace_back();
    wheel.roulette = roulette.id;
    wheel.circle = index;
    return wheel;
}

// Seconds in which one unit of energy comes back.
double RecoveryOf(const Game::RouletteData::Roulette& circle) {
    return circle.periodicTimers.empty() ? 0 : circle.periodicTimers.front().recoveryPeriod;
}

// Newer configuration may have less energy than he has used.
void Recover(ServedProgress::Wheel& wheel, const Game::RouletteData::Roulette& circle, double now) {
    const double period = RecoveryOf(circle);
    const double passed = std::max(0.0, now - std::exchange(wheel.energyAsOf, now));
    wheel.usedEnergy =
        period > 0 ? std::clamp<double>(wheel.usedEnergy - passed / period, 0, std::max(0, circle.maxEnergy)) : 0;
}

constexpr int whole = 1'000'000; // of which chances are parts

// What he is shown, too, so a newcomer's first turns, which win, say that they are sure.
int ChanceOf(const ServedPlayer& player, const Game::RouletteData::Roulette& circle,
             const ServedProgress::Wheel& wheel) {
    const bool isSure = wheel.successes < circle.firstSuccessesCount && !player.server.winningCircles;
    return isSure ? whole : std::min(whole, static_cast<int>(circle.defaultChance * whole) + wheel.bonus);
}

bool Wins(ServedTown& server, std::size_t circle, int chance) {
    return server.winningCircles ? circle <= *server.winningCircles
                                 : chance == whole || server.random.Value() * whole < static_cast<float>(chance);
}

bool IsWorn(const PlayerPreset& worn, const Game::RouletteData::EventBonusItem& item) {
    using enum Game::RouletteData::EventBonusItem::Type;
    const PresetWeapon* weapons[] = {&worn.primaryWeapon, &worn.secondaryWeapon};
    switch (item.ItemType()) {
    case HeroSkin:
        return worn.hero.skinId == item.HeroSkinId();
    case Hat:
        return worn.hero.hatId == item.HatId();
    case CollectibleWeapon:
        return std::ranges::count(weapons, item.CollectibleWeaponId(), &PresetWeapon::collectibleId) > 0;
    case WeaponSkin:
        return std::ranges::count(weapons, item.WeaponSkinId(), &PresetWeapon::skinId) > 0;
    default:
        return false; // the club pass counts by itself
    }
}

// By the talents that the hero whom he has played has at home, as nobody has any in a match, and by what he wore, also
// the club pass where it is asked for.
float GrowthOf(ServedPlayer& player, const Game::RouletteData& roulette, std::size_t circle) {
    const Data::HeroId played(player.worn.hero.id);
    const Account::Hero* hero = Goods::Find(player.account.heroes, played);
    const auto talents = hero ? std::vector<int>(hero->talents.begin(), hero->talents.end()) : std::vector<int>();
    float factor = 1;
    for (const auto* talent : Game::Account::GetTalentsModificators(played, talents))
        if (const auto* luck = dynamic_cast<const Game::RouletteChanceIncrementModificator*>(talent);
            luck && static_cast<std::size_t>(luck->Roulette()) == circle)
            factor *= luck->Value();
    for (const Game::RouletteData::EventBonusItem& bonus : roulette.EventBonusItems())
        if (IsWorn(player.worn, bonus))
            factor *= bonus.Multiplier();
    return factor;
}

// What the club pass adds to that, of 1.
float ClubPassBonus(const Game::RouletteData& roulette) {
    using enum Game::RouletteData::EventBonusItem::Type;
    const auto bonus =
        std::ranges::find(roulette.EventBonusItems(), ClubPass, &Game::RouletteData::EventBonusItem::ItemType);
    return bonus == roulette.EventBonusItems().end() ? 0 : std::max(0.f, bonus->Multiplier() - 1);
}

} // namespace

// A circle turns only after the one before it has won. What wins takes energy; what fails is likelier the next time,
// above all after a victory.
std::vector<RouletteResult> Goods::SpinRoulette(ServedPlayer& player, const Game::RouletteData& roulette, bool hasWon,
                                                bool isExtra) {
    using enum RouletteResult::State;
    constexpr int growth = 50'000;
    const auto clubPassBonus = static_cast<int>(growth * ClubPassBonus(roulette));
    const bool hasClubPass = player.account.premiumStatus == Account::PremiumStatus::Active;
    const auto& circles =
        hasClubPass && !roulette.premiumRoulettes.empty() ? roulette.premiumRoulettes : roulette.roulettes;
    std::vector<RouletteResult> results;
    bool mayTurn = true;
    for (const Game::RouletteData::Roulette& circle : circles) {
        ServedProgress::Wheel& wheel = WheelOf(player, roulette, results.size());
        Recover(wheel, circle, player.server.Now());
        const int price = isExtra ? 0 : circle.energyDecrement;
        const bool hasEnergy = circle.maxEnergy - wheel.usedEnergy >= price;
        RouletteResult& result = results.emplace_back();
        const int chance = ChanceOf(player, circle, wheel);
        result.chance = static_cast<std::uint32_t>(chance);
        if (!mayTurn || !hasEnergy) {
            result.state = Ignore;
        } else if (Wins(player.server, results.size(), chance)) {
            result.state = Success;
            ++wheel.successes;
            wheel.bonus = 0;
            wheel.usedEnergy += price;
            result.rewards = Goods::Give(player, {circle.itemsListId});
        } else {
            const auto& coefficients = circle.matchResultCoefficients;
            const float coefficient = coefficients.empty() ? 1 : hasWon ? coefficients.back() : coefficients.front();
            result.state = Fail;
            result.chanceDelta =
                std::min(whole - chance,
                         static_cast<int>(growth * coefficient * GrowthOf(player, roulette, results.size() - 1)));
            wheel.bonus += result.chanceDelta;
            // The pass adds something each time. Who gets it now has its better circles the next time.
            if (hasClubPass)
                wheel.bonus += clubPassBonus;
            const bool isOffered = !hasClubPass && results.size() <= roulette.premiumRoulettes.size();
            const auto& withPass = isOffered ? roulette.premiumRoulettes[results.size() - 1] : circle;
            result.premiumChanceDelta = ChanceOf(player, withPass, wheel) - chance - result.chanceDelta;
            result.chance = static_cast<std::uint32_t>(ChanceOf(player, circle, wheel));
        }
        mayTurn = result.state == Success;
        const double energy = std::max(0.0, circle.maxEnergy - wheel.usedEnergy), units = std::floor(energy);
        result.energy = static_cast<std::uint8_t>(units);
        if (wheel.usedEnergy > 0) // the next one comes back
            result.energyRecoveryTimeout =
                static_cast<std::uint32_t>(std::ceil((units + 1 - energy) * RecoveryOf(circle)));
    }
    return results;
}
