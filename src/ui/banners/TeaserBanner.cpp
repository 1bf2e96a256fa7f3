/*
 * Shows one of the available teasers at a time, changes it when its time is over or it is no
 * longer available, and leads to a screen or a dialog when clicked. Showing, updating and new data
 * all end in TurnTeaser, which restarts the time, asks GetNewTeaser for another one and refreshes
 * the view. _teaser and _shownSince are the state that these steps share. A click uses whatever
 * _teaser is at that moment.
 */
#include "ui/banners/TeaserBanner.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Random.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "social/clan/Clan.h"
#include "ui/framework/UIManager.h"
#include "ui/options/OptionsScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/ProfileCollection.h"

#include <algorithm>

namespace Game::UI {

REFLECT(TeaserBanner, AbstractBanner, FIELD(_caption), FIELD(_bottomCaption), FIELD(_view), FIELD(_descriptionLabel))

namespace {

constexpr int seasonTab = 1; // of the profile, with the season's rewards

} // namespace

BannerPriority TeaserBanner::GetPriority() const {
    return TeasersConfig::Instance().GetAvailableTeasers().empty() ? BannerPriority::Inactive
                                                                   : AbstractBanner::GetPriority();
}

void TeaserBanner::OnTurn(bool isShown) {
    // Shown again before its time is over, the banner goes on with the same teaser.
    if (isShown && (!_teaser || IsTeaserOver()))
        TurnTeaser();
}

// Not under his finger.
void TeaserBanner::OnParentUpdate() {
    // The time runs on while the player holds the banner, so the teaser changes with the first
    // update after he lets go.
    if (IsTeaserOver() && !IsSelected() && !(IsAwaited() && Engine::EventSystem::IsPointing()))
        TurnTeaser();
}

void TeaserBanner::TurnTeaser() {
    // Restarted even if no other teaser is found; otherwise the time would stay over and each
    // update would search again.
    _shownSince = Engine::Time::Now();
    // Null leaves the present teaser in place, so a single one simply stays.
    if (const TeaserData* next = GetNewTeaser())
        _teaser = next;
    if (_teaser)
        UpdateView();
}

// A show time of -1 never ends. With 10, a teaser shown since 100 is over after 110, not yet at
// 110.
bool TeaserBanner::IsTeaserOver() const {
    const int showTime = TeasersConfig::Instance().teaserShowTime;
    return showTime != -1 && Engine::Time::Now() > _shownSince + showTime;
}

// What it tells of may be gone, also by newer configuration.
void TeaserBanner::OnDataChanged() {
    // If none are available any more, the old teaser stays in _teaser, but GetPriority makes the
    // banner inactive.
    if (std::ranges::count(TeasersConfig::Instance().GetAvailableTeasers(), _teaser) == 0)
        TurnTeaser();
}

// By chance, but another one. Rewards at a season's end go first.
const TeaserBanner::TeaserData* TeaserBanner::GetNewTeaser() const {
    std::vector<const TeaserData*> teasers = TeasersConfig::Instance().GetAvailableTeasers();
    // Works on a copy of the list. Taking out the present one is what makes the result differ from
    // it, and it also lets other teasers follow a season's end reward.
    std::erase(teasers, _teaser);
    float weights = 0;
    for (const TeaserData* teaser : teasers) {
        if (teaser->showCondition == TeasersConfig::ShowCondition::SeasonEndReward)
            return teaser;
        weights += teaser->weight;
    }
    // With weights 2 and 6, a number of 1.5 picks the first teaser, and 5 leaves 3 and then -3,
    // which picks the second.
    float chosen = Engine::Random::Looks().Range(0.0f, weights);
    for (const TeaserData* teaser : teasers)
        if ((chosen -= teaser->weight) <= 0)
            return teaser;
    // Nothing else was available, or rounding left a rest. TurnTeaser then keeps what it has.
    return nullptr;
}

// Needs _teaser to be set, which TurnTeaser checks before the call.
void TeaserBanner::UpdateView() {
    const int level = PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience());
    const auto& required = _teaser->levelRequiredBottomCaption;
    // For a required level of 5, a player at 4 reads the caption that names level 5, and one at 5
    // reads the usual one.
    const bool isTooEarly = _teaser->useLevelRequirementOnBottomCaption && level < required.level;
    _caption->SetText(TextsManager::GetText(_teaser->caption));
    _bottomCaption->SetText(isTooEarly ? TextsManager::GetTextFormat(required.caption, required.level)
                                       : TextsManager::GetText(_teaser->bottomCaption));
    _descriptionLabel->SetText(TextsManager::GetText(_teaser->recommendationDescription));
    _view->SetSprite(_teaser->image);
}

void TeaserBanner::OnClick() {
    // No teaser has been chosen before the first turn.
    if (!_teaser)
        return;
    Report("TeaserClick", {{"teaserIndex", TeasersConfig::Instance().GetTeaserIndex(*_teaser)}});
    TrySwitchScreen(*_teaser);
}

void TeaserBanner::TrySwitchScreen(const TeaserData& teaser) {
    using enum TeasersConfig::ScreenToGo;
    UIManager& ui = *UIManager::Instance();
    // Asks first where the teaser has something to say.
    const auto go = [&](const Engine::Action<>& open) {
        if (teaser.popup.empty())
            return open();
        // Holds a copy of open, because the dialog is answered after this function has returned.
        // The dialog is closed before the screen opens; the cancel button has no action of its own
        // here.
        const auto confirmed = [open] {
            UIManager::Instance()->HideDialog();
            open();
        };
        ui.PopupMessages().ShowDialogMessage(
            {.message = teaser.popup,
             .confirm = {{.label = TextsManager::GetText("teaser_button_confirm"), .onClick = confirmed}},
             .cancel = {{.label = TextsManager::GetText("teaser_button_close")}}});
    };
    switch (teaser._screenToGo) {
    case None:
        // Here the popup's text is the whole answer, so it is shown without a question. With
        // feature data that data handles the click, and its id must be one that GetData finds.
        if (!teaser.useFeatureTeaserData)
            return ui.PopupMessages().ShowDialogMessage(teaser.popup);
        return FeatureTeaserIdExtensions::GetData(teaser.featureTeaserDataId)->OnClick();
    case Friends:
        return go([&ui] { ui.ActivateFriendsScreen(); });
    case Feedback:
        return go([&ui] { ui.ActivateFeedbackScreen(); });
    case Clans:
        // The clan is looked up when the screen opens, not at the click, so a change while the
        // dialog is up still counts.
        return go([&ui] { Clan::Instance().IsEmpty() ? ui.ActivateEmptyClanScreen() : ui.ActivateClanScreen(); });
    case VoiceChatSetup:
        return go([&ui] {
            ui.ActivateOptionsScreen();
            // The options screen is activated first, and only then is its instance fetched and
            // pointed to the audio entry.
            ui.GetScreenInstance<OptionsScreen>()->MainTab()->PointTo(
                OptionsCategoryScrollItemView::Type::Audio,
                OptionsToggleScrollItemView::Type::SoundAndMusicConfiguration);
        });
    case Profile:
        // The profile opens without asking, even if the teaser has a popup text. Only a teaser
        // with a condition turns on the glow and goes to the season's tab.
        if (teaser.showCondition == TeasersConfig::ShowCondition::None)
            return ui.ActivateProfileScreen();
        ProfileCategoryScrollItemView::EnableGlowEffect();
        return ui.ActivateProfileScreen(seasonTab);
    }
}

} // namespace Game::UI
