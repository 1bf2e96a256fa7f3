/*
 * Asks the server for a competition's ranking, turns the answer into rows of players or clans, and
 * draws them in a scrolled list. Actualize sends the request, PlacesOf converts the answer, and
 * SetPlaces numbers the rows or puts gaps between them and hands them to the scroll content, whose
 * items draw themselves in OnDataSet. The last request is kept in _renew, so that a change of
 * points can repeat it, and the scroll position in _leftAt, which also decides whether old rows
 * stay while new ones are awaited. The player's own places are kept apart in knownPlaces, which a
 * freshly loaded table corrects.
 */
#include "ui/progress/Leaderboard.h"

#include "account/PlayerLocal.h"
#include "account/ServiceActions.h"
#include "config/ids/IdExtensions.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/messages/LeaderboardMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/AccountInfoExtensions.h"
#include "ui/clan/ClanActions.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/PinnedItemView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(EventLeaderboardElement, AbstractInfiniteScrollItemView, FIELD(_contentGroup), FIELD(_dividerGroup),
        FIELD(_dividerHeight), FIELD(_positionImage), FIELD(_positionSprites), FIELD(_positionLabel), FIELD(_riseArrow),
        FIELD(_fallArrow), FIELD(_avatarView), FIELD(_clanIcon), FIELD(_flagImage), FIELD(_nameLabel),
        FIELD(_levelLabel), FIELD(_eventPointsLabel), FIELD(_eventPointsImage), FIELD(_button), FIELD(_backImage),
        FIELD(_border), FIELD(_backColorEven), FIELD(_backColorOdd), FIELD(_backColorLocal))
REFLECT(CompetitionLeaderboardView, AbstractScreenView, FIELD(_scrollContent), FIELD(_localElement), FIELD(_emptyGroup),
        FIELD(_countsPlaces))

namespace {

// By the competition's id.
constinit const PlayerLocal<std::map<int, PositionInCompetitionLeaderboardContainer::ContainedData>> knownPlaces;

} // namespace

// A gap has neither player nor clan, so it is never local.
bool LeaderboardPlace::IsLocal() const {
    return (player && AccountInfoExtensions::IsLocal(*player)) || (clan && ClanPreviewInfoExtensions::IsLocal(*clan));
}

// A gap keeps the full width but takes the height of the divider. A record that holds no place
// falls back to the ordinary size.
Engine::Vector2 EventLeaderboardElement::GetSize(const ScrollRecord& record) const {
    const Engine::Vector2 size = InfiniteScrollItemView::GetSize(record);
    const auto* place = record.As<const LeaderboardPlace>();
    return place && place->IsGap() ? Engine::Vector2{size.x, _dividerHeight} : size;
}

void EventLeaderboardElement::OnInit() {
    _button->onClick.Add(this, &EventLeaderboardElement::OnClick);
}

// Gives back the picture that ShowPoints may have loaded by its reference.
void EventLeaderboardElement::OnCanvasDisabled() {
    _eventPointsImage->Unload();
}

// A view shows one row after another, so whatever an earlier row switched on has to be set here
// again, even if only to off.
void EventLeaderboardElement::OnDataSet(const LeaderboardPlace* place) {
    if (!place)
        return;
    _contentGroup->SetActive(!place->IsGap());
    _dividerGroup->SetActive(place->IsGap());
    // Going on with a gap would reach ShowClan with an empty clan.
    if (place->IsGap())
        return;
    const bool isLocal = place->IsLocal();
    // The stripes follow the place and not the row's index: 3 and 57 on both sides of a gap are
    // both odd and look the same. The local colour goes before either.
    _backImage->SetColor(isLocal ? _backColorLocal : place->place % 2 == 0 ? _backColorEven : _backColorOdd);
    _border->SetEnabled(isLocal);
    _button->SetInteractable(place->clan && !isLocal); // of players there is no more to see
    ShowPlace(*place);
    ShowPoints(*place);
    _avatarView->SetObjectActive(place->player.has_value());
    _clanIcon->SetObjectActive(place->clan.has_value());
    if (place->player)
        ShowPlayer(*place->player);
    else
        ShowClan(*place->clan);
    UpdateFontAndColor(*place);
}

// The player's own row is bold and gold throughout, even where the currency has a colour for its
// numbers.
void EventLeaderboardElement::UpdateFontAndColor(const LeaderboardPlace& place) {
    const UIConfig& look = UIConfig::Instance();
    const bool isLocal = place.IsLocal();
    for (CustomText* label : {_positionLabel, _nameLabel, _eventPointsLabel}) {
        label->SetFont(isLocal ? look.fontBold : look.fontRegular);
        label->SetColor(isLocal ? look.goldColor : look.whiteColor);
    }
    // Has to follow the loop, which would paint the points white again.
    if (place.currency && !isLocal)
        _eventPointsLabel->SetColor(place.currency->CurrencyNumbersColor());
}

void EventLeaderboardElement::ShowPlace(const LeaderboardPlace& place) {
    // With three sprites, place 3 gives index 2 and a medal, while place 4 gives index 3 and is
    // written as a number. A place of 0 wraps round to a huge index, so it is written as well and
    // never reads outside the list.
    const auto medal = static_cast<std::size_t>(place.place - 1);
    _positionImage->Show(medal < _positionSprites.size() ? _positionSprites[medal] : nullptr);
    _positionLabel->SetText(medal < _positionSprites.size() ? "" : std::to_string(place.place));
    // Both arrows are set each time, so that neither is left over from another row. Actualize
    // gives a status to the player's own row alone.
    _riseArrow->SetActive(place.status == Competition::PositionStatus::Rise);
    _fallArrow->SetActive(place.status == Competition::PositionStatus::Fall);
}

// The picture comes from the currency if there is one, else from the row itself. Where neither has
// a valid key, the icon loaded beforehand is shown.
void EventLeaderboardElement::ShowPoints(const LeaderboardPlace& place) {
    const Engine::AssetReference& picture = place.currency ? place.currency->PointsSprite() : place.picture;
    const bool hasSign = place.currency && !picture.RuntimeKeyIsValid(); // in the text, for want of a picture
    _eventPointsLabel->SetText(hasSign ? place.currency->FormatCustomCurrency(place.points)
                                       : UIConfig::FormatValueWithCurrencyDelimiter(place.points));
    if (picture.RuntimeKeyIsValid())
        _eventPointsImage->Load(picture);
    else
        _eventPointsImage->Show(place.icon);
    // White undoes the tint that a row with a currency may have left on the same image.
    _eventPointsImage->GetComponent<Engine::UIImage>()->SetColor(place.currency ? place.currency->CurrencyColor()
                                                                                : Engine::Color::White());
}

// A country that isn't known leaves the flag empty instead of keeping the one of an earlier row.
void EventLeaderboardElement::ShowPlayer(const Meta::AccountInfo& player) {
    const CountryCodes::LocalizationData* country = AccountInfoExtensions::LocalizationData(player);
    _flagImage->Show(country ? country->flagSprite : nullptr);
    _nameLabel->SetText(AccountInfoExtensions::Name(player));
    _levelLabel->SetText(
        Engine::Format("{0} {1}", TextsManager::GetText("gameresults_level"), AccountInfoExtensions::Level(player)));
    _avatarView->SetData(player, false);
}

void EventLeaderboardElement::ShowClan(const Meta::ClanPreviewInfo& clan) {
    _flagImage->Show(ClanPreviewInfoExtensions::GetFlagSprite(clan));
    _clanIcon->Show(ClanPreviewInfoExtensions::GetIconSprite(clan));
    // The same view may have shown a player's level before.
    _levelLabel->SetText("");
    _nameLabel->SetText(ClanPreviewInfoExtensions::GetFormattedName(clan));
}

void EventLeaderboardElement::OnClick() {
    // The data is looked at again at the time of the click, since the view may by then hold
    // another row or none. While the interface is busy the click is dropped.
    if (Data() && Data()->clan && !UIManager::Instance()->IsBusy())
        ClanActions::ViewClan(Data()->clan->clanId, false);
}

// The player's new points change the table, too. Without any he is told when everybody begins anew.
void CompetitionLeaderboardView::OnInit(IViewRoot* topParent) {
    Competition::CompetitionsHelper::Instance().OnChanged.Add(this, [this](const Meta::CompetitionState& state) {
        // If the table was asked for at 120 points, news of 150 asks again and news of 120 does
        // nothing. The table of an earlier run isn't touched by new points, only by a fall to 0.
        // _points isn't set here: the Actualize within _renew does that.
        if (ParentIsEnabled() && state.competitionId == _competition &&
            (state.points == 0 || (_isOfThisRun && static_cast<int>(state.points) != _points)))
            Renew(_renew);
    });
}

// Keeps the server's order, players before clans. Without data for the competition the rows are
// still made, but with plain points and no picture. The currency is only pointed to, so it must
// outlive the rows.
static std::vector<LeaderboardPlace> PlacesOf(const Meta::GetCompetitionLeaderboardRequest::Response& response,
                                              const AbstractCompetitionData* data) {
    std::vector<LeaderboardPlace> places;
    // The returned reference holds only until the next row is added, as the vector may move. So
    // the callers use it at once.
    const auto add = [&](const auto& participant) -> LeaderboardPlace& {
        LeaderboardPlace& place = places.emplace_back();
        place.place = static_cast<int>(participant.rank);
        place.points = static_cast<std::int64_t>(participant.points);
        place.currency = data ? data->Look().CustomCurrencyVisuals() : nullptr;
        if (data)
            place.picture = data->Look().rewardIconImageAssetReference;
        return place;
    };
    for (const Meta::PlayerParticipant& participant : response.playerSortedLeaderboard)
        add(participant).player = participant.accountInfo;
    for (const Meta::ClanParticipant& participant : response.clanSortedLeaderboard)
        add(participant).clan = participant.clanPreviewInfo;
    return places;
}

// Remembers what is asked for before asking, because the handler in OnInit compares later news
// with it. The rows are in place before success is called.
void CompetitionLeaderboardView::Actualize(Data::CompetitionDataId competition, Request::LeaderboardType type,
                                           const Engine::Action<>& success, const Engine::Action<>& failure) {
    // With no connection at all the table is shown as empty, and neither success nor failure is
    // called.
    if (!Meta::ServerConnection::HasInstance()) {
        SetPlaces({});
        return Popups().ShowConnectToChangeAccountMessage();
    }
    // Whatever opens instead would close the message.
    const auto failed = [failure](Engine::Action<> say) {
        return [failure, say] {
            failure();
            say();
        };
    };
    // The answer may come when the view is gone, hence the reference that is tested first.
    const auto show = [self = Engine::Ref(this), competition, type](const Request::Response& response) {
        if (!self)
            return;
        const AbstractCompetitionData* data = CompetitionDataIdExtensions::GetData(competition);
        if (data)
            data->MarkWelcomeMessageAsShown(); // who has found it needs no welcome
        // The hall of fame tells of an earlier run.
        auto* own = type == Request::LeaderboardType::Default
                        ? Competition::CompetitionsHelper::Instance().TryToGetActualCompetitionInfo(competition)
                        : nullptr;
        std::vector<LeaderboardPlace> places = PlacesOf(response, data);
        int ownPlace = 0;
        // In a table of clans the local row is that of the player's clan, so ownPlace is then the
        // clan's. It stays 0 if no row is local.
        for (LeaderboardPlace& place : places)
            if (place.IsLocal()) {
                ownPlace = place.place;
                if (own && own->positionInfo.position != ownPlace) // others have played meanwhile
                    own->SetPosition(ownPlace);
                // Read after SetPosition, so that a status changed by the new place is the one
                // shown.
                place.status = own ? own->positionInfo.status : Competition::PositionStatus::None;
            }
        // A place from an earlier run would pass for the present one here, so only the current
        // table may correct it.
        if (type == Request::LeaderboardType::Default)
            PositionInCompetitionLeaderboardContainer::OverrideContainedDataPosition(competition, ownPlace);
        self->SetPlaces(std::move(places));
    };
    _competition = competition;
    _isOfThisRun = type == Request::LeaderboardType::Default;
    const auto* info = Competition::CompetitionsHelper::Instance().GetCompetitionInfo(competition, false);
    _points = info ? info->Points() : 0;
    // Each run assigns _renew anew, which is why Renew works on a copy of its own.
    _renew = [=, this] {
        Actualize(competition, type, success, failure);
    };
    AskFor(
        Operation<Request>{
            .waiting = "ratings_table_getting_tables",
            .done = success,
            .refusals = {{Request::ResponseType::CompetitionNotAvailable,
                          failed(Say("dialog_message_competition_not_available"))}},
            .otherwise = failed(Say("dialog_message_error_during_perform_operation")),
            .unanswered = failed(SayDisconnected()),
        },
        _renew, [competition, type, show](auto done, auto refused) {
            Request request;
            request.competitionId = competition;
            request.leaderboardType = type;
            Meta::ServerConnection::Ask(
                request,
                [=](Request::Response& response) {
                    // An answer that arrives but says no goes the same way as a failed request,
                    // and the table isn't filled.
                    if (response.result != Request::ResponseType::Success)
                        return refused(response.result);
                    show(response);
                    done();
                },
                refused);
        });
}

// Either numbers the others by their order, or keeps the server's numbers and marks each jump.
// Places 1, 2, 3 and 57 become five rows with a gap at index 3, and the player at 57 gets index 4.
// Equal places, such as 2 and 2, make no gap.
void CompetitionLeaderboardView::SetPlaces(std::vector<LeaderboardPlace> places) {
    std::vector<LeaderboardPlace> rows;
    rows.reserve(places.size());
    // Starting from 0, a table that begins at place 2 gets a gap before its first row. An own of
    // -1 means that the player isn't in it.
    int last = 0, own = -1;
    for (LeaderboardPlace& place : places) {
        if (_countsPlaces && !place.IsLocal())
            place.place = static_cast<int>(rows.size()) + 1;
        else if (place.place > last + 1 && !_countsPlaces)
            rows.emplace_back();
        // Taken after a gap may have been added, so that it counts the gap too.
        if (place.IsLocal())
            own = static_cast<int>(rows.size());
        last = place.place;
        rows.push_back(std::move(place));
    }
    _emptyGroup->SetActive(rows.empty());
    if (LaunchParams::WithoutMeta())
        _emptyGroup->GetComponent<LocalizationText>()->SetText("dialog_message_connect_to_change_account");
    _scrollContent->SetData(rows);
    // The order matters: the new rows go in first, then the list returns to its start, then a
    // remembered position replaces that, and only then are the visible rows worked out. The
    // exchange uses the position up, so the next table starts at its beginning.
    _scrollContent->ResetPosition();
    if (const auto place = std::exchange(_leftAt, std::nullopt))
        _scrollContent->GetRectTransform().SetAnchoredPosition(*place);
    _scrollContent->UpdateContent();
    _localElement->SetIndex(own);
}

void CompetitionLeaderboardView::Clear() {
    // An empty list means nothing yet while the answer is awaited, so nobody is told that the
    // table is empty.
    _emptyGroup->SetActive(false);
    _localElement->SetIndex(-1);
    _scrollContent->SetData({});
}

// The position is taken just before asking, after any wait for the connection, as the player may
// have scrolled meanwhile. Having one keeps AskFor from clearing the rows.
void CompetitionLeaderboardView::Renew(Engine::Action<> ask) {
    AwaitConnection([this, ask = std::move(ask)] {
        _leftAt = _scrollContent->GetRectTransform().AnchoredPosition();
        ask();
    });
}

void CompetitionLeaderboardView::OnParentUpdate() {
    _inquiry.Update();
    _scrollContent->UpdateContent();
    _localElement->UpdateView();
}

void CompetitionLeaderboardView::OnDataChanged() {
    _scrollContent->FullUpdate(0, true, false);
    _localElement->ShowAnew();
}

// Only a return to the screen keeps the position. Whoever opens it anew starts from the beginning.
void CompetitionLeaderboardView::OnParentEnable(const EnableSate& state) {
    if (!state.isReturn)
        _leftAt.reset();
}

void CompetitionLeaderboardView::OnParentDisable() {
    // Has to be read before Cleanup, which takes the rows away.
    _leftAt = _scrollContent->GetRectTransform().AnchoredPosition();
    _inquiry.Forget();
    _localElement->SetIndex(-1);
    _scrollContent->Cleanup();
}

// Answers from memory if it can, and then calls success before returning. The data is passed by
// reference to something temporary or stored, so a caller who needs it later must copy it.
void PositionInCompetitionLeaderboardContainer::GetPositionInEventTop(Data::CompetitionDataId competition,
                                                                      Engine::Action<const ContainedData&> success,
                                                                      Engine::Action<> failure, bool force) {
    if (LaunchParams::WithoutMeta())
        return success({.positionInTop = 1});
    const auto known = knownPlaces->find(competition.Value());
    const double now = Engine::Time::UtcNow();
    // An answer of second 1000 serves until 1180 and is asked for anew after that. With force it
    // is asked for at once.
    if (!force && known != knownPlaces->end() &&
        now - known->second.lastPositionInTopUpdateTime <= UPDATE_PLACE_IN_RATING_TIMER)
        return success(known->second);
    ServiceActions::Instance().GetTopPosition(
        competition,
        [competition, success](int position) {
            const std::int32_t end = ScheduleConfig::Instance()
                                         .GetInstanceEndTimestamp(CompetitionDataIdExtensions::GetData(competition))
                                         .second;
            // A competition not heard of before gets an empty entry here, whose end of 0 doesn't
            // match the run's, so it has no previous place.
            ContainedData& place = (*knownPlaces)[competition.Value()];
            // The new value is built in full before it replaces the old one, so positionInTop on
            // the right is still the former place. From 12 to 9 within one run gives a previous
            // place of 12; after a new run has begun it is -1.
            place = {.positionInTop = position,
                     .prevInTopPosition = place.endTimestamp == end ? place.positionInTop : -1,
                     .lastPositionInTopUpdateTime = Engine::Time::UtcNow(),
                     .endTimestamp = end};
            success(place);
        },
        [failure](auto) { failure(); });
}

void PositionInCompetitionLeaderboardContainer::OverrideContainedDataPosition(Data::CompetitionDataId competition,
                                                                              int position) {
    // Without an entry nothing is stored, since the time and the run would be missing. The time of
    // a known one isn't renewed, so it runs out as before.
    const auto known = knownPlaces->find(competition.Value());
    if (known != knownPlaces->end())
        known->second.positionInTop = position;
}

} // namespace Game::UI
