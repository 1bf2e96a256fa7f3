#pragma once

#include "guide/AlertGenerator.h"
#include "guide/Alerts.h"

namespace Game {

class AbstractTimer;
class EventData;

namespace UI {

// A quest of the event's screen is done.
class EventScreenQuestsAlert : public AbstractAlert {
    REFLECTED(EventScreenQuestsAlert)

public:
    explicit EventScreenQuestsAlert(Data::QuestsPoolId poolId) : poolId(poolId) {}
    bool CompareData(Data::QuestsPoolId id) const { return id == poolId; }

    const Data::QuestsPoolId poolId;
};

class EasterRewardAlert : public EventBannerAlert {
    REFLECTED(EasterRewardAlert)
    using EventBannerAlert::EventBannerAlert;
};

class RewardPassAlert : public AbstractAlert {
    REFLECTED(RewardPassAlert)
};

// A free cell of the square.
class RewardSquareAlert : public AbstractAlert {
    REFLECTED(RewardSquareAlert)
};

// The square is complete and opens its pass.
class RewardSquareSpecialAlert : public AbstractAlert {
    REFLECTED(RewardSquareSpecialAlert)

public:
    explicit RewardSquareSpecialAlert(std::string prefsKey) : prefsKey(std::move(prefsKey)) {}
    void Deactivate() const override;

    const std::string prefsKey; // set once it was seen
};

class PeriodicRewardAlert : public AbstractAlert {
    REFLECTED(PeriodicRewardAlert)
};

// New ways into the zombie mode.
class ZombieModePassesAlert : public AbstractAlert {
    REFLECTED(ZombieModePassesAlert)

public:
    void Deactivate() const override;
};

// An answer to the player's question.
class SupportAlert : public AbstractAlert {
    REFLECTED(SupportAlert)

public:
    void Deactivate() const override;
};

} // namespace UI

// Finds news while its event is on and the player is logged in.
class AbstractEventAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(AbstractEventAlertGenerator)

public:
    void GenerateAlerts() override;

protected:
    virtual void GenerateEventAlerts() = 0;
    // The event is the one that the player sees.
    bool IsEventOn() const;

    EventData* _eventData = nullptr;
};

namespace UI {

// A bonus for what was spent can be claimed.
class CurrencySpentRewardEventAlertGenerator : public AbstractEventAlertGenerator {
    REFLECTED(CurrencySpentRewardEventAlertGenerator)

protected:
    void GenerateEventAlerts() override;
};

} // namespace UI

class EventScreenQuestsAlertGenerator : public AbstractEventAlertGenerator {
    REFLECTED(EventScreenQuestsAlertGenerator)

protected:
    void GenerateEventAlerts() override;

private:
    std::vector<Data::QuestsPoolId> _questPools;
};

class EasterEventAlertGenerator : public AbstractEventAlertGenerator {
    REFLECTED(EasterEventAlertGenerator)

protected:
    void GenerateEventAlerts() override;

private:
    bool HasReward() const;
};

class DanceBattleAlertGenerator : public AbstractEventAlertGenerator {
    REFLECTED(DanceBattleAlertGenerator)

public:
    bool HasReadyBannerRewards() const;

protected:
    void GenerateEventAlerts() override;
};

class RewardPassAlertGenerator : public AbstractEventAlertGenerator {
    REFLECTED(RewardPassAlertGenerator)

protected:
    void GenerateEventAlerts() override;

private:
    Data::RewardPassDataId _rewardPassId;
};

class RewardSquareAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(RewardSquareAlertGenerator)

public:
    static bool HasAlert();
    void GenerateAlerts() override;
};

class RewardSquareSpecialAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(RewardSquareSpecialAlertGenerator)

public:
    void GenerateAlerts() override;
};

// The reward that comes again and again.
class PeriodicRewardAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(PeriodicRewardAlertGenerator)

public:
    void GenerateAlerts() override;

protected:
    void OnInit() override;

private:
    AbstractTimer* _periodicRewardTimer = nullptr;
};

class ZombieModePassesAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(ZombieModePassesAlertGenerator)

public:
    void GenerateAlerts() override;
    static void SaveActualNumberOfPasses();

protected:
    void OnInit() override;

private:
    AbstractTimer* _zombieModeFreePassTimer = nullptr;
};

class SupportAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(SupportAlertGenerator)

public:
    void GenerateAlerts() override;
};

// Nothing tells of chats, so it finds nothing.
class ChatAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(ChatAlertGenerator)

public:
    void GenerateAlerts() override {}
};

} // namespace Game
