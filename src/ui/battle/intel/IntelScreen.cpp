#include "ui/battle/intel/IntelScreen.h"

#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "ui/battle/intel/MapPreview.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/layout/Aligners.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OfflineLevelScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_background),
        FIELD(_mapNameLabel), FIELD(_mapTypeLabel), FIELD(_mapGoalLabel1), FIELD(_mapGoalLabel2), FIELD(_mapGoalLabel3),
        FIELD(_mapPreview))
REFLECT(IntelScreen::FilterButton, Engine::NoBase, FIELD(missionType), FIELD(toggle), FIELD(aligner))
REFLECT(IntelScreen::TeamSwitch, Engine::NoBase, FIELD(attackTeamId), FIELD(defenceTeamId), FIELD(button),
        FIELD(canvasGroup), FIELD(tumblerRect), FIELD(sideAGroup), FIELD(sideBGroup), FIELD(sideALabel),
        FIELD(sideBLabel))
REFLECT(IntelScreen, AbstractScreen, FIELD(_offlineLevelsContent), FIELD(_scrollSnap), FIELD(_acceptSlideButton),
        FIELD(_filterButtons), FIELD(_teamSwitch), FIELD(_currentMapFilter))

namespace {

bool HasSides(MissionType mission) {
    return mission != MissionType::Tutorial && mission != MissionType::Undefined;
}

// Where everybody fights for himself, everybody is a team.
TeamId TeamIn(MissionType mission, TeamId chosen) {
    return HasSides(mission) ? chosen : mission == MissionType::Tutorial ? TeamId::GANG : TeamId::A;
}

} // namespace

void OfflineLevelScrollItemView::Awake() {
    AbstractInfiniteScrollItemView::Awake();
    _button->onClick.Add(this, &OfflineLevelScrollItemView::OnClick);
}

void OfflineLevelScrollItemView::OnDataSet(const LevelData* level) {
    _mapNameLabel->SetText(level->name);
    _mapTypeLabel->SetText(level->missionTypeName);
    _background->Load(level->mapBackground);
    _mapPreview->SetData(*level, _teamId);
    ShowGoals(*level);
}

void OfflineLevelScrollItemView::ShowGoals(const LevelData& level) {
    const LevelData::Goals& goals = level.goals;
    const auto show = [](Engine::UIText& label, const std::string& key) {
        label.SetText(key.empty() ? key : TextsManager::GetText(key));
    };
    const bool isSwat = _teamId == TeamId::SWAT;
    show(*_mapGoalLabel1, isSwat ? goals.swatGoalDescription1 : goals.gangGoalDescription1);
    show(*_mapGoalLabel2, isSwat ? goals.swatGoalDescription2 : goals.gangGoalDescription2);
    show(*_mapGoalLabel3, isSwat ? goals.swatGoalDescription3 : goals.gangGoalDescription3);
}

void OfflineLevelScrollItemView::ChangeTeamId(TeamId team) {
    _teamId = team;
    if (const LevelData* level = Data())
        OnDataSet(level);
}

void OfflineLevelScrollItemView::OnCanvasEnabled() {
    AbstractInfiniteScrollItemView::OnCanvasEnabled();
    _background->Load();
}

void OfflineLevelScrollItemView::OnCanvasDisabled() {
    AbstractInfiniteScrollItemView::OnCanvasDisabled();
    _background->Unload();
}

void IntelScreen::TeamSwitch::Init() {
    _initialSwitchPosition = tumblerRect->AnchoredPosition();
    SetTeamId(attackTeamId);
}

void IntelScreen::TeamSwitch::SetTeamId(TeamId team) const {
    const bool isAttack = team == attackTeamId;
    if (!isAttack && team != defenceTeamId)
        return;
    sideAGroup->alpha = isAttack ? 1 : 0.3f;
    sideBGroup->alpha = isAttack ? 0.3f : 1;
    tumblerRect->SetAnchoredPosition(isAttack ? _initialSwitchPosition : Engine::Vector2());
}

void IntelScreen::TeamSwitch::SetSideLabelsText(std::string_view sideAKey, std::string_view sideBKey) const {
    sideALabel->SetText(TextsManager::GetText(sideAKey));
    sideBLabel->SetText(TextsManager::GetText(sideBKey));
}

std::vector<const LevelData*> IntelScreen::GetScrollData(MissionType mission) {
    std::vector<const LevelData*> levels;
    for (const LevelData* level : LevelsDataCollection::Instance()->GetOfflineLevels())
        if (!level->isDisabled && level->missionType == mission &&
            (level->IsAvailableByPlayerProgression() || LocalSettings::Instance().TestMode()))
            levels.insert(std::ranges::upper_bound(levels, level->MinPlayerRating(), {}, &LevelData::MinPlayerRating),
                          level);
    return levels;
}

void IntelScreen::MandatoryInit() {
    AbstractScreen::MandatoryInit();
    _offlineLevelsContent->onClick.Add(this, &IntelScreen::OnItemClick);
    _acceptSlideButton->onClick.Add(this, &IntelScreen::OnAcceptClick);
    _scrollSnap->onSnapTargetChanged.Add(this, &IntelScreen::OnSnapTargetChanged);
    TextsManager::onLanguageUpdate().Add(this, &IntelScreen::OnLanguageChanged);
    for (const FilterButton& filter : _filterButtons)
        filter.toggle->onValueChanged.Add(this, [this, mission = filter.missionType](bool isOn) {
            if (isOn)
                SetLevelFilter(mission);
        });
    _teamSwitch.Init();
    _teamSwitch.button->onClick.Add(this, &IntelScreen::OnSwitchClick);
    SetLevelFilter(_currentMapFilter);
    SetActivityOfFilterButtons();
}

void IntelScreen::SetLevelFilter(MissionType mission) {
    _currentMapFilter = mission;
    FillList();
    _offlineLevelsContent->ScrollTo(0, true, true, true);
    UpdateSwitchLocalization(mission);
    _teamSwitch.canvasGroup->SetActive(HasSides(mission), false, true);
    for (const FilterButton& filter : _filterButtons)
        filter.toggle->SetActive(filter.missionType == mission, false, false);
}

void IntelScreen::FillList() {
    _offlineLevelsContent->SetData(GetScrollData(_currentMapFilter));
}

void IntelScreen::SetActivityOfFilterButtons() const {
    for (const FilterButton& filter : _filterButtons) {
        const bool hasLevels = !GetScrollData(filter.missionType).empty();
        filter.toggle->GetSceneObject().SetActive(hasLevels);
        filter.aligner->SetIgnore(!hasLevels);
    }
}

void IntelScreen::UpdateSwitchLocalization(MissionType mission) const {
    if (mission == MissionType::Deathmatch || mission == MissionType::TeamDeathmatch)
        _teamSwitch.SetSideLabelsText("intel_side_a", "intel_side_b");
    else if (mission == MissionType::Control || mission == MissionType::PointControlScoring)
        _teamSwitch.SetSideLabelsText("gameinfoscreen_team_role_attack", "gameinfoscreen_team_role_defense");
}

void IntelScreen::Enable(const EnableSate& state) {
    AbstractScreen::Enable(state);
    SetActivityOfFilterButtons();
    FillList();
    for (const FilterButton& filter : _filterButtons)
        filter.toggle->OnScreenEnable();
}

void IntelScreen::Disable() {
    AbstractScreen::Disable();
    _offlineLevelsContent->Cleanup();
    for (const FilterButton& filter : _filterButtons)
        filter.toggle->OnScreenDisable();
}

void IntelScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    _offlineLevelsContent->UpdateContent();
}

void IntelScreen::OnDataChanged() {
    AbstractScreen::OnDataChanged();
    SetActivityOfFilterButtons();
}

void IntelScreen::OnLanguageChanged() {
    FillList();
    UpdateSwitchLocalization(_currentMapFilter);
}

void IntelScreen::OnSnapTargetChanged(AbstractInfiniteScrollItemView* view) {
    _currentView = static_cast<OfflineLevelScrollItemView*>(view);
    if (_currentView)
        _currentView->ChangeTeamId(_teamId);
}

void IntelScreen::OnSwitchClick() {
    _teamId = _teamId == TeamId::GANG ? TeamId::SWAT : TeamId::GANG;
    _teamSwitch.SetTeamId(_teamId);
    OnSnapTargetChanged(_currentView);
}

// One that stands aside comes to the middle first.
void IntelScreen::OnItemClick(int, int itemIndex) {
    AbstractInfiniteScrollItemView* view = _offlineLevelsContent->Items()[static_cast<std::size_t>(itemIndex)];
    if (view == _scrollSnap->SnapTarget())
        OnAcceptClick();
    else
        _offlineLevelsContent->ScrollTo(view->DataIndex, false, true, true);
}

void IntelScreen::OnAcceptClick() {
    if (_currentView && _currentView->Data() && !_offlineLevelsContent->IsBusy())
        Play(*_currentView->Data());
}

void IntelScreen::Play(const LevelData& level) const {
    UIManager::Instance()->EnterOfflineMatch(level.LevelId(), TeamIn(level.missionType, _teamId));
}

} // namespace Game::UI
