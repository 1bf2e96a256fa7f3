#pragma once

#include "config/ids/Ids.h"
#include "content/look/UIConfigSets.h"
#include "guide/DialogContent.h"
#include "guide/PopupViewData.h"
#include "meta/Currency.h"
#include "shop/offers/Offers.h"

#include <memory>
#include <string>
#include <string_view>

namespace Game {

class AbstractFeatureTeaserData;
class Price;
class ProductPlacement;

enum class PurchaseContext : std::int32_t;

namespace UI {
class AbstractPopupMessage;
}

// What the rules open above the screens. PopupMessageManager shows it.
class IPopups {
public:
    virtual ~IPopups() = default;

    // Something lies above the screen, or is about to. Whoever wants to speak by himself asks Announcements.
    virtual bool IsAnyPopupVisible() const = 0;

    // The dialog, with texts as they are to be shown; one that says only something has a button that closes it.
    virtual void ShowDialogMessage(UI::DialogContent content) = 0;
    void ShowDialogMessage(std::string message) { ShowDialogMessage({.message = std::move(message), .ok = {{}}}); }
    // Why he can't do what he has just tried.
    void Refuse(std::string message) {
        ShowDialogMessage({.message = std::move(message), .ok = {{}}, .isRefusal = true});
    }
    virtual bool IsSaying(std::string_view message) const = 0; // and he hasn't answered yet
    virtual void HideDialogMessage(bool immediately = false) = 0;
    virtual void ShowPerformingOperationMessage(bool useOnShownAudio = true) = 0;
    // What was waited for has come. News that took the dialog's place stay until they are read.
    virtual void EndWaiting() = 0;
    virtual void ShowDisconnectMessage() = 0;
    virtual void ShowConnectToChangeAccountMessage() = 0;
    virtual void ShowDataMismatchMessage() = 0;

    // Prices that the player can't pay.
    virtual void NotEnoughCurrencyToBuy(std::string_view itemName, const Price& price,
                                        UIConfig::NotEnoughCurrencyAction::ActionType action,
                                        Data::WeaponId weaponId = {}, Data::AbilityId abilityId = {},
                                        Data::HeroId heroId = {}) = 0;
    virtual void NotEnoughCurrencyToBuy(std::string_view itemName, const Price& price, std::string_view messageKey,
                                        const Engine::Action<>& onConfirm) = 0;
    virtual void NotEnoughClanCurrencyToBuy(std::string_view itemName, const Engine::Color& itemColor) = 0;

    // A popup that a record names, made from its template. False when it may not open now.
    virtual bool ShowPopupMessage(const UI::AbstractPopupMessage& popupMessageTemplate,
                                  std::shared_ptr<const UI::BasicPopupViewData> data,
                                  const Engine::Action<>& onSeen = {},
                                  const Engine::Action<>& onFinalCloseCallback = {}) = 0;
    virtual void HidePopupMessage(const UI::AbstractPopupMessage& popupMessageTemplate, bool immediately) = 0;
    virtual bool ShowOfferMessage(const ProductPlacement& productPlacement, PurchaseContext purchaseContext,
                                  AbstractOffer::ContextType offerContext) = 0;
    virtual bool ShowFeaturePopupMessage(const AbstractFeatureTeaserData& teaser) = 0;
};

// Those of the interface there is.
IPopups& Popups();

} // namespace Game
