/*
 * Fills the screen shown while a match is prepared: the group of the mode, the goals, the tables
 * of players and the countdown. One Init subscribes to clicks, screen changes, squad and friends;
 * the other takes the match, builds rows and texts, and has to run before Enable, which reads the
 * groups it switched on. While the screen is open, UpdateScreen refreshes the status and repeats
 * the chosen preset until the session takes it. The table methods and the squad and friend
 * handlers share _players. Disable unloads the pictures and ends the subscription that Enable
 * made.
 */
#include "ui/battle/GameInfoScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/CountryCodes.h"
#include "content/battle/LevelData.h"
#include "content/battle/ZombieModeData.h"
#include "content/cosmetics/HatData.h"
#include "content/events/GameplayEventHatKillConfirmData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "progression/EventData.h"
#include "session/ClientManager.h"
#include "session/ServerRespawnState.h"
#include "social/Friends.h"
#include "social/Group.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/DrawnHeroView.h"
#include "ui/battle/ZombieModeLoadoutPreset.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/images/AvatarView.h"

#include <algorithm>
#include <optional>
#include <set>
#include <tuple>
#include <utility>

namespace Game::UI {

// The pointers listed here start as null and are used below without a check, so they have to be
// filled before the methods run.
REFLECT(GameInfoScreenPlayerElement, Engine::Component, FIELD(_nameLabel), FIELD(_avatarView), FIELD(_flag),
        FIELD(_friendSign), FIELD(_teammateColor))
REFLECT(GameInfoScreen, AbstractScreen, FIELD(_defaultModeGroup), FIELD(_zombieModeGroup), FIELD(_battleRoyaleGroup),
        FIELD(_waitingGroup), FIELD(_wideBackground), FIELD(_background4x3), FIELD(_matchStatusLabel),
        FIELD(_otherHeroLabel), FIELD(_mapNameLabel), FIELD(_leaveButton), FIELD(_loadoutPresetsGroup),
        FIELD(_zombieModePreset), FIELD(_allyPlayerElementTemplate), FIELD(_enemyPlayerElementTemplate),
        FIELD(_spaceBetweenElements), FIELD(_spaceBetweenElementsInZombieMode), FIELD(_teamBlueSpawnRoot),
        FIELD(_teamOrangeSpawnRoot), FIELD(_zombieModePlayersSpawnRoot), FIELD(_blueTeamLabel), FIELD(_orangeTeamLabel),
        FIELD(_defaultTeamGroupGoal), FIELD(_zombieModeTeamGroupGoal), FIELD(_battleRoyaleGoal),
        FIELD(_battleRoyaleMissionTypeLabel), FIELD(_defaultMissionTypeLabel), FIELD(_defaultMissionTypeExtraLabel),
        FIELD(_defaultMissionTypeImage), FIELD(_modificatorDefaultMissionTypeImage),
        FIELD(_modificatorDescriptionLabel))

void GameInfoScreenPlayerElement::Init(const PlayerData& player) {
    const UIConfig& look = UIConfig::Instance();
    const bool isOwn = player.PlayerId == Account::Instance().PlayerId();
    // The colour is set anew here, so SetAsTeammate has to come after Init, as it does in
    // FillTables. A player who has come with a squad thereby loses the gold of his own name.
    _nameLabel->SetColor(isOwn ? look.goldColor : look.whiteColor);
    // The cleaned name is kept because OnSquadChanged builds the label from it again.
    _name = ClansConfig::FixString(player.Name);
    _nameLabel->SetText(_name);
    // Empty for a bot and for the player himself, so NameInMatch gets no id for them. The friend
    // sign uses _accountId instead, which is set for everybody.
    _playerId = player.IsBot || isOwn ? std::string() : player.PlayerId;
    _avatarView->SetObjectActive(player.AvatarId != 0);
    if (player.AvatarId != 0)
        _avatarView->SetData(player);
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(player.CountryCode);
    _flag->Show(country ? country->flagSprite : nullptr);
    _accountId = player.PlayerId;
    ShowWhetherFriend();
}

void GameInfoScreenPlayerElement::ShowWhetherFriend() {
    _friendSign->SetObjectActive(Friends::Instance().IsAlreadyFriend(_accountId));
}

void GameInfoScreenPlayerElement::SetAsTeammate() {
    _nameLabel->SetColor(_teammateColor);
}

void GameInfoScreenPlayerElement::OnSquadChanged() {
    _nameLabel->SetText(NameInMatch(_playerId, _name));
}

namespace {

// Puts the texts on lines of their own and passes over empty keys, so a level with fewer goals
// gets no blank line: a first and a third key without a second give two lines.
std::string Goals(std::initializer_list<std::string_view> keys) {
    std::string goals;
    for (const std::string_view key : keys)
        if (!key.empty())
            goals += (goals.empty() ? "" : "\n") + TextsManager::GetText(key);
    return goals;
}

std::string GoalsOf(const LevelData::Goals& goals, TeamId side) {
    return side == TeamId::SWAT
               ? Goals({goals.swatGoalDescription1, goals.swatGoalDescription2, goals.swatGoalDescription3})
               : Goals({goals.gangGoalDescription1, goals.gangGoalDescription2, goals.gangGoalDescription3});
}

// A further line of the goals: who of the player's squad doesn't come along. To another match all of them go.
std::string NameMissingMates(const MatchInfo& match) {
    // Names somebody only in a custom match, while the squad is active and the player himself
    // takes part. The result brings its own line break and is empty if nobody is missing, so the
    // caller can append it as it is.
    const Group& squad = Group::Instance();
    std::string names;
    if (match.matchType == Meta::MatchType::Custom && squad.IsActiveFor(Meta::GroupType::Default) &&
        match.GetPlayerData(Account::Instance().PlayerId()))
        for (const Meta::GroupMember& mate : GroupInfoExtensions::GetFullGroup(*squad.Info()))
            if (!match.GetPlayerData(mate.accountInfo.playerId))
                names += (names.empty() ? "" : ", ") + ClansConfig::FixString(mate.accountInfo.name);
    return names.empty()
               ? names
               : "\n" + UIConfig::GetColorizedString(TextsManager::GetTextFormat("gameinfo_missing_mates", names),
                                                     UIConfig::Instance().goldColor);
}

// Of the side, or else of all others: where everybody fights for himself, these are many teams.
int AverageRating(const MatchInfo& match, TeamId side, bool isOwn) {
    // Comparing the team test with isOwn serves both cases: true takes the players of the side,
    // false everybody else. The division is a whole one, so 100 and 101 give 100, and an empty
    // side gives 0 instead of a division by zero.
    int sum = 0, count = 0;
    for (const PlayerData& player : match.Players)
        if ((player.Team == side) == isOwn) {
            sum += player.Rating;
            ++count;
        }
    return count == 0 ? 0 : sum / count;
}

// Within a team the largest squads come first, each together, and the strongest players.
std::vector<const PlayerData*> OrderPlayers(const MatchInfo& match, TeamId side, bool isOwn) {
    std::vector<const PlayerData*> players;
    for (const PlayerData& player : match.Players)
        if ((player.Team == side) == isOwn)
            players.push_back(&player);
    // Sorts in descending order by the tuple below, so its earlier members decide first. A squad
    // of two rated 300 and 100 stands before a lone player with 900, because the size comes before
    // the rating.
    std::ranges::sort(players, std::greater(), [&](const PlayerData* player) {
        int squadSize = 0, bestRating = 0;
        // Size and best rating are those of the whole squad, so mates get the same values and can
        // differ only from the fourth member on.
        for (const PlayerData& mate : match.Players)
            if (mate.GroupIndex == player->GroupIndex) {
                ++squadSize;
                bestRating = std::max(bestRating, mate.Rating);
            }
        // The negated index puts the lower squad first and keeps two equally large and strong
        // squads from mixing. The last member is 0, -1, -2 along the list, so players who are
        // otherwise equal keep their order in the match.
        return std::tuple(squadSize, bestRating, -player->GroupIndex, player->Rating, match.Players.data() - player);
    });
    return players;
}

// Two teams are still sides, whatever their size; from the third on the tables and labels treat
// the match as one without sides.
bool AreManyTeams(const MatchInfo& match) {
    std::set<TeamId> teams;
    for (const PlayerData& player : match.Players)
        teams.insert(player.Team);
    return teams.size() > 2;
}

} // namespace

void GameInfoScreen::Init() {
    _loadoutPresetsGroup->onPresetClick.Add(this, &GameInfoScreen::ProcessPresetClick);
    _leaveButton->onClick.Add(this, &GameInfoScreen::OnBackButtonClicked);
    // The question goes with the screen. Whoever hasn't answered yet is asked in the match.
    UIManager& manager = *UIManager::Instance();
    // The flag outlasts the start of a change only if the dialog is still open then; an answered
    // question is forgotten here.
    manager.OnScreenChangeStart.Add(this, [this] { _asksToLeave &= PopupMessages().IsDialogMessageShown(); });
    // The exchange clears the flag whatever the state is, so the question is put again at most
    // once.
    manager.OnScreenChangeEnd.Add(this, [this] {
        if (std::exchange(_asksToLeave, false) &&
            ClientManager::Instance()->State() == ClientManager::ClientState::Playing)
            ClientManager::Instance()->TryLeaveMatch();
    });
    // The handlers go through _players when they are called and hold no rows themselves, because
    // the rows are replaced with each table that is built.
    Group::Instance().onChanged.Add(this, [this](const std::optional<Meta::GroupInfo>&) {
        for (GameInfoScreenPlayerElement* row : _players)
            row->OnSquadChanged();
    });
    Friends::Instance().onChanged.Add(this, [this](const Friends::Players&, const Friends::Players&) {
        for (GameInfoScreenPlayerElement* row : _players)
            row->ShowWhetherFriend();
    });
}

void GameInfoScreen::Init(const MatchInfo& match, bool canSelectPresets, bool offline) {
    // These members come first because the methods called further down read them. A match without
    // a valid zombie id leaves _season null, and Enable then skips the zombie preset.
    _levelData = LevelIdExtensions::GetData(Data::LevelId(match.LevelId));
    _season = match.zombieModeId.IsValidValue() ? ZombieModeIdExtensions::GetData(match.zombieModeId) : nullptr;
    _offline = offline;
    _canSelectPresets = canSelectPresets;
    const MissionType mission = _levelData ? _levelData->missionType : MissionType::Undefined;
    const bool isRoyale = mission == MissionType::BattleRoyale;
    _isAgainstZombies = mission == MissionType::ZombieMode;
    // Pvp is whatever is left over, so an unknown level, whose mission stays Undefined, shows the
    // default group too.
    const bool isPvp = !isRoyale && !_isAgainstZombies && mission != MissionType::Tutorial;
    // The active state set here is read later: OfferChoice asks the default group and Enable the
    // royale one.
    _defaultModeGroup->SetActive(isPvp);
    _zombieModeGroup->SetActive(_isAgainstZombies);
    _battleRoyaleGroup->SetObjectActive(isRoyale);
    // Both labels are filled only later, by UpdateStatus and RefreshOperatorsLocks; until then
    // they mustn't show the text of an earlier match.
    _matchStatusLabel->SetText({});
    _otherHeroLabel->SetText({});
    if (!offline) {
        Report("OnlineGameInfoScreen");
        Friends::Instance().RefreshFriends(); // who has just opened the game doesn't know them yet
    }
    _mapNameLabel->SetText(_levelData ? TextsManager::GetText(_levelData->name) : std::string());
    // Everything from here on reads _levelData without a check.
    if (!_levelData)
        return;
    if (isRoyale)
        return InitBattleRoyale(match);
    // The rows have to exist before the mode is set up, since FillTables only fills and hides
    // them.
    InstantiateTableElements(match);
    if (_isAgainstZombies)
        InitZombieMode(match);
    else if (isPvp)
        InitPvpBattle(match);
}

void GameInfoScreen::InstantiateTableElements(const MatchInfo& match) {
    // The list is emptied before the old rows are destroyed, so the squad and friend handlers
    // can't come upon one of them.
    for (GameInfoScreenPlayerElement* row : std::exchange(_players, {}))
        Engine::Destroy(&row->GetSceneObject());
    if (_isAgainstZombies)
        return AddRows(*_allyPlayerElementTemplate, *_zombieModePlayersSpawnRoot, match.Players.size(),
                       _spaceBetweenElementsInZombieMode);
    // The own half is added first, and FillTables finds the sides by that order alone. A maximum
    // of 10 gives five rows to each side, however many players have come.
    const auto half = static_cast<std::size_t>(_levelData->MaxPlayersCount()) / 2;
    AddRows(*_allyPlayerElementTemplate, *_teamBlueSpawnRoot, half, _spaceBetweenElements);
    AddRows(*_enemyPlayerElementTemplate, *_teamOrangeSpawnRoot, half, _spaceBetweenElements);
}

void GameInfoScreen::AddRows(GameInfoScreenPlayerElement& rowTemplate, Engine::RectTransform& root, std::size_t count,
                             float step) {
    for (std::size_t i = 0; i < count; ++i) {
        _players.push_back(&Engine::Instantiate(rowTemplate, &root.GetTransform()));
        // Rows go downwards from the root: a step of 45 puts them at 0, -45 and -90.
        _players.back()->GetComponent<Engine::RectTransform>()->SetAnchoredPosition({0, -step * static_cast<float>(i)});
    }
}

// Each side has its own half of the rows. Those who don't come leave theirs empty. Where everybody fights for himself,
// the rows go on with the others.
void GameInfoScreen::FillTables(const MatchInfo& match, TeamId side) const {
    // Against zombies the first part takes up the whole list, so the second call of fill below has
    // an empty range.
    const std::size_t half = _isAgainstZombies ? _players.size() : _players.size() / 2;
    std::vector<const PlayerData*> own = OrderPlayers(match, side, true), others = OrderPlayers(match, side, false);
    // With more than two teams the others are appended to the own side and the list is cut at the
    // half. With five rows a side, one own player and seven others, the first table gets him and
    // four others, the second the remaining three.
    if (!_isAgainstZombies && AreManyTeams(match)) {
        own.insert(own.end(), others.begin(), others.end());
        // The smaller of both numbers keeps the iterator within the list when fewer players have
        // come than one half holds.
        const auto middle = own.begin() + static_cast<std::ptrdiff_t>(std::min(half, own.size()));
        // The rest is copied before it is erased, since erasing ends the validity of the iterator
        // in the middle.
        others.assign(middle, own.end());
        own.erase(middle, own.end());
    }
    const auto fill = [&](std::size_t from, std::size_t to, const std::vector<const PlayerData*>& players) {
        for (std::size_t i = 0; i < to - from; ++i) {
            GameInfoScreenPlayerElement& row = *_players[from + i];
            // A row without a player is hidden and not initialised. Players beyond the last row of
            // the range aren't shown.
            row.SetObjectActive(i < players.size());
            if (i >= players.size())
                continue;
            row.Init(*players[i]);
            // Comparing neighbours is enough because OrderPlayers puts squads together. Both rows
            // are coloured, since the first of a squad can't be known as such until its mate
            // follows; the earlier row has had its Init by then.
            if (i > 0 && players[i]->GroupIndex == players[i - 1]->GroupIndex) {
                row.SetAsTeammate();
                _players[from + i - 1]->SetAsTeammate();
            }
        }
    };
    fill(0, half, own);
    fill(half, _players.size(), others);
}

void GameInfoScreen::InitPvpBattle(const MatchInfo& match) {
    // Null for whoever isn't among the players. The side chosen from it serves the sign, the
    // goals, the labels and the tables alike, so they agree with each other.
    const PlayerData* own = match.GetPlayerData(Account::Instance().PlayerId());
    // Whoever watches sees the defenders as his own also in the battle.
    const TeamId side = own ? own->Team : LocalSettings::Instance().IsSpectator ? TeamId::SWAT : TeamId::GANG;
    const LevelData::Goals& goals = _levelData->goals;
    Engine::Sprite* sign = side == TeamId::GANG ? goals.gangGoalSprite : goals.swatGoalSprite;
    _defaultMissionTypeImage->Show(sign);

    const GameplayEventData* event = EventData::FindGameplayEvent(match.matchEventId);
    const bool hasDanceFloor = event && event->MatchModifiers() == MatchModifiers::DanceFloor;
    _modificatorDefaultMissionTypeImage->SetActive(hasDanceFloor);
    _modificatorDescriptionLabel->SetActive(hasDanceFloor);
    UpdateMissionTypeLabel(hasDanceFloor);

    // The role is shown only for missions with attackers, and a dance floor hides it. GANG is the
    // attacking side.
    _defaultMissionTypeExtraLabel->SetEnabled(HasAttackers(_levelData->missionType) && !hasDanceFloor);
    _defaultMissionTypeExtraLabel->SetText(TextsManager::GetText(
        side == TeamId::GANG ? "gameinfoscreen_team_role_attack" : "gameinfoscreen_team_role_defense"));
    // The second and third parts are either empty or begin with a line break, so nothing has to be
    // put between them.
    _defaultTeamGroupGoal->SetText(GoalsOf(GameScreenComponents::EventDisplays::GoalsOf(*_levelData, event), side) +
                                   AddedBy(match) + NameMissingMates(match));
    UpdateTeamLabels(match, side);
    FillTables(match, side);
}

std::string GameInfoScreen::AddedBy(const MatchInfo& match) const {
    // There may be no event; the line then depends on whether AboutOf still gives a text. Without
    // one, or if finds aren't paid for, nothing is added.
    const GameplayEventData* event = EventData::FindGameplayEvent(match.matchEventId);
    const std::string about = GameScreenComponents::EventDisplays::AboutOf(_levelData->missionType, event);
    if (!match.PaysForFinds() || about.empty())
        return {};
    const UIConfig& look = UIConfig::Instance();
    std::string text = TextsManager::GetText(about);
    // The cast gives null for another kind of event and for none. Event, best hat and its data are
    // checked in turn, and the line about the bonus is left out as soon as one is missing.
    const auto* finds = dynamic_cast<const GameplayEventHatKillConfirmData*>(event);
    const auto* best = finds ? finds->BestHat() : nullptr;
    if (const HatData* hat = best ? HatIdExtensions::GetData(best->HatId()) : nullptr)
        text += "\n" + TextsManager::GetTextFormat("event_hat_bonus", TextsManager::GetText(hat->name),
                                                   best->PickupScoreMultiplier(), look.EventCurrencySign());
    return "\n" + UIConfig::GetColorizedString(text, look.EventCurrencyColor());
}

void GameInfoScreen::UpdateMissionTypeLabel(bool hasDanceFloor) const {
    std::string text = TextsManager::GetText(_levelData->missionTypeName);
    if (hasDanceFloor)
        text += " " + UIConfig::GetColorizedString(
                          "(" + Utils::StringUtils::ToUpper(TextsManager::GetText("loveday_popup_name")) + ")",
                          UIConfig::Instance().EventCurrencyColor());
    _defaultMissionTypeLabel->SetText(std::move(text));
}

void GameInfoScreen::UpdateTeamLabels(const MatchInfo& match, TeamId side) const {
    // An average of one side against the other means nothing among many teams, so both labels are
    // switched off then. Their text is set all the same.
    const bool areTeams = !AreManyTeams(match);
    const auto show = [&](Engine::UIText& label, std::string_view key, bool isOwn) {
        label.SetEnabled(areTeams);
        label.SetText(Engine::Format("{0}\n<size=17><color={3}>{1} {2}</color></size>", TextsManager::GetText(key),
                                     TextsManager::GetText("gameinfoscreen_team_average_rating"),
                                     UIConfig::FormatValueWithCurrencyDelimiter(AverageRating(match, side, isOwn)),
                                     UIConfig::Instance().WhiteColorHex()));
    };
    const bool isWatched = LocalSettings::Instance().IsSpectator;
    show(*_blueTeamLabel, isWatched ? "tournament_team/**/1" : "gameinfoscreen_team_blue", true);
    show(*_orangeTeamLabel, isWatched ? "tournament_team/**/2" : "gameinfoscreen_team_orange", false);
}

void GameInfoScreen::InitZombieMode(const MatchInfo& match) {
    // The players are on the GANG side here. FillTables gives the rows to that side alone, as the
    // other range is empty.
    _zombieModeTeamGroupGoal->SetText(GoalsOf(_levelData->goals, TeamId::GANG));
    FillTables(match, TeamId::GANG);
}

void GameInfoScreen::InitBattleRoyale(const MatchInfo& match) {
    _battleRoyaleMissionTypeLabel->SetText(TextsManager::GetText(_levelData->missionTypeName));
    _battleRoyaleGoal->SetText(GoalsOf(_levelData->goals, TeamId::GANG) + AddedBy(match));
    // Only hands over the data; the draw is started by Show in Enable.
    _battleRoyaleGroup->SetData(match);
}

void GameInfoScreen::Enable(const EnableSate& state) {
    _waitingGroup->SetActive(!_offline); // also when it takes its own place, for whoever comes back
    // A picture without a valid key is hidden and not loaded, so its object doesn't keep showing
    // something else.
    const auto show = [](AsynchronousImage& image, const Engine::AssetReferenceAtlasedSprite& picture) {
        image.SetObjectActive(picture.RuntimeKeyIsValid());
        if (picture.RuntimeKeyIsValid())
            image.Load(picture, GameResourceUsageContext::UI_Screen);
    };
    if (_levelData) {
        show(*_wideBackground, _levelData->mapBackground);
        show(*_background4x3, _levelData->background4x3);
    }
    // Has to be read before OfferChoice, which initialises the presets with it. Resetting the flag
    // makes UpdateScreen send the index again each time the screen opens.
    _presetIndexToSend = LoadoutPresetsGroup::ChosenIndex();
    _isPresetSent = false;
    OfferChoice();
    if (_season)
        _zombieModePreset->UpdateInfo(*_season);
    if (_battleRoyaleGroup->IsActiveSelf())
        _battleRoyaleGroup->Show(_canSelectPresets);
    ClientRespawnState::onStateUpdate().Add(this, &GameInfoScreen::RefreshOperatorsLocks);
}

// Called when the screen opens and again when the player gets his choice back, so it has to set
// both states, shown and hidden. The leave button depends on the same _canSelectPresets.
void GameInfoScreen::OfferChoice() {
    const bool hasPresets = _canSelectPresets && _defaultModeGroup->IsActiveSelf();
    _loadoutPresetsGroup->SetObjectActive(hasPresets);
    if (hasPresets)
        _loadoutPresetsGroup->Initialize(_presetIndexToSend);
    _leaveButton->SetObjectActive(CanLeave());
}

void GameInfoScreen::UpdateScreen() {
    // Drops the question once its dialog is closed. While the manager is busy changing screens the
    // flag is left alone, for the handlers in Init to decide.
    if (!UIManager::Instance()->IsBusy())
        _asksToLeave &= PopupMessages().IsDialogMessageShown();
    if (!_offline)
        UpdateStatus();
    // Whoever comes back while the others fight goes on as whom he played, not as whom he had wished for. Before the
    // start he still has the choice.
    if (!_canSelectPresets && !LocalSettings::Instance().IsSpectator &&
        ClientManager::Instance()->State() == ClientManager::ClientState::GameStartCountdown) {
        // Setting this keeps the branch from running again before the next match is set up.
        // OfferChoice comes before the locks, which look at whether the presets are initialised.
        _canSelectPresets = true;
        OfferChoice();
        RefreshOperatorsLocks();
    }
    if (_loadoutPresetsGroup->IsInitialized())
        _loadoutPresetsGroup->StepByKeys(false);
    // Whoever has no choice sends nothing, so his preset isn't touched from here.
    if (!_isPresetSent && _canSelectPresets)
        SendPresetIndex();
}

void GameInfoScreen::UpdateStatus() {
    using State = ClientManager::ClientState;
    const ClientManager& session = *ClientManager::Instance();
    switch (session.State()) {
    case State::EnteringOfflineMatch:
    case State::GameStartCountdown: {
        // What is left is the duration less the whole seconds since it was received: 10 with 4
        // gone gives 6. At 0 the countdown is still shown; READY comes with -1.
        const int left = session.GameStartCountdownDuration -
                         static_cast<int>(Engine::Time::UtcNow() - session.GameStartCountdownReceivedTime);
        return _matchStatusLabel->SetText(
            left < 0 ? TextsManager::GetText("READY")
                     : TextsManager::GetTextFormat("START IN {0}", Utils::TimeFormatter::FormatSeconds(left)));
    }
    case State::PreparingMatch:
    case State::WaitingMatchSession:
        return _matchStatusLabel->SetText(TextsManager::GetText("LOOKING FOR SERVER"));
    case State::ConnectingToGameServer:
    case State::WaitingMatchInfoWithoutMeta:
        return _matchStatusLabel->SetText(TextsManager::GetText("CONNECTING"));
    case State::WaitingForOtherPlayers:
        return _matchStatusLabel->SetText(TextsManager::GetText("WAITING FOR PLAYERS"));
    // Other states leave the last text standing.
    default:
        return;
    }
}

void GameInfoScreen::RefreshOperatorsLocks() {
    _loadoutPresetsGroup->ShowHeroesInUse(false);
    // Without initialised presets there was no choice to miss, so the label is emptied. It needs
    // both heroes, the chosen one and the one he really gets.
    const HeroData* chosen = _loadoutPresetsGroup->IsInitialized() ? ClientRespawnState::MissedHero() : nullptr;
    const HeroData* own = HeroIdExtensions::GetData(ClientRespawnState::GetLocalPlayerHero());
    _otherHeroLabel->SetText(chosen && own ? TextsManager::GetTextFormat("gameinfoscreen_other_hero",
                                                                         TextsManager::GetText(chosen->name),
                                                                         TextsManager::GetText(own->name))
                                           : std::string());
}

// Any other match goes on by itself. His attempt at the zombies is only used when they come; who comes back to them has
// used it.
bool GameInfoScreen::CanLeave() const {
    // Either sign of an offline match is enough to forbid it: the one given to Init or the one of
    // the session.
    return _isAgainstZombies && _canSelectPresets && !_offline && !ClientManager::Instance()->IsOfflineMatch();
}

void GameInfoScreen::OnBackButtonClicked() {
    // Set before the question is put, so that a change of screen meanwhile finds it and can ask
    // again. If leaving isn't possible it also clears an older question.
    _asksToLeave = CanLeave();
    if (_asksToLeave)
        ClientManager::Instance()->TryLeaveMatch();
    else
        Popups().ShowDialogMessage(
            {.message = TextsManager::GetText("leave_match_later"), .ok = {{}}, .isRefusal = true, .isOver = [] {
                 // The comparison relies on the order of ClientState: Playing and whatever stands
                 // after it end the message.
                 return ClientManager::Instance()->State() >= ClientManager::ClientState::Playing;
             }});
}

void GameInfoScreen::ProcessPresetClick(LoadoutPreset& preset) {
    // Remembered before it is sent, so a failed attempt is repeated by UpdateScreen with the
    // latest click and not an earlier one.
    _presetIndexToSend = preset.Index();
    SendPresetIndex();
    if (!_isPresetSent) // nobody confirms it yet
        _loadoutPresetsGroup->SelectPreset(preset, false);
}

// Until the session can carry it, it is tried in every frame.
void GameInfoScreen::SendPresetIndex() {
    _isPresetSent = ClientManager::Instance()->SelectPreset(_presetIndexToSend);
}

void GameInfoScreen::Disable() {
    _waitingGroup->SetActive(false);
    // Has to match the Add in Enable, or the locks would still be refreshed while the screen is
    // closed. The subscriptions from Init stay, and so do the rows, until another table is built.
    ClientRespawnState::onStateUpdate().Remove(this, &GameInfoScreen::RefreshOperatorsLocks);
    _loadoutPresetsGroup->Cleanup();
    _zombieModePreset->Cleanup();
    _battleRoyaleGroup->Clear();
    _wideBackground->Unload();
    _background4x3->Unload();
}

} // namespace Game::UI
