/*
 * Offers the content of a loot box as cards and reports the choice to the battle. OnSelectLoot of
 * the battle's UI helper calls ShowSelectLootView, which fills the cards and opens the view;
 * LateUpdateComponent then keeps it open while the character is in the box, and reads the keys.
 * Clicks, keys and the exit button end in OnExitButtonClick, which sends _selectedLoot, empty if
 * nothing was taken, and closes. The battle royale view adds titles by origin and rarity, and lets
 * several things be picked where the offer allows it.
 */
#include "ui/battle/loot/ChooseLootView.h"

#include "battle/BattleUIHelper.h"
#include "battle/loot/LootBoxes.h"
#include "battle/royale/BattleRoyaleLoot.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/ScreenInput.h"
#include "ui/battle/buttons/ButtonHint.h"
#include "ui/battle/loot/LootUiView.h"
#include "ui/framework/OwnKeys.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/text/TextFitting.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(ChooseLootView, GameScreenComponent, FIELD(_rootCanvasGroup), FIELD(_elementsSpawnRoot),
        FIELD(_chooseLootElementTemplate), FIELD(_exitButton), FIELD(_timerLabel),
        FIELD(_currentLootTextBestFitAligner, Engine::MayBeMissing))
REFLECT(BattleRoyaleChooseLootView, ChooseLootView, FIELD(_gradients), FIELD(_defaultGradientColor), FIELD(_titleLabel),
        FIELD(_timer), FIELD(_dangerSign))

namespace {

// False as well for a null target and for one that controls nothing.
bool IsInBox(const Character* target) {
    return target && dynamic_cast<const AbstractBox*>(target->CurrentControllable());
}

} // namespace

void ChooseLootView::Init() {
    _exitButton->onClick.Add(this, &ChooseLootView::OnExitButtonClick);
    _rootCanvasGroup->OnHide.Add(this, &ChooseLootView::UnloadViews);
}

void ChooseLootView::OnScreenEnable(Character* target) {
    // Spectators may have no target, so for them this is no reason to warn. Without a target
    // nothing new is subscribed.
    if (!target) {
        if (!LocalSettings::Instance().IsSpectator)
            Engine::Log::Warning("target character is null");
        return;
    }
    constexpr double arrival = 0.5; // seconds in which a server tells where everybody is
    _arrivalEnd = Engine::Time::Now() + arrival;
    _target = target;
    // Keeps a second enabling from subscribing twice.
    StopListening();
    BattleManager::Instance()->BattleUIHelper().OnSelectLoot.Add(this, &ChooseLootView::ShowSelectLootView);
}

void ChooseLootView::StopListening() {
    if (BattleManager* battle = BattleManager::Instance())
        battle->BattleUIHelper().OnSelectLoot.Remove(this, &ChooseLootView::ShowSelectLootView);
}

void ChooseLootView::ShowSelectLootView(const Data& data) {
    // Only a box closes by time. Without a timestamp LateUpdateComponent leaves the timer's label
    // alone.
    _closeTimestamp = data.lootedPlayerId.empty() ? std::optional(data.lockTimestamp) : std::nullopt;
    _selectedLoot.clear();
    // He went back before the offer came, so it is answered at once with the selection just
    // cleared, and no card is shown.
    if (std::exchange(_isGivenUp, false))
        return OnExitButtonClick();
    InitLootUiViews(data.possibleLoot);
    _isOpen = true;
    constexpr double timeToStop = 2; // seconds
    constexpr double timeToLook = 0.4;
    // Whoever still holds a walking key from his way to the box would otherwise step off at once.
    // Step ends this time early when the keys are let go.
    _stopEnd = Engine::Time::Now() + timeToStop;
    _lookEnd = Engine::Time::Now() + timeToLook;
    StartSelection();
}

void ChooseLootView::StartSelection() {
    // Cards that are inactive or already selected are passed over.
    _selectionController = std::make_unique<CollectionElementSelectionController<LootUiView*>>(
        [](const LootUiView* view) { return view->IsActiveSelf() && !view->Selected(); }, _toChooseLootViews);
    _selectionController->SelectionChange.Add([](LootUiView* before, LootUiView* now) {
        before->Touch(false);
        now->Touch(true);
    });
    // Cards are used again for later offers, so the mark of an earlier one is taken off the others
    // here.
    for (std::size_t i = 0; i < _toChooseLootViews.size(); ++i)
        _toChooseLootViews[i]->Touch(i == 0);
}

void ChooseLootView::SelectByKeys() {
    if (!UseOwnKeys())
        return;
    namespace Action = MappedConstants::Action;
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // The button that a card shows takes it, and a click means what it points at, whatever else they do.
    const int shown = HintActionExt::ToActionId(HintAction::TakeLoot);
    // While either is held, neither the left and right actions nor walking move the selection or
    // leave the box.
    const bool isClick = Engine::Input::GetMouseButton(0), isForCard = isClick || keys.GetButton(shown);
    const Engine::Vector2 step = isForCard ? Engine::Vector2() : Step();
    const bool isLeft = !isForCard && (keys.GetButtonDown(Action::Left) || step.x < 0);
    const bool isRight = !isForCard && (keys.GetButtonDown(Action::Right) || step.x > 0);
    if (isLeft)
        _selectionController->Left();
    if (isRight)
        _selectionController->Right();
    // Whoever presses twice to open it.
    const bool isTooEarly = keys.GetButtonDown(Action::ContextAction) && Engine::Time::Now() < _lookEnd;
    // Closing goes before taking. A press that is Close and ContextAction at once doesn't close
    // within the first 0.4 seconds. ContextAction at 0.3 seconds does nothing, at 0.5 it takes the
    // current card, unless the mouse button is down, as the click then speaks for itself. Select
    // counts in frames without a ContextAction press.
    if ((keys.GetButtonDown(Action::Close) && !isTooEarly) || step.y != 0)
        OnExitButtonClick();
    else if (!isLeft && !isRight && !isTooEarly &&
             (keys.GetButtonDown(Action::ContextAction) ? !isClick : keys.GetButtonDown(Action::Select)) &&
             !_toChooseLootViews.empty())
        _selectionController->Current()->Click();
    // A taken card no longer fits the controller's condition, so the selection has to move on.
    // After a click that closed the view this is needless.
    if (_isOpen) // there is more to take
        _selectionController->LeaveInactive();
}

// Turns held walking keys into single steps: x moves between cards, and any y means to leave.
Engine::Vector2 ChooseLootView::Step() {
    constexpr float slightly = 0.5f;
    constexpr double pause = 0.4; // seconds from card to card while a key is held
    const Engine::Vector2 walk = ScreenInput::WalkByKeys();
    // Letting go ends the pause, so the next press counts at once and quick taps aren't slowed
    // down.
    if (walk.Magnitude() <= slightly)
        _stopEnd = 0;
    if (walk.Magnitude() <= slightly || Engine::Time::Now() < _stopEnd)
        return {};
    _stopEnd = Engine::Time::Now() + pause;
    const bool isSideways = std::abs(walk.x) > std::abs(walk.y);
    const auto cards = std::ranges::count_if(_toChooseLootViews, &LootUiView::IsActiveSelf);
    // With three cards a walk of (0.9, 0.2) gives (0.9, 0), a step to the right. With a single
    // card it gives (0, 1) and leaves, as does walking up, down or exactly diagonally.
    return isSideways && cards > 1 ? Engine::Vector2{walk.x, 0} : Engine::Vector2{0, 1};
}

bool ChooseLootView::GoBack() {
    // The assignment is meant: the wish is kept for ShowSelectLootView, and the result tells
    // whether there was a box to give up. LateUpdateComponent forgets the wish once he is out of
    // it.
    if (!_isOpen) // he still bends down to it, and has changed his mind
        return _isGivenUp = IsInBox(BattleManager::Instance()->LocalCharacter());
    OnExitButtonClick();
    return true;
}

void ChooseLootView::InitLootUiViews(const std::vector<UniversalLootId>& loot) {
    // Cards are added but not destroyed. After an offer of three, one of two leaves the third card
    // inactive.
    while (_toChooseLootViews.size() < loot.size()) {
        LootUiView& view = Engine::Instantiate(*_chooseLootElementTemplate, _elementsSpawnRoot);
        view.onClick.Add([this](const UniversalLootId& id) {
            if (_isOpen) // and not fading out
                OnSelectLoot(id);
        });
        if (_currentLootTextBestFitAligner)
            _currentLootTextBestFitAligner->AddLabel(view.NameLabel());
        _toChooseLootViews.push_back(&view);
    }
    for (std::size_t i = 0; i < _toChooseLootViews.size(); ++i) {
        _toChooseLootViews[i]->SetObjectActive(i < loot.size());
        if (i < loot.size())
            _toChooseLootViews[i]->SetData(_target, loot[i], true, true);
    }
}

void ChooseLootView::LateUpdateComponent(Character* target, bool immediately) {
    const bool isInBox = IsInBox(target);
    _isGivenUp &= isInBox;
    // Who comes back into a match has missed what the box offered, and leaves it.
    if (isInBox && !_isOpen && Engine::Time::Now() < _arrivalEnd) {
        // Ends the time of arrival, so that the empty answer is sent once and not in each frame.
        _arrivalEnd = 0;
        _selectedLoot.clear();
        OnExitButtonClick();
    }
    // This can only close the view; opening is left to ShowSelectLootView.
    _isOpen &= isInBox && !BattleManager::Instance()->IsGameFinished; // its result stands there then
    _rootCanvasGroup->SetShown(_isOpen, FadeUnless(immediately));
    if (!_isOpen)
        return;
    if (_closeTimestamp)
        _timerLabel->SetText(
            std::to_string(std::max(0, (*_closeTimestamp - Vexnet::NetworkEnviroment::Now()).InWholeSeconds())));
    // Comes after SetShown, so a view that a key closes begins to fade in the next frame.
    SelectByKeys();
}

// Here one thing is all that can be taken, so the first choice also closes.
void ChooseLootView::OnSelectLoot(const UniversalLootId& id) {
    _selectedLoot.push_back(id);
    OnExitButtonClick();
}

void ChooseLootView::OnExitButtonClick() {
    // The battle may already be gone when the screen is disabled.
    if (BattleManager* battle = BattleManager::Instance())
        battle->SelectLoot(_selectedLoot);
    _isOpen = false;
}

void ChooseLootView::OnScreenDisable() {
    // An open view sends what was picked so far; a closed one has sent its choice before and must
    // not repeat it.
    if (!_isOpen)
        _selectedLoot.clear(); // that is answered
    OnExitButtonClick();
    _rootCanvasGroup->Hide(Fade::None);
    StopListening();
    _target = nullptr;
}

void ChooseLootView::UnloadViews() {
    for (const LootUiView* view : _toChooseLootViews)
        view->UnloadData();
}

void BattleRoyaleChooseLootView::ShowSelectLootView(const Data& data) {
    // Stored first, as the titles and OnSelectLoot read it.
    _lootData = data;
    ChooseLootView::ShowSelectLootView(data);
    const bool isChest = data.lootedPlayerId.empty();
    _timer->SetActive(isChest); // what somebody left stays open
    if (isChest)
        ShowChestTitle();
    else
        ShowEnemyTitle();
}

void BattleRoyaleChooseLootView::LateUpdateComponent(Character* target, bool immediately) {
    ChooseLootView::LateUpdateComponent(target, immediately);
    // Set whether the view is open or not; a target without battleRoyaleLogic gets no sign.
    _dangerSign->SetActive(target && target->battleRoyaleLogic && !target->battleRoyaleLogic->InSafeZone());
}

// The rarer a box is, the more was in it. Who looks into it again may have found some of that elsewhere.
void BattleRoyaleChooseLootView::ShowChestTitle() {
    using Meta::ItemRarity;
    const auto* box = dynamic_cast<const BattleRoyale::BattleRoyaleLootBox*>(_target->CurrentControllable());
    // The box's own count goes first: one that held three and now offers two still has the rare
    // title. Without such a box the offer is counted.
    const int count = box ? box->PossibleLootCount() : static_cast<int>(_lootData.possibleLoot.size());
    // Three is rare, two is uncommon, and any other count is common, also one above three.
    const ItemRarity rarity = count == 3 ? ItemRarity::Rare : count == 2 ? ItemRarity::Uncommon : ItemRarity::Common;
    _titleLabel->SetText(TextsManager::GetText(rarity == ItemRarity::Rare ? "gamescreen_battle_royale_chest_title_rare"
                                               : rarity == ItemRarity::Uncommon
                                                   ? "gamescreen_battle_royale_chest_title_uncommon"
                                                   : "gamescreen_battle_royale_chest_title_common"));
    for (Engine::Graphic* gradient : _gradients)
        gradient->SetColor(UIConfig::Instance().GetRarityColorSet(rarity).lootBackColor);
}

void BattleRoyaleChooseLootView::ShowEnemyTitle() {
    std::string title;
    if (const Character* looted = BattleManager::Instance()->GetCharacter(_lootData.lootedPlayerId)) {
        const CharacterLogic::BattleLogic& who = *looted->battleLogic;
        title = TextsManager::GetTextFormat(
            "gamescreen_battle_royale_chest_enemy_title",
            ClansConfig::FormatClanName(who.Name, who.Tag, ClansConfig::Instance().GetTagColor(who.TagColor)));
    } else {
        // The title stays empty then, which also removes the one of an earlier box.
        Engine::Log::Error("Looted Character (id:{0}) not found", _lootData.lootedPlayerId);
    }
    _titleLabel->SetText(title);
    for (Engine::Graphic* gradient : _gradients)
        gradient->SetColor(_defaultGradientColor);
}

void BattleRoyaleChooseLootView::OnSelectLoot(const UniversalLootId& id) {
    // A second click on the same thing takes it back. If three are offered and several may be
    // taken, clicking the first, the second and the first again leaves just the second, and the
    // view stays open.
    if (std::erase(_selectedLoot, id) == 0)
        _selectedLoot.push_back(id);
    // Nothing is left to pick, so no exit button is needed. Where only one may be taken, the first
    // click closes.
    const bool isComplete = _selectedLoot.size() == _lootData.possibleLoot.size();
    if (isComplete || (!_lootData.CanSelectMultipleLoot() && !_selectedLoot.empty()))
        OnExitButtonClick();
}

} // namespace Game::UI::GameScreenComponents
