#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/base/Event.h"
#include "guide/AlertGenerator.h"
#include "guide/AlertManager.h"
#include "meta/messages/ClanSaleRecords.h"
#include "progression/schedule/AbstractTimer.h"
#include "shop/products/Kits.h"

#include <optional>

namespace Game {

class ClanSaleData;

// How the sale of the player's clan goes, as the server last told it.
class ActiveClanSaleState : public Utils::ConfigSingleton<ActiveClanSaleState> {
    REFLECTED(ActiveClanSaleState)

public:
    void Init(std::optional<Meta::ClanSaleState> state);
    const std::optional<Meta::ClanSaleState>& CurrentState() const { return _currentState; }

    // The sale itself: none, 0 and false while there is none.
    bool IsActive() const { return ActiveSaleId().IsValidValue() && TimeLeft() > 0; }
    Data::ClanSaleId ActiveSaleId() const { return Sale().clanSaleId; }
    Data::PPID ActiveClanSaleKitId() const { return Sale().kitId.value_or(Data::PPID()); } // that the player bought
    bool HasParticipated() const { return ActiveClanSaleKitId().IsValidValue(); }
    int ParticipantsCount() const { return Sale().participantCount; }
    std::int32_t EndTime() const { return static_cast<std::int32_t>(Sale().endTime); }
    int TimeLeft() const; // seconds
    bool RewardIsTaken() const { return Sale().isGiftClaimed; }

    // What the clan and the player did.
    int FinishedSalesCount() const { return _currentState ? _currentState->activeClanStatus.finishedSalesCount : 0; }
    int RequestersCount() const { return _currentState ? _currentState->activeClanStatus.requestersCount : 0; }
    bool HasRequested() const { return _currentState && _currentState->activeClanStatus.hasRequested; }
    int ParticipationCount() const { return _currentState ? _currentState->participationCount : 0; }

    Engine::Event<> OnChanged;

private:
    const Meta::ClanSaleState::ClanSale& Sale() const;

    std::optional<Meta::ClanSaleState> _currentState;
};

// To the end of the running sale, and a little longer, so that the sale is over once it is ready.
class ActiveClanSaleTimer : public AbstractTimer {
    REFLECTED(ActiveClanSaleTimer)

protected:
    std::int32_t GetCurrentTime() const override;
    void OnInit() override;

private:
    std::int32_t _timerDelay = 1; // seconds
};

// A kit that only the running sale offers.
class ClanSaleKit : public AbstractKit {
    REFLECTED(ClanSaleKit)

public:
    // Only for the kit that stands for the whole sale in the shop.
    bool Enabled() const override;
    // Each member may buy one of them.
    bool IsForSale() const override { return !ActiveClanSaleState::Instance().HasParticipated(); }
    // Null while no sale runs.
    const ClanSaleData* ActiveClanSaleData() const;
    void Buy(const PurchaseOrder& order) const override;
};

namespace UI {

// A sale that the clan can start, or one that has begun.
class ClanSaleAlert : public AbstractAlert {
    REFLECTED(ClanSaleAlert)

public:
    void Deactivate() const override;
};

} // namespace UI

class ClanSaleAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(ClanSaleAlertGenerator)

public:
    void GenerateAlerts() override;

protected:
    void OnInit() override;

private:
    ActiveClanSaleState* _activeClanSaleState = nullptr; // patches name it, but there is only one
};

} // namespace Game
