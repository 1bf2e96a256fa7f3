#include "ui/shop/MarathonPopupMessage.h"

#include "account/PassClaims.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "progression/MarathonData.h"
#include "ui/framework/Operation.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/RewardGridScreen.h"

namespace Game::UI {

REFLECT(MarathonPopupMessage, SimplePopupMessage, FIELD(_days), FIELD(_claimButton), FIELD(_timerLabel))

namespace {

const MarathonData* RunningMarathon() {
    const auto& marathon = Account::Instance().ActiveMarathon();
    return marathon ? MarathonIdExtensions::GetData(marathon->marathonId) : nullptr;
}

} // namespace

bool MarathonPopupMessage::CanShow() const {
    return SimplePopupMessage::CanShow() && RunningMarathon();
}

void MarathonPopupMessage::Awake() {
    SimplePopupMessage::Awake();
    _claimButton->onClick.Add(this, &MarathonPopupMessage::Claim);
    Account::OnChanged().Add(this, [this] {
        if (IsVisible())
            UpdateDays();
    });
}

void MarathonPopupMessage::Update() {
    SimplePopupMessage::Update();
    if (!IsVisible() || !RunningMarathon())
        return;
    const int left = Account::Instance().ActiveMarathon()->RewardRemainingTime();
    _claimButton->SetInteractable(left == 0);
    _timerLabel->SetText(left == 0 ? std::string() : Utils::TimeFormatter::Format(left));
}

void MarathonPopupMessage::OnHideRoutineFinish() {
    SimplePopupMessage::OnHideRoutineFinish();
    for (RewardCellView* day : _days)
        day->Hide();
}

void MarathonPopupMessage::UpdateDays() {
    const MarathonData* marathon = RunningMarathon();
    if (!marathon)
        return Hide(false);
    const std::vector<MarathonReward>& rewards = marathon->Rewards();
    const auto claimed = static_cast<std::size_t>(Account::Instance().ActiveMarathon()->claimedRewardsCount);
    for (std::size_t i = 0; i < _days.size(); ++i) {
        if (i >= rewards.size()) {
            _days[i]->Hide();
            continue;
        }
        RewardCellData day = RewardCellData::Of(static_cast<int>(i) + 1, rewards[i].Reward());
        day.label = TextsManager::GetTextFormat("marathon_day", day.key);
        day.isOwned = i < claimed;
        _days[i]->SetData(day, i == claimed);
    }
    _claimButton->GetSceneObject().SetActive(claimed < rewards.size());
}

void MarathonPopupMessage::Claim() {
    const MarathonData* marathon = RunningMarathon();
    if (!marathon || UIManager::Instance()->IsBusy())
        return;
    const auto next = static_cast<std::size_t>(Account::Instance().ActiveMarathon()->claimedRewardsCount);
    const auto rewards = std::make_shared<Account::Rewards>();
    const Operation<Meta::ClaimMarathonRewardsRequest> claim{.done = [marathon, next, rewards] {
        UIManager::Instance()->ActivateKitOpeningScreen(marathon->Rewards()[next].Reward().KitOpeningVisual(),
                                                        KitRewardExtensions::Convert(*rewards), {});
    }};
    claim.Run([=](auto done, auto refused) {
        ClaimMarathonReward(
            Data::MarathonId(marathon->id),
            [=](const Account::Rewards& given) {
                *rewards = given;
                done();
            },
            refused);
    });
}

} // namespace Game::UI
