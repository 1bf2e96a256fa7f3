#include "ui/clan/ClanMissionsTab.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "analytics/RewardAnalytics.h"
#include "content/heroes/HeroData.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/Operation.h"
#include "meta/messages/ClanTradeMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>

namespace Game::UI {

using Engine::Format, Engine::Time;
using MissionState = Meta::ClanMission::State;

REFLECT(ClanMissionScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel),
        FIELD(_missionImage), FIELD(_clanRewardLabel), FIELD(_personalRewardLabel), FIELD(_doubler),
        FIELD(_doublerLabel), FIELD(_clubPass), FIELD(_clubPassLabel), FIELD(_progressBar), FIELD(_progressBarImage),
        FIELD(_progressBarLabel), FIELD(_timerGroup), FIELD(_timerLabel), FIELD(_noOperatorsLabel),
        FIELD(_missionFailedGroup), FIELD(_claimButton), FIELD(_actionButton), FIELD(_actionButtonLabel),
        FIELD(_isNewMissionAlert), FIELD(_border))
REFLECT(ClanMissionsTab, ListScreenTab, FIELD(_timer), FIELD(_missionsDoneGroup))

namespace {

constexpr float pressTime = 0.4f; // seconds

// What each gets who took part.
KitReward PersonalRewardOf(const ClanMissionData& mission) {
    using enum ClanMissionData::PersonalReward;
    constexpr Meta::ItemRarity intels[] = {Meta::ItemRarity::Common, Meta::ItemRarity::Uncommon, Meta::ItemRarity::Rare,
                                           Meta::ItemRarity::Epic, Meta::ItemRarity::Legendary};
    KitReward reward;
    reward.value = mission.PersonalRewardValue();
    if (mission.PersonalRewardType() == SoftCurrency)
        reward.type = Meta::KitRewardType::SoftCurrency;
    else if (mission.PersonalRewardType() == HardCurrency)
        reward.type = Meta::KitRewardType::HardCurrency;
    else {
        reward.type = Meta::KitRewardType::Intels;
        reward.rarity = intels[static_cast<int>(mission.PersonalRewardType()) - static_cast<int>(CommonIntel)];
    }
    return reward;
}

std::string TextOf(const KitReward& reward) {
    return reward.type == Meta::KitRewardType::SoftCurrency ? UIConfig::FormatSoftCurrency(reward.value)
           : reward.type == Meta::KitRewardType::HardCurrency
               ? UIConfig::FormatHardCurrency(reward.value)
               : Configs::IntelVisualConfig::NameOf(reward.value, reward.rarity);
}

} // namespace

int ClanMissionItemData::TimeLeft() const {
    return std::max(0, static_cast<int>(clanMission.completionTime - Time::UtcNow()));
}

int ClanMissionItemData::Progress() const {
    const int start = static_cast<int>(clanMission.progress), required = static_cast<int>(clanMission.requiredProgress);
    const double span = clanMission.completionTime - clanMission.initTime;
    if (clanMission.state != MissionState::HasHeroes || span <= 0)
        return start;
    const double share = (Time::UtcNow() - clanMission.initTime) / span;
    return std::clamp(static_cast<int>(start + share * (required - start)), start, std::max(start, required));
}

void ClanMissionScrollItemView::OnInit() {
    _button->onClick.Add(this, &ClanMissionScrollItemView::OnClick);
}

void ClanMissionScrollItemView::OnDataSet(ClanMissionItemData* data) {
    const ClanMissionData& mission = *data->mission;
    const int doublers = data->clanMission.usedDoublers;
    const KitReward personal = PersonalRewardOf(mission);
    GetSceneObject().name = Format("Mission{0}", mission.Id());
    _nameLabel->SetText(TextsManager::GetText(mission.Name()));
    _missionImage->Load(mission.IconReference());
    _clanRewardLabel->SetText(Format("{0}  {1}  {2}", TextsManager::GetText("clan_screen"), // it needn't be fetched
                                     UIConfig::FormatClanPoints(mission.ClanReward()),
                                     UIConfig::FormatClanCurrency(mission.ClanReward())));
    _personalRewardLabel->SetText(TextOf(personal));
    _doublerLabel->SetText(
        Format("+{0}  +{1}", UIConfig::FormatClanPoints(doublers), UIConfig::FormatClanCurrency(doublers)));
    _clubPassLabel->SetText("+" + TextOf(personal));
    _isWaitingAnimation = false;
    ShowState();
    ShowProgress();
}

void ClanMissionScrollItemView::ShowState() {
    const ClanMissionItemData& data = *Data();
    const MissionState state = data.clanMission.state;
    const bool isRunning = state == MissionState::HasNoHeroes || state == MissionState::HasHeroes;
    _clubPass->SetActive(state == MissionState::Ready && Account::Instance().IsClubPassActive());
    _doubler->SetActive(state == MissionState::Ready && data.clanMission.usedDoublers != 0);
    _progressBar->SetActive(state != MissionState::Ready);
    _timerGroup->SetActive(state == MissionState::HasHeroes);
    _noOperatorsLabel->SetActive(state == MissionState::HasNoHeroes);
    _missionFailedGroup->SetActive(state == MissionState::Failed);
    _claimButton->SetActive(state == MissionState::Ready);
    _actionButton->SetActive(isRunning);
    _actionButtonLabel->SetText(TextsManager::GetText(data.isAllHeroesOnMission ? "clan_mission_return_operators"
                                                                                : "clan_mission_send_operators"));
    _isNewMissionAlert->SetActive(state == MissionState::Ready || (isRunning && Clan::Instance().HasNewClanMissions()));
    _border->SetColor(state == MissionState::Failed ? UIConfig::Instance().redColor : UIConfig::Instance().whiteColor);
}

void ClanMissionScrollItemView::ShowProgress() {
    const ClanMissionItemData& data = *Data();
    const int progress = data.Progress(), required = static_cast<int>(data.clanMission.requiredProgress);
    _lastUpdateTime = Time::UtcNow();
    _progressBarLabel->SetText(Format("{0} / {1}", UIConfig::FormatValueWithCurrencyDelimiter(progress),
                                      UIConfig::FormatClanMissionProgress(required)));
    _progressBarImage->SetFillAmount(required > 0 ? static_cast<float>(progress) / static_cast<float>(required) : 0);
    // Red when all missions end before this one is done.
    const std::string time = Utils::TimeFormatter::Format(data.TimeLeft());
    const bool isTooLong = data.clanMission.state == MissionState::HasHeroes &&
                           data.clanMission.completionTime > Clan::Instance().MissionsExpirationTime();
    _timerLabel->SetText(isTooLong ? Format("<color={0}>{1}</color>", UIConfig::Instance().RedColorHex(), time) : time);
}

void ClanMissionScrollItemView::UpdateView() {
    ClanMissionItemData* data = Data();
    if (!data || data->clanMission.state != MissionState::HasHeroes || Time::UtcNow() - _lastUpdateTime < 1)
        return;
    ShowProgress();
    if (Time::UtcNow() < data->clanMission.completionTime) // whole seconds would end it early
        return;
    data->clanMission.state = data->Progress() >= static_cast<int>(data->clanMission.requiredProgress)
                                  ? MissionState::Ready
                                  : MissionState::Failed;
    ShowState();
    Clan::Instance().GetMyClanMissions(true); // the server knows better
}

void ClanMissionScrollItemView::OnClick() {
    if (!UIManager::Instance()->IsBusy() && !_isWaitingAnimation)
        StartRoutine(Act());
}

Engine::Routine ClanMissionScrollItemView::Act() {
    const int pressed = Data()->mission->Id();
    _isWaitingAnimation = true;
    co_await Engine::Seconds(pressTime);
    _isWaitingAnimation = false;
    // The list may have moved on, or the player.
    const ClanMissionItemData* data = Data();
    if (!data || data->mission->Id() != pressed || UIManager::Instance()->IsBusy())
        co_return;
    if (data->clanMission.state == MissionState::Ready)
        ClaimMissionReward(*data->mission);
    else if (data->clanMission.state == MissionState::HasNoHeroes || data->clanMission.state == MissionState::HasHeroes)
        UIManager::Instance()->ActivateClanMissionsSelectHeroTab(*data->mission);
}

void ClanMissionScrollItemView::ClaimMissionReward(const ClanMissionData& mission) {
    const auto claimed = [&mission] {
        const float factor =
            Account::Instance().IsClubPassActive() ? ClansConfig::Instance().clubPassClanMissionRewardMult : 1;
        KitReward reward = PersonalRewardOf(mission);
        reward.value = static_cast<int>(static_cast<float>(reward.value) * factor);
        Report("ClaimClanMissionReward", {{"missionId", mission.Id()}});
        Utils::Analitycs::RewardAnalytics::LogRewards({reward}, "ClanMission", {{"questId", mission.Id()}});
        UIManager::Instance()->ActivateKitOpeningScreen(
            PlayerProgressionConfig::Instance().LevelupReward().kitOpeningVisual, {reward},
            [] { UIManager::Instance()->GoBack(); });
    };
    Operation<Meta::ClaimClanMissionRewardRequest>{.isWaitingHeard = true, .done = claimed}.Run(
        [id = mission.Id()](auto done, auto refused) {
            ClanRequests::Instance().ClaimClanMissionReward(id, done, refused);
        });
}

void ClanMissionsTab::Enable(const EnableSate& state) {
    HandleDataChanged();
    OnClanChanged();
    Clan::Instance().ResetGetMyClanMissionsTime();
}

void ClanMissionsTab::Disable() {
    Clan::Instance().MarkClanMissionsAsNotNew();
}

std::vector<ScrollRecord> ClanMissionsTab::GetItemsData() {
    const std::vector<HeroData*> heroes = Account::Instance().GetAllUnlockedHeroes();
    const bool isAllHeroesOnMission = std::ranges::all_of(heroes, [](const HeroData* hero) {
        return hero->ActualAccountData().missionState == HeroData::MissionState::Mission;
    });
    // The ready ones first, those that failed last.
    std::vector<ClanMissionItemData> missions;
    for (const MissionState shown : {MissionState::Ready, MissionState::HasHeroes, MissionState::Failed})
        for (const Clan::ClanMission& mission : Clan::Instance().Missions()) {
            const MissionState place =
                mission.state == MissionState::HasNoHeroes ? MissionState::HasHeroes : mission.state;
            const auto* data = ClanMissionsPoolsDataCollection::Instance().GetClanMission(mission.id);
            if (!data || place != shown)
                continue;
            ClanMissionItemData& item = missions.emplace_back();
            item.mission = data;
            item.clanMission = mission;
            item.isAllHeroesOnMission = isAllHeroesOnMission;
        }
    return ScrollRecord::ListOf(missions);
}

void ClanMissionsTab::UpdateTimer() const {
    const auto left = static_cast<std::int64_t>(Clan::Instance().MissionsExpirationTime() - Time::UtcNow());
    if (left > 0)
        _timer->SetData(left);
    else
        _timer->SetData(0, FormattedTimer::FormatType::Duration); // none, rather than a last minute
}

void ClanMissionsTab::UpdateTab() {
    if (!Enabled())
        return;
    Clan& clan = Clan::Instance();
    if (clan.MissionsExpirationTime() > Time::UtcNow())
        _isClanMissionsRequested = false;
    else if (!std::exchange(_isClanMissionsRequested, true))
        clan.GetMyClanMissions(true);
    clan.GetMyClanMissions(false);
}

void ClanMissionsTab::OnClanChanged() {
    if (!Enabled())
        return;
    HandleDataChanged();
    _missionsDoneGroup->SetActive(ItemsData().empty());
}

} // namespace Game::UI
