/*
 * Shows the offline levels as cards, lets the player choose a mode and a side, and starts the
 * match. Records gathers the levels of the filters, OnFilterChanged suits the switch and the terms
 * to the mode, and Show paints the middle card. The chosen side lives in _teamId; the card and the
 * match both take it through TeamIn, so they agree on the team that is played. Accepting first
 * asks for consent if a match or a squad would go on without the player.
 */
#include "ui/battle/intel/IntelScreen.h"

#include "content/battle/LevelData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "meta/ServerConnection.h"
#include "progression/BattleEvents.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"
#include "session/Tutorial.h"
#include "social/Group.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/intel/MapPreview.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/TutorialPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/controls/TumblerSwitch.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/layout/Aligners.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"
#include "ui/widgets/lists/SliderControl.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OfflineLevelScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_background),
        FIELD(_mapNameLabel), FIELD(_mapTypeLabel), FIELD(_mapGoalLabel1), FIELD(_mapGoalLabel2), FIELD(_mapGoalLabel3),
        FIELD(_teamIcon), FIELD(_mapPreview), FIELD(_infoGroup), FIELD(_tutorialHint), FIELD(_tutorialHintText))
REFLECT(IntelScreen::FilterButton, Engine::NoBase, FIELD(missionType), FIELD(toggle), FIELD(aligner))
REFLECT(IntelScreen::TeamSwitch, Engine::NoBase, FIELD(attackTeamId), FIELD(defenceTeamId), FIELD(button),
        FIELD(canvasGroup), FIELD(tumblerRect), FIELD(sideAGroup), FIELD(sideBGroup), FIELD(sideALabel),
        FIELD(sideBLabel))
REFLECT(IntelScreen, AbstractCatalogueScreen, FIELD(_offlineLevelsSlider), FIELD(_offlineLevelsContent),
        FIELD(_acceptSlideButton), FIELD(_filterButtons), FIELD(_teamSwitch), FIELD(_currentMapFilter),
        FIELD(_termsLabel))

void OfflineLevelScrollItemView::OnInit() {
    _button->onClick.Add(this, &OfflineLevelScrollItemView::OnClick);
}

// Runs again for the same level when the team changes, and for other levels on the same card, so
// the icon and both groups are set in either case and nothing stays from before.
void OfflineLevelScrollItemView::OnDataSet(const LevelData* level) {
    _mapNameLabel->SetText(level->name);
    _mapTypeLabel->SetText(level->missionTypeName);
    _background->Load(level->mapBackground);
    _mapPreview->SetData(*level, _teamId);
    _teamIcon->Show(HasSides(level->missionType) ? _mapPreview->OwnTeamSprite(*level, _teamId) : nullptr);
    _teamIcon->SetColor(UIConfig::Instance().whiteColor);
    const bool isTutorial = level->missionType == MissionType::Tutorial;
    _infoGroup->SetActive(!isTutorial);
    _tutorialHint->SetActive(isTutorial);
    if (isTutorial)
        _tutorialHintText->SetText(TextsManager::GetText(level->tutorialHint));
    else
        ShowGoals(*level);
}

void OfflineLevelScrollItemView::ShowGoals(const LevelData& level) {
    using GameScreenComponents::EventDisplays;
    // Has to return a reference: the comparison below is one of addresses, and with a plain auto
    // the copies would never be the same object.
    const auto goalsDuring = [&](Data::EventId event) -> const LevelData::Goals& {
        return EventDisplays::GoalsOf(level, EventData::FindGameplayEvent(event));
    };
    const LevelData::Goals& goals = goalsDuring(MatchInfo::CreateOfflineMatchInfo().matchEventId);
    const auto show = [](Engine::UIText& label, const std::string& key) {
        label.SetText(key.empty() ? key : TextsManager::GetText(key));
    };
    const bool isSwat = _teamId == TeamId::SWAT;
    show(*_mapGoalLabel1, isSwat ? goals.swatGoalDescription1 : goals.gangGoalDescription1);
    show(*_mapGoalLabel2, isSwat ? goals.swatGoalDescription2 : goals.gangGoalDescription2);
    // May be written over just below: if the current event leads to other goals than the offline
    // match has, this label tells the first of those instead.
    show(*_mapGoalLabel3, isSwat ? goals.swatGoalDescription3 : goals.gangGoalDescription3);
    // Who practises here for the matches online is told that an event changes them.
    if (const LevelData::Goals& online = goalsDuring(FindCurrentBattleEvent()); &online != &goals)
        _mapGoalLabel3->SetText(TextsManager::GetTextFormat(
            "intel_event_online",
            TextsManager::GetText(isSwat ? online.swatGoalDescription1 : online.gangGoalDescription1)));
}

// A card without data just keeps the team, and OnDataSet uses it when a level comes.
void OfflineLevelScrollItemView::ChangeTeamId(TeamId team) {
    _teamId = team;
    if (const LevelData* level = Data())
        OnDataSet(level);
}

void OfflineLevelScrollItemView::OnCanvasEnabled() {
    _background->Load();
}

void OfflineLevelScrollItemView::OnCanvasDisabled() {
    _background->Unload();
}

void IntelScreen::TeamSwitch::Init() {
    // Read before the first move, while the switch still lies where it was laid out. SetTeamId
    // returns it to this place for the attackers, so a later reading could record the wrong side.
    _initialSwitchPosition = tumblerRect->AnchoredPosition();
    SetTeamId(attackTeamId);
}

void IntelScreen::TeamSwitch::SetTeamId(TeamId team) const {
    const bool isAttack = team == attackTeamId;
    // A team of neither side leaves the switch as it is.
    if (!isAttack && team != defenceTeamId)
        return;
    sideAGroup->alpha = isAttack ? 1 : 0.3f;
    sideBGroup->alpha = isAttack ? 0.3f : 1;
    // The defenders' place is (0, 0): a switch laid out at x = -60 goes to 0 for them and back to
    // -60 for the attackers.
    tumblerRect->SetAnchoredPosition(isAttack ? _initialSwitchPosition : Engine::Vector2());
}

void IntelScreen::TeamSwitch::SetSideLabelsText(std::string_view sideAKey, std::string_view sideBKey) const {
    sideALabel->SetText(TextsManager::GetText(sideAKey));
    sideBLabel->SetText(TextsManager::GetText(sideBKey));
}

std::vector<const LevelData*> IntelScreen::GetScrollData(MissionType mission) {
    std::vector<const LevelData*> levels;
    // Test mode lifts the demand on progress, but not the other conditions. upper_bound puts a
    // level behind those of equal rating: ratings 0, 100, 0 in the collection give the first, the
    // third, then the second.
    for (const LevelData* level : LevelsDataCollection::Instance().GetOfflineLevels())
        if (!level->isDisabled && level->missionType == mission && level->HasRules() &&
            (level->IsAvailableByPlayerProgression() || LocalSettings::Instance().TestMode()))
            levels.insert(std::ranges::upper_bound(levels, level->MinPlayerRating(), {}, &LevelData::MinPlayerRating),
                          level);
    return levels;
}

void IntelScreen::Init() {
    _scrollContent = _offlineLevelsContent;
    _offlineLevelsContent->OnDataSet.Add(this, [this] {
        // Without a card in the middle the slider falls back to 0.
        const auto* middle = _scrollSnap->SnapTarget();
        _offlineLevelsSlider->UpdateToggles(middle ? middle->DataIndex : 0);
    });
    // The mode as a number is the filter's value; FilterOf, FirstFilter and OnFilterChanged count
    // on the same conversion.
    for (const FilterButton& filter : _filterButtons)
        AddFilter({.value = static_cast<int>(filter.missionType), .toggle = filter.toggle, .aligner = filter.aligner});
    _acceptSlideButton->onClick.Add(this, &IntelScreen::OnAcceptClick);
    TextsManager::onLanguageUpdate().Add(this, &IntelScreen::OnLanguageChanged);
    _teamSwitch.Init();
    _teamSwitch.button->onClick.Add(this, &IntelScreen::OnSwitchClick);
}

void IntelScreen::UpdateScreen() {
    _offlineLevelsSlider->UpdateControl();
}

std::vector<const LevelData*> IntelScreen::Records() {
    std::vector<const LevelData*> levels;
    // The levels are sorted by rating within a mode, but the modes follow the order of the
    // buttons. A level whose mode has no button isn't listed.
    for (const FilterButton& filter : _filterButtons)
        for (const LevelData* level : GetScrollData(filter.missionType))
            levels.push_back(level);
    return levels;
}

int IntelScreen::FilterOf(const LevelData& level) const {
    return static_cast<int>(level.missionType);
}

// The mode that the player chose last. Nobody trains twice in a row.
int IntelScreen::FirstFilter(const std::vector<ScrollRecord>&) const {
    const bool hasTrained = _currentMapFilter == MissionType::Tutorial && Tutorial::IsPassed();
    return static_cast<int>(hasTrained ? MissionType::TeamDeathmatch : _currentMapFilter);
}

void IntelScreen::OnFilterChanged() {
    // Stored first, as the localization and the choices below read it.
    _currentMapFilter = static_cast<MissionType>(CurrentFilter());
    UpdateSwitchLocalization();
    _teamSwitch.SetTeamId(_teamId);
    // _teamId stays while the switch is hidden, and counts again in the next mode that has sides.
    _teamSwitch.canvasGroup->SetShown(HasSides(_currentMapFilter));
    const bool isGearFound =
        _currentMapFilter == MissionType::BattleRoyale || _currentMapFilter == MissionType::ZombieMode;
    // The first case wins, so a mode where gear is found shows its own terms also without meta.
    _termsLabel->SetText(isGearFound                   ? "intel_practice_found"
                         : LaunchParams::WithoutMeta() ? "intel_practice_offline"
                                                       : "intel_practice");
    _termsLabel->SetObjectActive(_currentMapFilter != MissionType::Tutorial);
}

void IntelScreen::UpdateSwitchLocalization() const {
    // Attackers are asked about first, since such a mode may have sides as well. With neither, the
    // old words stay, as OnFilterChanged hides the switch then.
    if (HasAttackers(_currentMapFilter))
        _teamSwitch.SetSideLabelsText("gameinfoscreen_team_role_attack", "gameinfoscreen_team_role_defense");
    else if (HasSides(_currentMapFilter))
        _teamSwitch.SetSideLabelsText("intel_side_a", "intel_side_b");
}

void IntelScreen::OnLanguageChanged() {
    // The switch holds words already translated, so they are set again even while the screen is
    // closed; the content waits for an open one.
    UpdateSwitchLocalization();
    if (IsEnabled())
        UpdateContent(false);
}

TeamId IntelScreen::TeamIn(const LevelData& level) const {
    // The tutorial is played as GANG, whatever the switch said last.
    return level.missionType == MissionType::Tutorial ? TeamId::GANG : _teamId;
}

void IntelScreen::Show(const LevelData& level) {
    static_cast<OfflineLevelScrollItemView*>(_scrollSnap->SnapTarget())->ChangeTeamId(TeamIn(level));
}

// A click on one of the two words beside the switch chooses that side, and one elsewhere the other than before.
static bool ChooseWord(const Engine::UIText& first, const Engine::UIText& second, bool wasSecond) {
    const auto isClicked = [](const Engine::UIText& word) {
        return word.IsEnabled() && Engine::EventSystem::IsPointingAt(*word.GetComponent<Engine::RectTransform>());
    };
    // With the second chosen, a click on it keeps it, and one on the first or elsewhere gives the
    // first. With the first chosen, a click on it keeps it, and one elsewhere gives the second.
    return isClicked(second) || (!wasSecond && !isClicked(first));
}

void IntelScreen::OnSwitchClick() {
    const bool isB = ChooseWord(*_teamSwitch.sideALabel, *_teamSwitch.sideBLabel, _teamId == _teamSwitch.defenceTeamId);
    // Set before UpdateElements, as Show takes the team from here through TeamIn.
    _teamId = isB ? _teamSwitch.defenceTeamId : _teamSwitch.attackTeamId;
    _teamSwitch.SetTeamId(_teamId);
    UpdateElements();
}

// Whoever uses a gamepad is led to the button: he may only want to look at the card.
void IntelScreen::OnCenterClick() {
    if (Engine::EventSystem::IsPointing())
        OnAcceptClick();
    else
        Engine::EventSystem::LeadOn({_acceptSlideButton});
}

namespace {

// The match that he has left, if it would still pay him, and his squad. Empty if nothing does.
std::string WhatGoesOnWithoutHim() {
    const ClientManager& session = *ClientManager::Instance();
    // Made just to ask PaysForFinds, so the type is filled in and nothing else.
    MatchInfo match;
    match.matchType = session.MatchType();
    std::string text;
    if (session.IsMatchWaiting() && match.PaysForFinds())
        text = TextsManager::GetText("intel_match_goes_on");
    // Without a line his squad soon goes on without him.
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    if (Group::Instance().IsGroupActive() && connection && !connection->IsUseless())
        text += (text.empty() ? "" : "\n") + TextsManager::GetText("intel_alone");
    return text;
}

} // namespace

void IntelScreen::OnAcceptClick() {
    const LevelData* level = CurrentRecord();
    if (!level || _scrollContent->IsBusy())
        return;
    // Holds copies of the id and the team, because the dialog may be answered after this method
    // has returned and its locals are gone.
    const auto enter = [id = level->LevelId(), team = TeamIn(*level)] {
        UIManager::Instance()->EnterOfflineMatch(id, team);
    };
    // Carries enter by value for the same reason. Training starts directly, while in other modes
    // the welcome gets the entry to run afterwards.
    const auto begin = [enter, isTraining = level->missionType == MissionType::Tutorial] {
        isTraining ? enter() : TutorialPopup::WelcomeThen(enter);
    };
    const std::string goesOn = WhatGoesOnWithoutHim();
    if (goesOn.empty())
        return begin();
    Popups().ShowDialogMessage({.message = goesOn,
                                .confirm = {{.label = TextsManager::GetText("intel_new_match"),
                                             .onClick =
                                                 [begin] {
                                                     // Closed first, as begin may bring up the welcome.
                                                     Popups().HideDialogMessage();
                                                     begin();
                                                 }}},
                                .cancel = {{}},
                                .isOver = [] {
                                    // Asked afresh, not taken from goesOn: it turns true once
                                    // neither reason holds. If one of two falls away, the message
                                    // keeps its first words.
                                    return WhatGoesOnWithoutHim().empty();
                                }});
}

} // namespace Game::UI
