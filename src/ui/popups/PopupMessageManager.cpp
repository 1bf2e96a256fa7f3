/*
 * Keeps the shared dialog and a list of popups, and finds, opens and closes them by template. A
 * popup that opens by itself passes Register, which finds or makes its instance, then CanShow,
 * then ComeUp, and a false result means that it didn't open. Most texts for the dialog end in
 * ShowDialogMessage, which deals with an unread text before it puts in the new one. Longer
 * exchanges are chains of callbacks: the change of name goes from question to check to request,
 * and back to the question when it is refused. These callbacks run later, so they capture by value
 * and ask again for prices, screens and the connection.
 */
#include "ui/popups/PopupMessageManager.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Bytes.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountMessages.h"
#include "progression/ProgressionConfigs.h"
#include "progression/schedule/ScheduleConfig.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "shop/products/ProductPlacement.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/FoldoutActionListDialog.h"
#include "ui/progress/FeaturePopupMessage.h"
#include "ui/shop/KitOpeningScreen.h"

#include <algorithm>

namespace Game {

// An offer entry may lack its popup, so whoever goes through _offerMessages has to test
// popupMessage first.
REFLECT(UI::OfferMessage, Engine::NoBase, FIELD(placementClass), FIELD(popupMessage, Engine::MayBeMissing))
REFLECT(PopupMessageManager, Engine::Component, FIELD(_dialogMessage), FIELD(_popupMessagesRoot),
        FIELD(_settingsPopupMessageTemplate), FIELD(_foldoutActionListDialogTemplate), FIELD(_featurePopupTemplate),
        FIELD(_shortFeaturePopupTemplate), FIELD(_operatorPopupTemplate), FIELD(_autoUpgradeHeroMessageTemplate),
        FIELD(_buyTalentsPopupTemplate), FIELD(_weaponModuleInfoPopupTemplate), FIELD(_offerMessages))

std::vector<UI::AbstractPopupMessage*> PopupMessageManager::All() const {
    // The dialog comes first and the rest follow in the order in which they were made.
    // VisiblePopup relies on this order to settle ties.
    std::vector<UI::AbstractPopupMessage*> popups = {_dialogMessage};
    for (const auto& entry : _registeredPopupMessages)
        popups.push_back(entry.second);
    return popups;
}

// Hidden popups are dropped first, or one with a high sorting order would win unseen. One that
// still fades can be found here, though IsAnyPopupVisible passes over it.
UI::AbstractPopupMessage* PopupMessageManager::VisiblePopup() const {
    std::vector<UI::AbstractPopupMessage*> popups = All();
    std::erase_if(popups, [](const UI::AbstractPopupMessage* popup) { return !popup->IsVisible(); });
    std::ranges::reverse(popups); // of equal order, the newer one lies above
    // Of equals, max_element gives the first, which after the reversal is the newest. With A and
    // then B made, both of order 5, the list reads B, A and B wins. The dialog now stands last, so
    // it needs a higher order than the others to come out on top. Without a canvas the order is 0.
    const auto top = std::ranges::max_element(popups, {}, [](const UI::AbstractPopupMessage* popup) {
        const auto* canvas = popup->GetComponent<Engine::Canvas>();
        return canvas ? canvas->SortingOrder() : 0;
    });
    return top == popups.end() ? nullptr : *top;
}

bool PopupMessageManager::IsAnyPopupVisible() const {
    return std::ranges::any_of(All(), &UI::AbstractPopupMessage::IsInTheWay);
}

// The name of the template's object is the key, so two different templates with one name share
// whichever was made first. If their classes differ, the cast in RegisterPopupMessage can give
// null.
UI::AbstractPopupMessage& PopupMessageManager::Register(const UI::AbstractPopupMessage& popupMessageTemplate) {
    const std::string& name = popupMessageTemplate.GetSceneObject().name;
    const auto found = std::ranges::find(_registeredPopupMessages, name, [](const auto& entry) { return entry.first; });
    if (found != _registeredPopupMessages.end())
        return *found->second;
    UI::AbstractPopupMessage& popup =
        Utils::SceneObjectUtils::Instantiate(popupMessageTemplate, &_popupMessagesRoot->GetTransform());
    // Stored under the template's name rather than the instance's, because later searches start
    // from a template.
    _registeredPopupMessages.emplace_back(name, &popup);
    return popup;
}

bool PopupMessageManager::ShowPopupMessage(const UI::AbstractPopupMessage& popupMessageTemplate,
                                           std::shared_ptr<const UI::BasicPopupViewData> data,
                                           const Engine::Action<>& onSeen,
                                           const Engine::Action<>& onFinalCloseCallback) {
    UI::AbstractPopupMessage& popup = Register(popupMessageTemplate);
    // Has to come before the callback is added. OnFinalClose outlives this call, so the callback
    // of a refused request would go off when some later showing ends.
    if (!popup.CanShow())
        return false;
    if (onFinalCloseCallback)
        popup.OnFinalClose.push_back(onFinalCloseCallback);
    popup.ComeUp(std::move(data), onSeen);
    return true;
}

// Searches the list instead of calling Register, so a popup that was never needed isn't made just
// to be hidden. An unknown name does nothing.
void PopupMessageManager::HidePopupMessage(const UI::AbstractPopupMessage& popupMessageTemplate, bool immediately) {
    for (const auto& [name, popup] : _registeredPopupMessages)
        if (name == popupMessageTemplate.GetSceneObject().name)
            popup->Hide(immediately);
}

void PopupMessageManager::ShowFoldoutActionListDialog(const std::vector<UI::FoldoutAction>& actions,
                                                      const std::string& header) {
    // The result is used without a test, so no popup of another class may be registered under this
    // template's name. CanShow isn't asked either, since the player opens this list himself.
    auto& dialog = *RegisterPopupMessage(*_foldoutActionListDialogTemplate);
    dialog.SetData(actions, header);
    dialog.Show(false);
}

void PopupMessageManager::HideFoldoutActionListDialog() {
    HidePopupMessage(*_foldoutActionListDialogTemplate, false);
}

UI::AbstractPopupMessage* PopupMessageManager::OfferPopup(const ProductPlacement& productPlacement) {
    // The first entry whose class is the product's own or a base of it wins, so an entry for a
    // derived class must stand before that of its base. With "Game::AbstractKit" first, a later
    // entry for one particular kit is never reached. A class name that isn't found is skipped.
    const auto message = std::ranges::find_if(_offerMessages, [&](const UI::OfferMessage& offer) {
        const Engine::Type* kind = Engine::Type::Find(offer.placementClass);
        return kind && productPlacement.GetType().IsA(*kind);
    });
    // A match without a popup ends the search: that kind isn't offered, even if a later entry
    // would fit. Otherwise the popup is made here, even for a caller who only asks.
    return message == _offerMessages.end() || !message->popupMessage ? nullptr : &Register(*message->popupMessage);
}

bool PopupMessageManager::ShowOfferMessage(const ProductPlacement& productPlacement, PurchaseContext purchaseContext,
                                           AbstractOffer::ContextType offerContext) {
    UI::AbstractPopupMessage* popup = OfferPopup(productPlacement);
    // The popup gets the product that is found by its id, not the argument, and an id without one
    // opens nothing.
    ProductPlacement* product = PPIDExtensions::GetData(productPlacement.ProductPlacementId());
    if (!product || !popup || !popup->CanShow())
        return false;
    auto data = std::make_shared<UI::OfferViewData>();
    data->productPlacement = product;
    data->wasForSale = product->IsForSale();
    data->purchaseContext = purchaseContext;
    data->offerContext = offerContext;
    // The timeout is a span, while the popup needs a point on the server's clock: at 1000 with a
    // timeout of 600 it gets 1600. Without a timeout the timestamp keeps its default.
    if (const std::optional<int> timeout = productPlacement.GetOfferTimeout())
        data->timestamp = Meta::ServerTime::UtcNowTimestamp() + *timeout;
    popup->ComeUp(std::move(data));
    return true;
}

void PopupMessageManager::HideOfferMessage(bool immediately) {
    for (const UI::OfferMessage& offer : _offerMessages)
        if (offer.popupMessage)
            HidePopupMessage(*offer.popupMessage, immediately);
}

// Looks the popups up by hand, since OfferPopup or Register would make each one just to learn that
// it is hidden.
bool PopupMessageManager::IsOfferShown() const {
    return std::ranges::any_of(_offerMessages, [this](const UI::OfferMessage& offer) {
        if (!offer.popupMessage)
            return false;
        const auto found = std::ranges::find(_registeredPopupMessages, offer.popupMessage->GetSceneObject().name,
                                             [](const auto& entry) { return entry.first; });
        return found != _registeredPopupMessages.end() && found->second->IsVisible();
    });
}

// True means that a popup took the press, not that it closed: GoBack can be overridden, and Hide
// ignores a second call while the popup fades.
bool PopupMessageManager::OnBackButtonClick() {
    UI::AbstractPopupMessage* popup = VisiblePopup();
    if (popup)
        popup->GoBack();
    return popup;
}

// All returns a copy, so a popup that has another one registered while it gives way doesn't
// disturb the loop.
void PopupMessageManager::CloseAll(bool immediately) {
    for (UI::AbstractPopupMessage* popup : All())
        if (popup->IsVisible())
            popup->GiveWay(immediately);
}

// To be called before the popup closes and the screen changes, because the screen and the selected
// object are noted as they are now. Only one preview is remembered; a second call replaces the
// first.
void PopupMessageManager::ReopenAfterPreview(UI::AbstractPopupMessage& popup) {
    UIManager& manager = *UIManager::Instance();
    _previewedPopup = &popup;
    _screenBeforePreview = manager.CurrentScreen();
    const bool isFramed = Engine::EventSystem::IsFramedIn(popup.GetTransform());
    _framedBeforePreview = isFramed ? Engine::EventSystem::Current()->Selected() : nullptr;
    // Removed first, so that a second call before the return doesn't leave the handler subscribed
    // twice.
    manager.OnScreenChangeEnd.Remove(this, &PopupMessageManager::ComeBackFromPreview);
    manager.OnScreenChangeEnd.Add(this, &PopupMessageManager::ComeBackFromPreview);
}

// Runs at the end of each screen change until one leads to something other than the preview. From
// the shop to the preview and back, the popup returns; from the preview to a third screen, it is
// forgotten.
void PopupMessageManager::ComeBackFromPreview() {
    UIManager& manager = *UIManager::Instance();
    if (dynamic_cast<const UI::KitRewardsPreviewScreen*>(manager.CurrentScreen()))
        return; // he still looks
    // Before the comparison, so that the wait ends on the wrong screen too. Otherwise the popup
    // could come up much later, when he happens to return to the old one.
    manager.OnScreenChangeEnd.Remove(this, &PopupMessageManager::ComeBackFromPreview);
    if (manager.CurrentScreen() != _screenBeforePreview)
        return;
    _previewedPopup->ComeUpAgain();
    Engine::EventSystem* events = Engine::EventSystem::Current();
    // ComeUpAgain may decline, and then the selection must not move into a popup that isn't there.
    if (events && _framedBeforePreview && _previewedPopup->IsVisible() && !Engine::EventSystem::IsPointing())
        events->SetSelected(_framedBeforePreview.Get());
}

// What he is asked or told comes back once he is done with the next one, unless he has left the screen by then.
void PopupMessageManager::PutAside(const std::string& next) {
    // The text is taken out of the dialog, so each path below decides its fate. One equal to the
    // next text is dropped, or he would read the same thing twice.
    std::optional<UI::DialogContent> unread = _dialogMessage->TakeUnread();
    if (!unread || unread->message == next)
        return;
    // Before the test for an empty next, so that whoever set this handler hears of it even when
    // the player's own step replaced the text.
    if (unread->onUnread)
        return unread->onUnread();
    // ShowDialogMessage passes an empty text when the old one needn't come back.
    if (next.empty())
        return;
    // Keeps the text's own condition and adds the screen's. The screen is only compared, never
    // used, so it may be gone by then.
    unread->isOver = [isOver = unread->isOver, screen = UIManager::Instance()->CurrentScreen()] {
        return (isOver && isOver()) || UIManager::Instance()->CurrentScreen() != screen;
    };
    Announcements::Tell(std::move(*unread), Announcement::Rank::Interrupted, Moment::Free);
}

void PopupMessageManager::ShowDialogMessage(UI::DialogContent content) {
    // Both flags are read before content is moved into the lambda below. No button at all means
    // waiting. A lone ok button makes neither flag true, so an unread text is put aside for later;
    // a confirm button makes it his doing, and the unread text is dropped.
    const bool isWaiting = !content.confirm && !content.ok && !content.cancel;
    const bool isHisDoing = isWaiting || content.confirm; // what he read before has led him there
    const auto show = [this, isHisDoing, content = std::move(content)] {
        // Asked when the text is really shown, which may be well after the request, and before the
        // dialog gets its new content.
        const bool isOpen = _dialogMessage->IsVisible();
        PutAside(isHisDoing ? std::string() : content.message);
        _dialogMessage->SetContent(content);
        _dialogMessage->Show(isOpen); // the next text needs no new entry
        if (content.isPassing)
            _dialogMessage->CloseOnceRead();
    };
    // A waiting text can't be put off: an EndWaiting that came sooner would find nothing to hide,
    // and the text would then appear with nobody to end it.
    if (isWaiting)
        show();
    else // a screen that just opens would close it unread
        UIManager::Instance()->Tell(show);
}

// The teaser is captured by reference and marked only once the player has seen the popup, so it
// must live at least that long. If the popup closes before, the mark isn't set and it can be
// announced again.
bool PopupMessageManager::ShowFeaturePopupMessage(const AbstractFeatureTeaserData& teaser) {
    const auto data = std::make_shared<UI::FeaturePopupViewData>();
    data->message = teaser.PopupMessageData();
    data->showButton = data->message.showButton;
    if (teaser.ShowTimer())
        data->timestamp = ScheduleConfig::Instance().GetInstanceEndTimestamp(&teaser).second;
    return ShowPopupMessage(teaser.UseAlternativePopupView() ? *_shortFeaturePopupTemplate : *_featurePopupTemplate,
                            data, [&teaser] { teaser.MarkFeaturePopupMessageAsShown(); });
}

void PopupMessageManager::ShowFirstCollectibleWeapon() {
    const Account& account = Account::Instance();
    // Only for exactly one unlocked weapon that has data. With none or with two, nothing is
    // queued.
    if (const auto* first = CollectibleWeaponIdExtensions::GetData(account.GetFirstUnlockedWeaponId());
        first && account.GetUnlockedCollectibleWeaponsCount() == 1)
        Announcements::Tell({.rank = Announcement::Rank::Wish, .when = Moment::Free, .say = [this, first] {
                                 return ExplainCollectibleWeapon(*first);
                             }});
}

bool PopupMessageManager::ExplainCollectibleWeapon(const CollectibleWeaponData& weapon) {
    const auto data = std::make_shared<UI::FeaturePopupViewData>();
    UI::FeaturePopupData& message = data->message;
    message.viewType = UI::FeaturePopupData::ViewType::Hero;
    message.title = "collectible_info_popup_header1";
    message.subtitle = "collectible_info_popup_header2";
    for (const char* text : {"collectible_info_popup_text1", "collectible_info_full"})
        message.paragraphs.emplace_back().text = text;

    // The weapon is shown in the hands of the active preset's hero, in the skin and hat that are
    // selected for him.
    const Account& account = Account::Instance();
    const Data::HeroId hero = account.GetPresetHero(account.ActivePreset());
    // Bound by reference, so what is set below goes straight into the popup's data.
    auto& [character, options, hasPlaces, places] = message.characterDisplayData;
    character.heroSkinId = account.GetSelectedHeroSkin(hero);
    character.hatId = account.GetSelectedHeroHat(hero);
    // The first equippable weapon of the same class gives the weapon id, and the collectible one
    // only its geometry. Without a match the id keeps its default.
    const std::vector<WeaponData*>& weapons = WeaponsDataCollection::Instance().GetEquippableWeapons();
    if (const auto held = std::ranges::find(weapons, weapon.classType, &WeaponData::classType); held != weapons.end())
        character.weaponId = (*held)->WeaponId();
    character.weaponGeometryId = weapon.geometryId;
    using Options = UI::RenderCharacterDisplayOptions;
    options.animation = Options::AnimationDisplayInfo::DynamicIdleStart();
    options.weaponDisplayFallback = Options::EWeaponDisplayType::Primary;
    return ShowPopupMessage(*_featurePopupTemplate, data);
}

// With only an ok button this counts as something he is told, so an unread text comes back after
// it. What follows is tied to that button.
void PopupMessageManager::RefuseFor(std::string_view key, const Engine::Action<>& then) {
    ShowDialogMessage({.message = TextsManager::GetText(key), .ok = {{.onClick = then}}, .isRefusal = true});
}

// Until there is a connection again and he has read it.
static void ShowWhileDisconnected(PopupMessageManager& popups, std::string message, bool isRefusal = false) {
    // Counted from the request, so that a quick reconnection doesn't snatch the text away. Asked
    // for at second 10, with a connection at 11, it stays until 13; with one at 20, until 20,
    // unless he closes it first. Unscaled time keeps this going while the game is paused.
    constexpr double secondsToRead = 3;
    const auto isConnected = [] {
        const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
        return connection && connection->IsAuthed();
    };
    UI::DialogContent content{.message = std::move(message), .ok = {{}}, .isRefusal = isRefusal};
    // Already connected, it gets no such condition, or it would close by itself after three
    // seconds.
    if (!isConnected())
        content.isOver = [isConnected, soonest = Engine::Time::UnscaledTime() + secondsToRead] {
            return isConnected() && Engine::Time::UnscaledTime() >= soonest;
        };
    popups.ShowDialogMessage(std::move(content));
}

void PopupMessageManager::ShowConnectToChangeAccountMessage() {
    std::string message = TextsManager::GetText("dialog_message_connect_to_change_account");
    if (LaunchParams::WithoutMeta()) // nothing connects again by itself
        message += "\n" + TextsManager::GetText("dialog_message_started_offline");
    ShowWhileDisconnected(*this, std::move(message), true);
}

// Has no button, so ShowDialogMessage takes it for a waiting text and shows it at once. EndWaiting
// takes it away.
void PopupMessageManager::ShowPerformingOperationMessage(bool useOnShownAudio) {
    ShowDialogMessage({.message = TextsManager::GetText("dialog_message_performing_operation"),
                       .useOnShowAudio = useOnShownAudio,
                       .canBeHided = false});
}

void PopupMessageManager::EndWaiting() {
    // Another message may have replaced the waiting text meanwhile, such as a refusal, and that
    // one has to stay until he has read it.
    if (_dialogMessage->IsWaiting())
        HideDialogMessage();
}

// Goes straight to the dialog, so neither PutAside nor UIManager's Tell is called from here.
void PopupMessageManager::ShowPerformingOperationMessageWithTimeout(const Engine::Action<>& timeoutCallback,
                                                                    bool useOnShownAudio) {
    _dialogMessage->ShowWithTimeout(TextsManager::GetText("dialog_message_performing_operation"), timeoutCallback,
                                    useOnShownAudio);
}

void PopupMessageManager::ShowDisconnectMessage() {
    // Closed at once, so that the next text enters anew instead of taking the place of a question
    // or a waiting text.
    HideDialogMessage(true);
    if (LaunchParams::WithoutMeta()) // there was none to lose
        ShowConnectToChangeAccountMessage();
    else
        ShowWhileDisconnected(*this, TextsManager::GetText("dialog_message_disconnected_from_server"));
}

void PopupMessageManager::ShowAuthorizationFailedPopup() {
    ShowWhileDisconnected(*this, TextsManager::GetText("incorrect_authorization_parameters_orsanta"));
}

void PopupMessageManager::ShowReconnectTokenExpiredPopup() {
    ShowWhileDisconnected(*this, TextsManager::GetText("token_expiration_orsanta"));
}

void PopupMessageManager::ShowServerUpdatingMessage() {
    // exchange sets the flag and gives its old value: false the first time, which shows the
    // message, and true after that.
    if (!std::exchange(_isServerUpdatingMessageShown, true))
        ShowWhileDisconnected(*this, TextsManager::GetText("dialog_message_kick_server_is_updating"));
}

static int UsualNamePrice() {
    return AccountLimitationsConfig::Instance().GetChangeNamePrice(Account::Instance().ChangeNamePenalty());
}

// Apart from UsualNamePrice, because the free question also names what a later change will cost.
static int NamePrice() {
    return Account::Instance().NameChanges() == 0 ? 0 : UsualNamePrice(); // the first time is free
}

void PopupMessageManager::ShowChangeNameDialogMessage(const std::string& refused) {
    // Runs after the connection check, so the price and the current name are read then, not when
    // he pressed the button.
    const auto ask = [this, refused] {
        const UI::Purchase change{.itemName = "profile_card_name", .price = Price(Meta::Currency::Hard, NamePrice())};
        if (!change.CanPay())
            return;
        const int price = change.price.Value();
        // If the usual price is 100, the first change online has a text that mentions 100 and a
        // plain button. A later one has the plain text, with 100 on the button and as its stake.
        ShowDialogMessage(
            {.message = price == 0 && !LaunchParams::WithoutMeta() // nobody counts there, so it stays free
                            ? TextsManager::GetTextFormat("dialog_message_enter_name_free",
                                                          UIConfig::FormatHardCurrency(UsualNamePrice()))
                            : TextsManager::GetText("dialog_message_enter_name"),
             .stake = price > 0 ? UI::DialogStake::Price : UI::DialogStake::Nothing,
             .confirm = {{.label = price > 0 ? TextsManager::GetTextFormat("profile_unit_name_8",
                                                                           UIConfig::FormatHardCurrency(price))
                                             : TextsManager::GetText("dialog_message_change_name_confirm"),
                          .onEntered =
                              [this, change](const std::string& name) {
                                  // The price in the question is the one he agreed to. If it was
                                  // free and he has since used that change elsewhere, NamePrice is
                                  // now above 0 and he is refused instead of charged.
                                  if (change.price.Value() != NamePrice()) // he has changed it on another device
                                      return RefuseFor("dialog_price_was_changed");
                                  if (change.CanPay()) // he may have spent his gold there
                                      ChangeName(name);
                              }}},
             .cancel = {{}},
             .entry = {{.defaultText = refused.empty() ? Account::Instance().Name() : refused}}});
    };
    UIManager::ProcessAfterConnectionCheck(ask, {}, true);
}

void PopupMessageManager::ChangeName(const std::string& name) {
    if (name == Account::Instance().Name()) // which would cost him a change
        return HideDialogMessage();
    // Captures the name by value, as it runs long after this call, and hands it back so that he
    // can correct it instead of typing it anew.
    const auto askAgain = [this, name] {
        ShowChangeNameDialogMessage(name);
    };
    constexpr std::size_t minLength = 3;
    // Counts UTF-16 units, not bytes. "éé" takes four bytes in UTF-8 but only two units, so it is
    // too short.
    if (Engine::ToUtf16(name).size() < minLength)
        return RefuseFor("dialog_message_changing_name_not_enough_char", askAgain);
    // A refusal shows its message first, and closing that leads back to the question, so he can
    // try until a name is accepted or he cancels.
    UI::Operation<Meta::ChangeNameRequest>{.waiting = "dialog_message_changing_name",
                                           .otherwise = UI::Say("dialog_message_offensive_player_name", askAgain)}
        .Run([name](auto done, auto refused) { LoadoutActions::Instance().ChangeName(name, done, refused); });
}

// UIManager must exist already, as its instance is used without a test.
PopupMessageManager& UI::PopupMessages() {
    return UIManager::Instance()->PopupMessages();
}

} // namespace Game
