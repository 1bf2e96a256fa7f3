/*
 * Names the fields of a player's progress for reflection and puts together what others see of him.
 * Info draws on his account, his clan and his passes, and takes his status from IsThere, IsBusy
 * and a running search. The status is worked out anew at each call, so it can change merely
 * because time passes.
 */
#include "servers/meta/data/ServedPlayer.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "engine/reflect/Reflect.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedTown.h"

#include <algorithm>

using namespace Meta;

// Reflection knows only the members listed in these lines, so a new one has to be added here to
// take part.
REFLECT(ServedProgress::Waits, Engine::NoBase, FIELD(at), FIELD(countdowns), FIELD(offers), FIELD(goods),
        FIELD(piggyBank), FIELD(marathonDay))
REFLECT(ServedProgress::Wheel, Engine::NoBase, FIELD(roulette), FIELD(circle), FIELD(successes), FIELD(bonus),
        FIELD(usedEnergy), FIELD(energyAsOf))
REFLECT(ServedProgress::BadgeCounter, Engine::NoBase, FIELD(id), FIELD(value))
REFLECT(ServedProgress::HeroKills, Engine::NoBase, FIELD(quest), FIELD(hero), FIELD(kills))
REFLECT(ServedProgress::Offer, Engine::NoBase, FIELD(id), FIELD(notBefore))
REFLECT(Due, Engine::NoBase, FIELD(thing), FIELD(list), FIELD(instead), FIELD(shown))
REFLECT(ServedProgress::Over, Engine::NoBase, FIELD(entryId), FIELD(startTimestamp), FIELD(before), FIELD(after),
        FIELD(messages))
REFLECT(ServedProgress::Mailed, Engine::NoBase, FIELD(id), FIELD(dues))
REFLECT(ServedProgress, Engine::NoBase, FIELD(runs), FIELD(over), FIELD(mailed), FIELD(earlier), FIELD(isSeasonPaid),
        FIELD(wheels), FIELD(badgeCounters), FIELD(heroKills), FIELD(offers), FIELD(trainingDay), FIELD(paidTrainings),
        FIELD(paidTrainingIds), FIELD(kickDay), FIELD(kicks), FIELD(playedLevels), FIELD(unasked),
        FIELD(piggyBanksAway))
REFLECT(ServedPlayer::Competition::ForClan, Engine::NoBase, FIELD(id), FIELD(points))
REFLECT(ServedPlayer::Competition, Engine::NoBase, FIELD(points), FIELD(claimedMilestones), FIELD(clans), FIELD(isPaid))

Due::Due(const Game::Reward& reward) : list(Goods::ListOf(reward, false)), instead(Goods::ListOf(reward, true)) {}

AccountInfo ServedPlayer::Info() const {
    // Without a clan, avatar data or a matching frame, the fields concerned keep their initial
    // values.
    AccountInfo info;
    info.playerId = account.playerId;
    if (clan) {
        info.tag = clan->clan.clanInfo.tag;
        info.tagColor = clan->clan.clanInfo.tagColor;
    }
    info.name = account.name;
    info.experience = account.experience;
    info.rating = static_cast<std::uint16_t>(account.rating);
    info.countryCode = account.countryCode;
    info.avatarId = account.avatarId;
    if (const Game::AvatarData* avatar = Game::AvatarIdExtensions::GetData(account.avatarId))
        for (const Account::AvatarFrame& frame : account.avatarFrames)
            if (frame.id == avatar->frameId) {
                info.avatarFrameLevel = frame.level;
                info.avatarFrameGrade = frame.grade;
            }
    using enum AccountInfo::PlayerStatus;
    // The order decides: whoever isn't there is Offline even while a match still holds him.
    // WatchingAd stands for everyone else who plays, is busy or searches.
    info.playerStatus = !IsThere() ? Offline : IsBusy() || search ? WatchingAd : Online;
    info.hasZombieModePass = Zombies::HasPass(*this);
    return info;
}

std::uint32_t ServedPlayer::MatchesPlayed() const {
    return account.matchesCount;
}

bool ServedPlayer::IsAwaited() const {
    constexpr double patience = 15; // seconds
    // 0 means that he hasn't gone. Gone at 1000, he is awaited up to and including 1015.
    return goneAt == 0 || server.Now() - goneAt <= patience;
}

bool ServedPlayer::IsBusy() const {
    const ServedMatch* match = server.MatchOf(*this);
    // Whoever has left no longer counts as playing, though the match is still found for him;
    // busyUntil can keep him busy all the same.
    const bool isPlaying = match && !match->left.contains(account.playerId);
    return isPlaying || server.Now() < busyUntil;
}

bool Zombies::HasPass(const ServedPlayer& player) {
    return CountPasses(player.account) > 0;
}

std::uint8_t Zombies::CountPasses(const Account& account) {
    // The limit applies before the cast to a byte: 254 bought and the free one still give 255,
    // while one more would wrap to 0 and look like no pass.
    constexpr int most = 255;
    const Account::ZombieMode& mode = account.zombieMode;
    return static_cast<std::uint8_t>(std::min(most, mode.passes + (mode.secondsUntilFreePass == 0 ? 1 : 0)));
}
