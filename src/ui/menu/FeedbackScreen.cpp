/*
 * Lists the ways to support, to the community and to web pages, and opens the one clicked. The tab
 * filters its authored items by language and country and hands the rest to the list as pointers,
 * from which each row draws itself. A click waits briefly, makes sure the player is still on the
 * same screen and then acts by the item's type. UrlButton is a shorter way to a page, without a
 * list, that also reports to analytics.
 */
#include "ui/menu/FeedbackScreen.h"

#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Alerts.h"
#include "guide/WebPage.h"
#include "platform/QORVManager.h"
#include "progression/EventAlerts.h"
#include "ui/framework/UIManager.h"
#include "ui/social/DiscordPopupMessage.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

REFLECT(FeedbackScreenItemView::ItemData, Engine::NoBase, FIELD(type), FIELD(name), FIELD(description), FIELD(icon),
        FIELD(url), FIELD(visibleWithLanguages), FIELD(visibleToCountries))
REFLECT(FeedbackScreenItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_iconImage), FIELD(_name),
        FIELD(_description), FIELD(_lock), FIELD(_alertCanvasGroup))
REFLECT(FeedbackScreenTab, ListScreenTab, FIELD(_data))
REFLECT(UrlButton, Engine::Component, FIELD(_url), FIELD(_analyticsSuffix))
REFLECT(FeedbackScreen, AbstractScreen)

namespace {

using Type = FeedbackScreenItemView::Type;

// The two lists are joined by "or", and an empty one matches nobody: an item with one language and
// no countries is hidden from players of every other language.
bool IsVisible(const FeedbackScreenItemView::ItemData& item) {
    if (item.visibleWithLanguages.empty() && item.visibleToCountries.empty())
        return true;
    return std::ranges::count(item.visibleWithLanguages, LocalSettings::Instance().Language()) > 0 ||
           std::ranges::count(item.visibleToCountries, QORVManager::Instance()->Country()) > 0;
}

bool HasNews(Type type) {
    return (type == Type::Discord && AlertManager::HasAlertsOfType(DiscordAlert::StaticType)) ||
           (type == Type::OrsantaSupport && AlertManager::HasAlertsOfType(SupportAlert::StaticType));
}

} // namespace

void FeedbackScreenItemView::OnInit() {
    _button->onClick.Add(this, &FeedbackScreenItemView::OnClick);
}

void FeedbackScreenItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const auto& item = *record.As<const ItemData>();
    _name->SetText(TextsManager::GetText(item.name));
    // Only the Discord row can be locked; the condition then takes the place of its description.
    const bool isLocked = item.type == Type::Discord && DiscordPopupMessage::IsCommunityLocked();
    _description->SetText(isLocked ? DiscordPopupMessage::CommunityCondition()
                                   : TextsManager::GetText(item.description));
    _lock->SetActive(isLocked);
    _iconImage->SetSprite(item.icon);
    _button->isDefault = DataIndex == 0; // keys begin at the top
}

void FeedbackScreenItemView::UpdateView() {
    // The alert is asked for here and not when the data is set, so it can come and go while the
    // row keeps its item.
    if (const auto* item = Data().As<const ItemData>())
        _alertCanvasGroup->SetShown(HasNews(item->type));
}

void FeedbackScreenItemView::OnClick() {
    // Further clicks during the wait are dropped, so one page isn't opened twice.
    if (!_isWaitingAnimation)
        StartRoutine(ClickRoutine());
}

// The button is seen to go down before the game is left.
Engine::Routine FeedbackScreenItemView::ClickRoutine() {
    const UIManager& manager = *UIManager::Instance();
    // Remembered before the wait, to be compared with the screen that is current after it.
    const AbstractScreen* page = manager.CurrentScreen();
    _isWaitingAnimation = true;
    // Unscaled, so it ends even while game time stands still.
    co_await Engine::UnscaledSeconds(0.4f);
    // Cleared before the checks below, or leaving early would make the row deaf to later clicks.
    _isWaitingAnimation = false;
    // Read after the wait, since the row may have lost its data meanwhile.
    const auto* item = Data().As<const ItemData>();
    if (!item || manager.IsBusy() || manager.CurrentScreen() != page) // he has gone on
        co_return;
    switch (item->type) {
    case Type::OrsantaSupport:
        AlertManager::DeactivateAlerts<SupportAlert>();
        QORVManager::Instance()->ShowConversations();
        break;
    case Type::Discord:
        OpenCommunity(*item);
        break;
    // All other types differ only in their url.
    default:
        OpenWebPage(item->url);
    }
}

// While locked, the player is told the condition, and the community is neither marked as found nor
// opened.
void FeedbackScreenItemView::OpenCommunity(const ItemData& item) {
    if (DiscordPopupMessage::IsCommunityLocked())
        return DiscordPopupMessage::TellCommunityCondition();
    DiscordPopupMessage::MarkCommunityAsFound();
    OpenWebPage(item.url);
}

std::vector<ScrollRecord> FeedbackScreenTab::GetItemsData() {
    std::vector<ScrollRecord> items;
    // The records point into _data itself, so the loop takes references and _data must not change
    // while the list uses them.
    for (const auto& item : _data)
        if (IsVisible(item))
            items.emplace_back(&item);
    return items;
}

void UrlButton::Awake() {
    // The button has to sit on the same object.
    GetComponent<Engine::Button>()->onClick.Add(this, &UrlButton::OnClick);
}

void UrlButton::OnClick() {
    OpenWebPage(_url);
    Report("DiscordButton" + _analyticsSuffix);
}

void FeedbackScreenTab::Disable() {
    // Leaving the tab clears the community's alert only; the one for support stays until its row
    // is clicked.
    AlertManager::DeactivateAlerts<DiscordAlert>();
}

} // namespace Game::UI
