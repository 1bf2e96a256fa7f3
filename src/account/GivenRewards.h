#pragma once

#include <memory>
#include <string>

namespace Game {

// What claimed rewards gave. The account only says that one was claimed. Whether it gave itself or, because the player
// had it already, what comes in its place, can't be told from what he owns by now; this device remembers it.
class GivenRewards {
public:
    enum class Track { BattlePass, ClanPass, RewardPass, Marathon, VipShop, Gacha, Quest, ZombieFloor };
    struct Place {
        std::string Key() const;

        Track track{};
        int id = 0; // of the pass, the shop, the kit or the quest
        int level = 0;
        int row = 0;
        bool isExtraLevel = false;
    };

    // Before it is claimed, as the answer may get lost.
    static void Remember(const Place& place, bool isAlternative);
    static bool WasAlternative(const Place& place);

    // The claimed reward, as it was given.
    template <class T>
    static std::shared_ptr<const T> Find(const T& reward, const Place& place) {
        auto given = std::make_shared<T>(reward);
        given->Settle(WasAlternative(place));
        return given;
    }
};

} // namespace Game
