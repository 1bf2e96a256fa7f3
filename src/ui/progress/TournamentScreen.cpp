/*
 * Leads the player through a series of matches, in which the team leaders take turns at picking
 * and banning before each match. A series comes from SetData, from the regular poll or as the
 * answer to a choice, and each time passes through ProcessRespond, which stores it, finds the
 * match to show and redraws if something has changed. The redraw fills the list and picks an item,
 * which is previewed on the map or among the bans until the continue button sends it. In history
 * mode the same list holds the played matches, and picking one changes the match that is shown.
 */
#include "ui/progress/TournamentScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/LevelData.h"
#include "content/heroes/HeroData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "guide/Operation.h"
#include "meta/messages/MatchMessages.h"
#include "session/ClientManager.h"
#include "social/AccountInfoExtensions.h"
#include "social/Group.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/intel/MapPreview.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Game::UI {

using Meta::TournamentMatch;
using Meta::TournamentMatchChoice;
using Meta::TournamentMatchChoiceSide;
using Meta::TournamentMatchChoiceType;

REFLECT(TournamentSecretView, AbstractHideableView, FIELD(_secretLabel))
REFLECT(TournamentScreen, AbstractScreen, FIELD(_scrollContent), FIELD(_scrollSnap), FIELD(_scrollGroup),
        FIELD(_choicesRoadmap), FIELD(_operatorBanViews), FIELD(_abilityBanViews), FIELD(_weaponClassBanViews),
        FIELD(_mapPreview), FIELD(_mapLabel), FIELD(_sideLabel), FIELD(_currentActionLabel), FIELD(_standingLabel),
        FIELD(_allyHeadLabel), FIELD(_opponentHeadLabel), FIELD(_allyLeaderLabel), FIELD(_opponentLeaderLabel),
        FIELD(_allyLeaderLoading), FIELD(_opponentLeaderLoading), FIELD(_continueButton), FIELD(_continueButtonLabel),
        FIELD(_equipmentButton), FIELD(_historyModeButton), FIELD(_historyModeLabel), FIELD(_secretView),
        FIELD(_availableWeaponClasses), FIELD(_forceUpdateInterval))

namespace {

// Null until the level has been chosen, and callers are ready for that.
const LevelData* LevelOf(const TournamentMatch& match) {
    for (const TournamentMatchChoice& choice : match.choices)
        if (choice.type == TournamentMatchChoiceType::Level && choice.levelId.IsValidValue())
            return LevelIdExtensions::GetData(choice.levelId);
    return nullptr;
}

// Filters are compared as a whole: a banned filter does not exclude another one that shares a
// weapon class with it.
bool IsWeaponClassFilterBanned(const TournamentMatch& match, Data::WeaponClassFilter filter) {
    return std::ranges::any_of(match.choices, [filter](const TournamentMatchChoice& choice) {
        return choice.type == TournamentMatchChoiceType::WeaponClassFilterBan && choice.weaponClassFilter == filter;
    });
}

// What the leader does, and what the others read meanwhile.
struct Action {
    // Both are text keys. The text for others has a place for the leader's name, the own one is
    // used as it is, in capitals.
    std::string_view own, others;
};
Action ActionOf(TournamentMatchChoiceType type) {
    switch (type) {
    case TournamentMatchChoiceType::Level:
        return {"tournament_screen_pick_map", "tournament_screen_map_picking"};
    case TournamentMatchChoiceType::Side:
        return {"tournament_screen_pick_side", "tournament_screen_side_picking"};
    case TournamentMatchChoiceType::HeroBan:
        return {"tournament_screen_ban_operator", "tournament_screen_operator_banning"};
    case TournamentMatchChoiceType::AbilityBan:
        return {"tournament_screen_ban_ability", "tournament_screen_ability_banning"};
    // Weapon class bans come here.
    default:
        return {"tournament_screen_ban_weapon_class", "tournament_screen_weapon_class_banning"};
    }
}

// What they carry is given to all who fight; only the hero is chosen.
TournamentMatch HeroBansOf(TournamentMatch match) {
    // The match was passed by value, so the erasing touches a copy and the series keeps all its
    // choices.
    std::erase_if(match.choices, [](const auto& ban) { return ban.type != TournamentMatchChoiceType::HeroBan; });
    return match;
}

} // namespace

void TournamentSecretView::SetData(const std::string& secret) {
    _secretLabel->SetText(ClansConfig::FixString(secret));
}

void TournamentScreen::SetData(const std::string& secret, const Series& series) {
    // The exchange yields the former secret. Only another series forgets which list was shown, so
    // opening the same one again can return to the item picked before.
    if (std::exchange(_secret, secret) != secret)
        _list.reset(); // he has picked nothing there yet
    _secretView->SetData(secret);
    // With no matches held, ProcessRespond takes the given series as newer whatever its version
    // is. This has to come before that call.
    _matchSeries = {};
    _isHistoryMode = false;
    // A series that comes without matches sets the timer to its limit, so the next UpdateScreen
    // polls at once. Otherwise a full interval passes first.
    _forceUpdateTimer = series.matches.empty() ? _forceUpdateInterval : 0;
    ProcessRespond(series);
}

void TournamentScreen::Init() {
    // Snapping picks only when the player is not scrolling by hand, so cards that pass by under
    // his finger do not change the preview.
    _scrollSnap->onSnapTargetChanged.Add(this, [this](const AbstractInfiniteScrollItemView* view) {
        if (view && !_scrollContent->IsManualScrolling())
            Pick(view->DataIndex);
    });
    // The item is picked before the list moves. When the list then snaps to the same index, Pick
    // finds it already picked and does nothing.
    _scrollContent->onClick.Add(this, [this](int index, int) {
        Pick(index);
        _scrollContent->ScrollTo(index, false, true, true);
    });
    _continueButton->onClick.Add(this, &TournamentScreen::OnContinueButtonClick);
    _historyModeButton->onClick.Add(this, [this] { SetHistoryMode(!_isHistoryMode); });
    _equipmentButton->onClick.Add(this, [this] {
        // The bans are a local copy that ends with this handler, so the pointer is good only
        // during the call.
        const TournamentMatch bans = HeroBansOf(CurrentMatch());
        UIManager::Instance()->ActivateEquipmentScreen(&bans);
    });
}

void TournamentScreen::Enable(const EnableSate& state) {
    // The series held here usually has no newer version than itself, so without this reset
    // ProcessRespond would return before drawing.
    _isDrawn = false;
    // A copy is handed over because ProcessRespond assigns its argument to this very member.
    ProcessRespond(Series(_matchSeries));
}

void TournamentScreen::Disable() {
    _scrollContent->Cleanup();
    // The test for an empty series also protects back() below.
    if (_matchSeries.matches.empty() || ClientManager::Instance()->IsIdle())
        return;
    // The last match of the series is taken and not the one shown, which may be an older one from
    // the history.
    const TournamentMatch bans = HeroBansOf(_matchSeries.matches.back());
    LoadoutBans::SetMatch(&bans); // he sees meanwhile with whom he will play
}

void TournamentScreen::UpdateScreen() {
    // The content is updated before the marks are set. They are set anew each frame by DataIndex,
    // so a card that has come to show another item does not keep the mark of the former one.
    _scrollContent->UpdateContent();
    for (AbstractInfiniteScrollItemView* view : _scrollContent->Items())
        static_cast<TournamentScrollItemView*>(view)->SetPicked(view->DataIndex == _picked);
    _forceUpdateTimer += Engine::Time::DeltaTime();
    if (_forceUpdateTimer >= _forceUpdateInterval)
        Poll();
}

void TournamentScreen::Poll() {
    // The interval runs from the sending of a request, not from its answer.
    _forceUpdateTimer = 0;
    // The lambda keeps the secret it asked with. If SetData has moved to another series before the
    // answer comes, the two differ and the answer is dropped.
    Tournament::GetTournamentMatchSeries(_secret, [this, secret = _secret](const Series& series) {
        if (secret == _secret)
            ProcessRespond(series);
    });
}

void TournamentScreen::ProcessRespond(const Series& series) {
    // This has to be worked out before the next line overwrites the version. With version 4 held,
    // another 4 is not newer and a 5 is; the first series with matches is newer in any case.
    const bool isNewer = series.version > _matchSeries.version || _matchSeries.matches.empty();
    _matchSeries = series;
    // A hidden screen only stores the series, and Enable draws it later.
    if (!IsEnabled())
        return;
    // Everything below needs at least one match: size() - 1 would wrap around on an empty list.
    // What is hidden here comes back with the first series that has matches, since that one counts
    // as newer.
    if (series.matches.empty()) {
        _standingLabel->SetText("");
        _choicesRoadmap->SetObjectActive(false);
        _mapPreview->SetObjectActive(false);
        _scrollGroup->SetActive(false);
        for (Engine::Button* button : {_continueButton, _equipmentButton, _historyModeButton})
            button->SetObjectActive(false);
        return;
    }
    // The new series may hold fewer matches than the old one, so the index is brought back into
    // range before it is used.
    _match = std::min(_match, series.matches.size() - 1);
    // The team comes first, as the labels of the leaders take their sides and colours from it.
    // Both are renewed with every answer, ahead of the early return, so a leader who has just
    // arrived appears even under the same version.
    _allyTeam = GetAllyTeam();
    UpdateLeaders();
    const bool isMember = IsMember(); // he may have come into a leader's squad, or gone
    // Nothing is redrawn if membership, version and the drawn state are all as before. The last
    // exchange runs only when the first two conditions hold: after Enable it returns false, and
    // the screen is drawn although the version is the same.
    if (std::exchange(_isMember, isMember) == isMember && !isNewer && std::exchange(_isDrawn, true))
        return;
    // Needed for the cases in which the condition above ended before its last exchange.
    _isDrawn = true;
    // Outside the history the first match without a winner is shown, or the last one when all are
    // won. With winners TeamA, TeamB, None that is index 2. In the history the player's own pick
    // stays.
    if (!_isHistoryMode) {
        const auto next = std::ranges::find(series.matches, TournamentMatch::Winner::None, &TournamentMatch::winner);
        _match = next == series.matches.end() ? series.matches.size() - 1
                                              : static_cast<std::size_t>(next - series.matches.begin());
    }
    // Read before UpdateVisual, which may switch the button on.
    const bool couldGoOn = _continueButton->IsActiveSelf();
    UpdateVisual();
    // While he waited, a gamepad had only the way back.
    if (Engine::EventSystem* events = Engine::EventSystem::Current();
        events && !couldGoOn && _continueButton->IsActiveSelf())
        events->BeginAnew();
}

void TournamentScreen::UpdateVisual() {
    const std::size_t open = TournamentChoicesRoadmap::OpenChoice(CurrentMatch());
    const bool isReady = open == CurrentMatch().choices.size(),
               isPlayed = CurrentMatch().winner != TournamentMatch::Winner::None;
    _choicesRoadmap->SetObjectActive(true);
    _choicesRoadmap->SetData(CurrentMatch(), _allyTeam);
    // The map and the bans are first drawn as they are settled. UpdateList has to follow them,
    // because its Pick draws them again with the picked item, and in the other order that preview
    // would be wiped out.
    UpdateMap(nullptr);
    UpdateBans(nullptr);
    UpdateStanding();
    UpdateAction(open);
    UpdateList(open);
    // Any member of a leader's squad may start a match that is ready and not yet played, not only
    // the leader.
    const bool canStart = isReady && !isPlayed && IsMember();
    // One button does two jobs, confirming a choice and starting the match. They never coincide,
    // as HasPermission needs an open choice and canStart needs that none is left.
    _continueButton->SetObjectActive(!_isHistoryMode && (HasPermission() || canStart));
    _continueButtonLabel->SetText(TextsManager::GetText(isReady ? "menu_play" : "kit_opening_continue"));
    _equipmentButton->SetObjectActive(!_isHistoryMode && canStart);
    const auto played = std::ranges::count_if(_matchSeries.matches, [](const TournamentMatch& match) {
        return match.winner != TournamentMatch::Winner::None;
    });
    // Going by played matches alone keeps the button visible in history mode too, where it leads
    // back.
    _historyModeButton->SetObjectActive(played > 0);
    _historyModeLabel->SetText(TextsManager::GetTextFormat(
        _isHistoryMode ? "tournament_screen_back_to_match" : "tournament_screen_played", static_cast<int>(played)));
}

void TournamentScreen::UpdateList(std::size_t open) {
    // HasPermission is true only while a choice is open, so choices[open] below stays in range.
    // Everybody else gets an empty list.
    const bool isShown = _isHistoryMode || HasPermission();
    _scrollGroup->SetActive(isShown);
    _items = _isHistoryMode ? PlayedMatches()
             : isShown      ? Items(CurrentMatch().choices[open].type)
                            : std::vector<TournamentItem>();
    _scrollContent->SetData(_items);
    _scrollContent->UpdateContent();
    // A newer version of the series leaves him at what he has picked.
    const std::optional<std::size_t> list = _isHistoryMode ? std::nullopt : std::optional(open);
    // The pick survives only if the list is for the same open choice and still long enough. With
    // choice 3 open and item 4 picked, a new version that still has choice 3 open and ten items
    // keeps 4; choice 4 open, or only four items left, starts at 0. The history counts as a list
    // of its own, without a number. max turns the -1 of "nothing picked" into 0.
    const int kept = std::exchange(_list, list) == list && _picked < std::ssize(_items) ? std::max(_picked, 0) : 0;
    // Otherwise Pick would take the kept index for a repetition and skip the preview that
    // UpdateVisual has just cleared. For an empty list the -1 remains, and the continue button
    // then sends nothing.
    _picked = -1;
    if (_items.empty())
        return;
    _scrollContent->ScrollTo(kept, true, true, true);
    Pick(kept);
}

// Bans that were already made in this match are left out of the ban lists, whichever team made
// them. Levels and sides are offered in full.
std::vector<TournamentItem> TournamentScreen::Items(TournamentMatchChoiceType type) const {
    const TournamentMatch& match = CurrentMatch();
    const DisplayOrderConfig& order = DisplayOrderConfig::Instance();
    std::vector<TournamentItem> items;
    switch (type) {
    case TournamentMatchChoiceType::Level:
        for (const LevelData* level : LevelsDataCollection::Instance().GetTournamentLevels())
            items.push_back(TournamentItem::Of(*level));
        break;
    case TournamentMatchChoiceType::Side:
        // The level, if it is chosen by now, lets the names tell the task of each side; without it
        // LevelOf gives null.
        for (const TournamentMatchChoiceSide side : {TournamentMatchChoiceSide::Swat, TournamentMatchChoiceSide::Gang})
            items.push_back(TournamentItem::Of(side, LevelOf(match)));
        break;
    case TournamentMatchChoiceType::HeroBan: {
        // The heroes are sorted in a local list, and the items keep that order.
        std::vector<HeroData*> heroes = HeroesDataCollection::Instance().GetPlayableOperators();
        DisplayOrderConfig::Sort(heroes, order.heroes, &HeroData::HeroId);
        for (const HeroData* hero : heroes)
            if (!TournamentMatchExtensions::IsHeroBanned(&match, hero->HeroId()))
                items.push_back(TournamentItem::Of(*hero));
        break;
    }
    case TournamentMatchChoiceType::AbilityBan: {
        // Besides the abilities that can be equipped, the list takes the unique ones of heroes who
        // are still allowed. Once a hero is banned, his unique abilities are no longer added on
        // his account, so no ban is spent on them.
        std::vector<AbilityData*> abilities =
            AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable);
        for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
            if (hero->abilityType == HeroData::AbilityType::UniqueAbility &&
                !TournamentMatchExtensions::IsHeroBanned(&match, hero->HeroId()))
                for (const Data::AbilityId id : hero->uniqueAbilityIds)
                    if (AbilityData* ability = AbilityIdExtensions::GetData(id))
                        abilities.push_back(ability);
        // Sorting comes after both sources are joined, so unique abilities take their configured
        // places among the others.
        DisplayOrderConfig::Sort(abilities, order.abilities, &AbilityData::AbilityId);
        for (const AbilityData* ability : abilities)
            if (!TournamentMatchExtensions::IsAbilityBanned(&match, ability->AbilityId()))
                items.push_back(TournamentItem::Of(*ability));
        break;
    }
    case TournamentMatchChoiceType::WeaponClassFilterBan:
        // The filters on offer, and their order, come from the screen's own reflected field.
        for (const Data::WeaponClassFilter filter : _availableWeaponClasses)
            if (!IsWeaponClassFilterBanned(match, filter))
                items.push_back(TournamentItem::Of(filter));
        break;
    }
    return items;
}

// Matches without a winner are skipped, so a place in this list is not an index into the series.
// For winners TeamA, None, TeamB the items 0 and 1 carry the match numbers 0 and 2, which Pick
// uses to find the match.
std::vector<TournamentItem> TournamentScreen::PlayedMatches() const {
    std::vector<TournamentItem> items;
    for (std::size_t i = 0; i < _matchSeries.matches.size(); ++i) {
        const TournamentMatch& match = _matchSeries.matches[i];
        if (match.winner == TournamentMatch::Winner::None)
            continue;
        const LevelData* level = LevelOf(match);
        // Of the level only the picture remains, as the winner's name and colour replace its own
        // below. A match without a known level still gets an entry, with no picture.
        TournamentItem& item = items.emplace_back(level ? TournamentItem::Of(*level) : TournamentItem());
        // None has been skipped above, so whatever is not TeamA here counts as TeamB.
        const Chooser winner = match.winner == TournamentMatch::Winner::TeamA ? Chooser::TeamA : Chooser::TeamB;
        item.match = static_cast<int>(i);
        item.name = Leader(winner) ? AccountInfoExtensions::Name(*Leader(winner)) : "";
        item.color = TournamentChoicesRoadmap::ColorOf(winner == _allyTeam);
    }
    return items;
}

void TournamentScreen::UpdateLeaders() {
    // A team whose leader has not come yet shows an empty name and the loading mark.
    const auto show = [this](CustomText& label, Engine::SceneObject& loading, Chooser team) {
        const auto& leader = Leader(team);
        label.SetText(leader ? AccountInfoExtensions::Name(*leader) : std::string());
        label.SetColor(TournamentChoicesRoadmap::ColorOf(team == _allyTeam));
        loading.SetActive(!leader);
    };
    // Who only looks on belongs to neither.
    const bool isMember = IsMember();
    _allyHeadLabel->SetText(isMember ? "tournament_your_team" : "tournament_team/**/1");
    _opponentHeadLabel->SetText(isMember ? "tournament_opponent" : "tournament_team/**/2");
    show(*_allyLeaderLabel, *_allyLeaderLoading, _allyTeam);
    show(*_opponentLeaderLabel, *_opponentLeaderLoading, _allyTeam == Chooser::TeamA ? Chooser::TeamB : Chooser::TeamA);
}

void TournamentScreen::UpdateStanding() {
    // Comparing the two flags turns "own or other" into a team. If the player belongs to TeamB,
    // isAlly true against false gives TeamB, and isAlly false against false gives TeamA.
    const auto winsOf = [this](bool isAlly) {
        const auto winner =
            isAlly == (_allyTeam == Chooser::TeamA) ? TournamentMatch::Winner::TeamA : TournamentMatch::Winner::TeamB;
        const auto wins = std::ranges::count(_matchSeries.matches, winner, &TournamentMatch::winner);
        return UIConfig::GetColorizedString(std::to_string(wins), TournamentChoicesRoadmap::ColorOf(isAlly));
    };
    // The wins of the player's team come first, whichever letter it has.
    _standingLabel->SetText(Engine::Format("<size=26>{0} : {1}</size>\n{2}", winsOf(true), winsOf(false),
                                           TextsManager::GetText("tournament_wins_needed")));
}

// Also the map and the side that the player considers.
void TournamentScreen::UpdateMap(const TournamentItem* considered) {
    using enum TournamentMatchChoiceSide;
    // The variant yields a pointer only if the considered item is of that kind. While a ban is
    // being considered, both pointers are null and the map and side come from the settled choices.
    const auto* map = considered ? std::get_if<Tournament::LevelChoice>(&considered->choice) : nullptr;
    const LevelData* level = map ? LevelIdExtensions::GetData(map->levelId) : LevelOf(CurrentMatch());
    const auto* chosen = considered ? std::get_if<Tournament::SideChoice>(&considered->choice) : nullptr;
    // A side that is made replaces the considered one. If the opponent took Gang, both comparisons
    // below are false, hence equal, and the player gets Swat; if his own team took Gang, they
    // differ and he gets Gang.
    TournamentMatchChoiceSide side = chosen ? chosen->side : None;
    // Whoever chooses a side leaves the other one to the opponent.
    for (const TournamentMatchChoice& choice : CurrentMatch().choices)
        if (choice.type == TournamentMatchChoiceType::Side && TournamentItem::IsMade(choice))
            side = (choice.side == Swat) == (choice.chooser == _allyTeam) ? Swat : Gang;
    _mapLabel->SetText(level ? TextsManager::GetText(level->name) : "");
    _sideLabel->SetText(side == None ? "" : TournamentItem::NameOfSide(side, level));
    // Without a level there is nothing to preview. With a level but no side yet, the map is drawn
    // without a team.
    _mapPreview->SetObjectActive(level);
    if (level && side != None)
        _mapPreview->SetData(*level, side == Swat ? TeamId::SWAT : TeamId::GANG);
    else if (level)
        _mapPreview->SetData(*level);
}

// The cases exclude each other by their order: history, won, ready, then the open choice.
void TournamentScreen::UpdateAction(std::size_t open) {
    const std::vector<TournamentMatchChoice>& choices = CurrentMatch().choices;
    if (_isHistoryMode)
        return _currentActionLabel->SetText("");
    const UIConfig& config = UIConfig::Instance();
    // Tested before readiness, as a won match with all its choices made would otherwise be
    // announced as ready to play.
    if (CurrentMatch().winner != TournamentMatch::Winner::None) {
        const Chooser winner =
            CurrentMatch().winner == TournamentMatch::Winner::TeamA ? Chooser::TeamA : Chooser::TeamB;
        const std::string name = Leader(winner) ? AccountInfoExtensions::Name(*Leader(winner)) : "";
        return _currentActionLabel->SetText(
            name.empty() ? TextsManager::GetText("tournament_screen_tournament_is_over")
                         : TextsManager::GetTextFormat(
                               "tournament_won", UIConfig::GetColorizedString(
                                                     name, TournamentChoicesRoadmap::ColorOf(winner == _allyTeam))));
    }
    // Past this point open is a valid index, on which the lines below rely.
    if (open == choices.size())
        return _currentActionLabel->SetText(TextsManager::GetText("tournament_screen_ready"));
    const Action action = ActionOf(choices[open].type);
    const auto& leader = Leader(choices[open].chooser);
    const bool isAlly = choices[open].chooser == _allyTeam;
    // With no leader present there is no name to show, so this has to come before the leader is
    // read in the last case.
    if (!leader)
        _currentActionLabel->SetText(TextsManager::GetTextFormat(
            "tournament_screen_waiting",
            UIConfig::GetColorizedString(TextsManager::GetText("tournament_screen_opponent"), config.orangeColor)));
    else if (HasPermission())
        _currentActionLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(action.own)));
    else
        _currentActionLabel->SetText(TextsManager::GetTextFormat(
            action.others, UIConfig::GetColorizedString(AccountInfoExtensions::Name(*leader),
                                                        TournamentChoicesRoadmap::ColorOf(isAlly))));
}

// The first open place shows what its leader considers.
void TournamentScreen::UpdateBans(const TournamentItem* considered) {
    const TournamentMatch& match = CurrentMatch();
    const std::size_t open = TournamentChoicesRoadmap::OpenChoice(match);
    // Fills the places of one type in the order of the choices. next moves on only for a choice of
    // that type, so with Level, HeroBan, AbilityBan, HeroBan the hero places take the choices 1
    // and 3. Choices beyond the number of places are not shown.
    const auto show = [&](const std::vector<TournamentBanView*>& views, TournamentMatchChoiceType type) {
        std::size_t next = 0;
        for (std::size_t i = 0; i < match.choices.size() && next < views.size(); ++i) {
            if (match.choices[i].type != type)
                continue;
            std::optional<TournamentItem> item = TournamentItem::OfBan(match.choices[i]);
            // isBanned is taken before the considered item steps in, and that is how a mere
            // consideration stays without a line. If the open choice is a level or a side, no
            // place is active and nothing is previewed here.
            const bool isBanned = item.has_value(), isActive = i == open;
            if (isActive && considered)
                item = *considered;
            views[next]->SetObjectActive(true);
            views[next++]->SetData(item, isActive, isBanned);
        }
        // Places that this match has no choice for are hidden.
        for (; next < views.size(); ++next)
            views[next]->SetObjectActive(false);
    };
    show(_operatorBanViews, TournamentMatchChoiceType::HeroBan);
    show(_abilityBanViews, TournamentMatchChoiceType::AbilityBan);
    show(_weaponClassBanViews, TournamentMatchChoiceType::WeaponClassFilterBan);
}

// The reference points into _matchSeries, so it should not be kept beyond the next ProcessRespond,
// which overwrites it.
const std::optional<Meta::AccountInfo>& TournamentScreen::Leader(Chooser team) const {
    return team == Chooser::TeamA ? _matchSeries.teamALeader : _matchSeries.teamBLeader;
}

TournamentScreen::Chooser TournamentScreen::GetAllyTeam() const {
    // The group's leader stands first, so his team wins if the squad should contain both leaders.
    std::vector<std::string> squad = {Group::Instance().LeaderId()};
    if (const auto& group = Group::Instance().Info())
        for (const Meta::GroupMember& member : group->members)
            squad.push_back(member.accountInfo.playerId);
    // Without a group the list is replaced by the player alone.
    if (!Group::Instance().Info())
        squad = {Account::Instance().PlayerId()};
    // The squad decides, not only the player himself: if a mere member of his group leads TeamB,
    // then TeamB is his team.
    for (const std::string& id : squad)
        for (const Chooser team : {Chooser::TeamA, Chooser::TeamB})
            if (Leader(team) && Leader(team)->playerId == id)
                return team;
    // Onlookers get TeamA too, so this result alone does not say that the player takes part.
    // IsMember answers that.
    return Chooser::TeamA;
}

// True for a leader himself and for everybody whose group contains one of the two leaders.
bool TournamentScreen::IsMember() const {
    const auto isOfSquad = [](const std::optional<Meta::AccountInfo>& leader) {
        return leader && (AccountInfoExtensions::IsLocal(*leader) ||
                          Group::IsGroupContainsPlayer(leader->playerId, Group::Instance().Info()));
    };
    return isOfSquad(_matchSeries.teamALeader) || isOfSquad(_matchSeries.teamBLeader);
}

// The player has to be the leader in person, and the open choice has to be his team's. The range
// is tested before choices[open] is read, as open equals the size once all are made.
bool TournamentScreen::HasPermission() const {
    const std::size_t open = TournamentChoicesRoadmap::OpenChoice(CurrentMatch());
    const auto& leader = Leader(_allyTeam);
    return open < CurrentMatch().choices.size() && CurrentMatch().choices[open].chooser == _allyTeam && leader &&
           AccountInfoExtensions::IsLocal(*leader);
}

void TournamentScreen::Pick(int index) {
    // A repeated pick ends here, which also absorbs the snap that follows a click. An index past
    // the end may come from a list that has since become shorter.
    if (index == _picked || index >= std::ssize(_items))
        return;
    _picked = index;
    const TournamentItem& item = _items[index];
    // Here a pick is only a preview on this screen. Nothing is sent before the continue button is
    // pressed.
    if (!_isHistoryMode) {
        UpdateMap(&item);
        return UpdateBans(&item);
    }
    // The item's own match number is used, not its place in the list. It is set first because
    // everything drawn below reads CurrentMatch.
    _match = static_cast<std::size_t>(item.match);
    _choicesRoadmap->SetData(CurrentMatch(), _allyTeam);
    UpdateMap(nullptr);
    UpdateBans(nullptr);
}

void TournamentScreen::OnContinueButtonClick() {
    // Without a choice to make, the button is there only to start the match. The same test decides
    // in UpdateVisual whether it is shown for a choice.
    if (!HasPermission()) {
        UIManager::ProcessAfterConnectionCheck(
            [secret = _secret] { UIManager::Instance()->PlayButtonClick(Meta::MatchType::Tournament, secret); }, {},
            true);
        return;
    }
    // Nothing is picked while the list is empty, and -1 must not reach _items.
    if (_picked < 0)
        return;
    // The secret and the choice are copied at the press, so a later pick or poll cannot change
    // what is sent.
    Operation<Meta::MakeTournamentMatchSeriesChoiceRequest>{}.Run(
        [this, secret = _secret, choice = _items[_picked].choice](auto done, auto refused) {
            Tournament::MakeTournamentMatchSeriesChoice(
                secret, choice,
                [this, done](const Series& series) {
                    // The button goes on to what he may choose next, and he has perhaps pressed twice.
                    Engine::EventSystem::LetRead({_continueButton});
                    done();
                    // The answer is the whole series and takes the same way as a poll, so the next
                    // open choice appears without waiting for one.
                    ProcessRespond(series);
                },
                refused);
        });
}

void TournamentScreen::SetHistoryMode(bool isOn) {
    _isHistoryMode = isOn;
    // The version is the same after switching, so the redraw has to be forced.
    _isDrawn = false;
    // On the way back ProcessRespond returns to the first match without a winner. On the way in it
    // leaves the match alone, and the Pick in UpdateList then moves to a played one.
    ProcessRespond(Series(_matchSeries));
}

} // namespace Game::UI
