#include "ui/progress/EventStanding.h"

#include "account/Account.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/EventViews.h"
#include "ui/progress/Leaderboard.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

namespace Game::UI {

REFLECT(PositionInEventTopView, Engine::NoBase, FIELD(positionInRating), FIELD(riseArrow), FIELD(fallArrow))
REFLECT(EventLeaderboardStatusView, AbstractScreenView, FIELD(_content), FIELD(_button), FIELD(_positionInEventTopView),
        FIELD(_timer))
REFLECT(EventLeaderboardBannerSubview, AbstractScreenView, FIELD(_content), FIELD(_button), FIELD(_titleLabel),
        FIELD(_descriptionLabel), FIELD(_timer), FIELD(_pasitionsInRatingGroup), FIELD(_positionInEventTopView),
        FIELD(_readyToClaimGroup), FIELD(_unlockDependencyGroup), FIELD(_unlockDependencyLabel))

namespace {

// That of the event that runs now; null when it has none.
const Schedule::Entry* CompetitionOfEvent() {
    const Schedule::Entry* entry =
        ScheduleConfig::Instance().GetCurrentEntry<EventCompetitionData>(Schedule::EntryFilter::MinRating);
    const auto* competition = entry ? dynamic_cast<const EventCompetitionData*>(entry->Schedulable()) : nullptr;
    const EventData* event = EventData::CurrentInstance();
    return competition && event->IsValid() && competition->EventData() == event ? entry : nullptr;
}

} // namespace

void PositionInEventTopView::UpdateView(Data::CompetitionDataId competition) const {
    using Container = PositionInCompetitionLeaderboardContainer;
    Container::GetPositionInEventTop(
        competition,
        [label = Engine::Ref(positionInRating), rise = riseArrow, fall = fallArrow](const auto& place) {
            if (!label)
                return;
            const int before = place.prevInTopPosition, now = place.positionInTop;
            label->SetText(now > 0 ? TextsManager::GetTextFormat("event_place", now)
                                   : TextsManager::GetText("event_place_none"));
            rise->SetActive(before > 0 && now > 0 && now < before);
            fall->SetActive(before > 0 && now > before);
        },
        {}, true);
}

void EventLeaderboardStatusView::OnInit(IViewRoot* topParent) {
    _button->onClick.Add(this, [] {
        UIManager::ProcessAfterConnectionCheck(
            [] { UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::EventTab); }, {}, true);
    });
}

void EventLeaderboardStatusView::OnDataChanged() {
    const Schedule::Entry* entry =
        EventData::CurrentInstance()->IsValid()
            ? EventLeaderbordView::GetCompetitionEntry(Meta::ParticipantType::Player, Schedule::EntryFilter::MinRating)
            : nullptr;
    _content->SetActive(entry);
    if (!entry)
        return;
    _endTimestamp = entry->EndTimestamp();
    _positionInEventTopView.UpdateView(Data::CompetitionDataId(entry->SchedulableId()));
}

void EventLeaderboardStatusView::OnParentUpdate() {
    _timer->SetData(Meta::ServerTime::GetRemainingSeconds(_endTimestamp));
}

void EventLeaderboardBannerSubview::OnInit(IViewRoot* topParent) {
    _button->onClick.Add(this, &EventLeaderboardBannerSubview::OnClick);
}

void EventLeaderboardBannerSubview::OnDataChanged() {
    const Schedule::Entry* entry = CompetitionOfEvent();
    _competition = entry ? dynamic_cast<const EventCompetitionData*>(entry->Schedulable()) : nullptr;
    _content->SetActive(_competition);
    if (!_competition)
        return;
    _endTimestamp = entry->EndTimestamp();
    _unlocked = Account::Instance().MaxReachedRating() >= entry->MinRating();
    const bool isReady = _unlocked && AlertManager::HasAlert<EventBannerAlert>(_competition->EventData()->EventId());
    _titleLabel->SetText(_competition->Look().NameString());
    _titleLabel->SetColor(_competition->Look().GeneralColor());
    _descriptionLabel->SetText(_competition->Look().CompetitionDescriptionString());
    _readyToClaimGroup->SetActive(isReady);
    _pasitionsInRatingGroup->SetActive(_unlocked && !isReady);
    _unlockDependencyGroup->SetActive(!_unlocked);
    if (!_unlocked)
        _unlockDependencyLabel->SetText(TextsManager::GetTextFormat(
            "dialog_message_screen_rating_dependency", UIConfig::FormatValueWithCurrencyDelimiter(entry->MinRating()),
            UIConfig::Instance().GoldColorHex()));
    else if (!isReady)
        _positionInEventTopView.UpdateView(_competition->CompetitionDataId());
}

void EventLeaderboardBannerSubview::OnParentUpdate() {
    _timer->SetData(Meta::ServerTime::GetRemainingSeconds(_endTimestamp));
}

void EventLeaderboardBannerSubview::OnClick() {
    if (!_competition || UIManager::Instance()->IsBusy())
        return;
    if (_unlocked)
        _competition->OnBannerClick();
    else
        Popups().Refuse(_unlockDependencyLabel->GetText());
}

} // namespace Game::UI
