#pragma once

#include "meta/messages/CompetitionRecords.h"
#include "progression/schedule/AbstractTimer.h"

namespace Game {

// To a time that the account knows, on the device's clock.
class AccountTimer : public AbstractTimer {
    REFLECTED(AccountTimer)

protected:
    void OnInit() override;
    virtual double NextTime() const = 0;
};

class RandomAdsTimer : public AccountTimer {
    REFLECTED(RandomAdsTimer)

    double NextTime() const override;
};

class HeroShardsAdsTimer : public AccountTimer {
    REFLECTED(HeroShardsAdsTimer)

    double NextTime() const override;
};

class PeriodicRewardTimer : public AccountTimer {
    REFLECTED(PeriodicRewardTimer)

    double NextTime() const override;
};

class ZombieModeFreePassTimer : public AccountTimer {
    REFLECTED(ZombieModeFreePassTimer)

    double NextTime() const override;
};

// To the end of the running competition of players or of clans, and a little longer.
class ActiveEventCompetitionTimer : public AbstractTimer {
    REFLECTED(ActiveEventCompetitionTimer)

protected:
    std::int32_t GetCurrentTime() const override;
    void OnInit() override;

private:
    void Actualize();

    Meta::ParticipantType _participantType = Meta::ParticipantType::Player;
    std::int32_t _timerDelay = 1; // seconds
};

// To the end of whatever record of a kind is on.
class CurrentShedulableAbstractDataTimer : public AbstractTimer {
    REFLECTED(CurrentShedulableAbstractDataTimer)

protected:
    std::int32_t GetCurrentTime() const override;
    template <class T>
    void Follow();
};

class CurrentRewardPassTimer : public CurrentShedulableAbstractDataTimer {
    REFLECTED(CurrentRewardPassTimer)

protected:
    void OnInit() override;
};

class CurrentRewardSquareTimer : public CurrentShedulableAbstractDataTimer {
    REFLECTED(CurrentRewardSquareTimer)

protected:
    void OnInit() override;
};

class CurrentVipShopTimer : public CurrentShedulableAbstractDataTimer {
    REFLECTED(CurrentVipShopTimer)

protected:
    void OnInit() override;
};

} // namespace Game
