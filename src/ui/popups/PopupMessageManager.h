#pragma once

#include "guide/IPopups.h"
#include "ui/loadout/WeaponModuleInfoPopupMessage.h"
#include "ui/popups/DialogMessage.h"

namespace Game {

class AbstractFeatureTeaserData;
class CollectibleWeaponData;
class Price;
class ProductPlacement;

enum class PurchaseContext : std::int32_t;

namespace UI {

class AbstractScreen;
class FoldoutActionListDialog;
struct FoldoutAction;

// What a popup offers, and why.
struct OfferViewData : ParalaxPopupViewData {
    ProductPlacement* productPlacement = nullptr; // newer configuration may not sell it any more
    bool wasForSale = false;                      // when it opened
    PurchaseContext purchaseContext{};
    AbstractOffer::ContextType offerContext{};
};

// The popup for offers of one kind. It gets OfferViewData.
struct OfferMessage {
    REFLECTED_RECORD(OfferMessage)

    std::string placementClass;                   // "Game::AbstractKit"; those derived from it, too
    AbstractPopupMessage* popupMessage = nullptr; // none for what isn't offered
};

} // namespace UI

// Opens everything that lies above the screens: the shared dialog with its usual messages, and popups, each made from
// its template when it is first needed and kept.
class PopupMessageManager : public Engine::Component, public IPopups {
    REFLECTED(PopupMessageManager)

public:
    // The topmost one, or null. The dialog counts before all others.
    UI::AbstractPopupMessage* VisiblePopup() const;
    // Or it opens as soon as its picture is there. One that fades doesn't count.
    bool IsAnyPopupVisible() const override;
    bool IsDialogMessageShown() const { return _dialogMessage->IsVisible(); }
    Engine::RectTransform* PopupMessagesRoot() const { return _popupMessagesRoot; }

    // The popup that is made from this template; templates of the same name share it.
    template <class T>
    T* RegisterPopupMessage(const T& popupMessageTemplate) {
        return dynamic_cast<T*>(&Register(popupMessageTemplate));
    }
    // The callbacks come once the player has seen it, and once he is done with it.
    bool ShowPopupMessage(const UI::AbstractPopupMessage& popupMessageTemplate,
                          std::shared_ptr<const UI::BasicPopupViewData> data, const Engine::Action<>& onSeen = {},
                          const Engine::Action<>& onFinalCloseCallback = {}) override;
    void HidePopupMessage(const UI::AbstractPopupMessage& popupMessageTemplate, bool immediately) override;
    // For products of this one's kind; null when there is none.
    UI::AbstractPopupMessage* OfferPopup(const ProductPlacement& productPlacement);
    // False when it has no popup, and while that may not open.
    bool ShowOfferMessage(const ProductPlacement& productPlacement, PurchaseContext purchaseContext,
                          AbstractOffer::ContextType offerContext) override;
    void HideOfferMessage(bool immediately = false);
    bool IsOfferShown() const;

    // The way back: closes the topmost one. False when there is none.
    bool OnBackButtonClick();
    void CloseAll(bool immediately);
    // The player goes from this one to a look into rewards, which closes it. Once he is back, he sees it again.
    void ReopenAfterPreview(UI::AbstractPopupMessage& popup);

    // The dialog. Texts and labels are shown as they are.
    using IPopups::ShowDialogMessage;
    void ShowDialogMessage(UI::DialogContent content) override;
    bool IsSaying(std::string_view message) const override { return _dialogMessage->IsSaying(message); }
    void HideDialogMessage(bool immediately = false) override { _dialogMessage->Hide(immediately); }

    // What the player can do with something, from where he pressed it.
    void ShowFoldoutActionListDialog(const std::vector<UI::FoldoutAction>& actions, const std::string& header);
    void HideFoldoutActionListDialog();

    // Announces something new, with a button that leads there.
    bool ShowFeaturePopupMessage(const AbstractFeatureTeaserData& teaser) override;
    // Explains collectible weapons to who has his first one, as soon as the next screen is there.
    void ShowFirstCollectibleWeapon();

    // Until it is hidden, or another message comes.
    void ShowPerformingOperationMessage(bool useOnShownAudio = true) override;
    void EndWaiting() override;
    void ShowPerformingOperationMessageWithTimeout(const Engine::Action<>& timeoutCallback, bool useOnShownAudio);
    void ShowDisconnectMessage() override;
    void ShowDataMismatchMessage() override { RefuseFor("dialog_data_mismatch"); }
    void ShowNotEnoughRewardsMessage() { RefuseFor("dialog_message_not_enough_rewards"); }
    void ShowErrorDuringPerformOperationMessage() { RefuseFor("dialog_message_error_during_perform_operation"); }
    void ShowConnectToChangeAccountMessage() override;
    void ShowEmptyInputFieldMessage(const Engine::Action<>& askAgain) {
        RefuseFor("dialog_message_empty_input_field", askAgain);
    }
    void ShowAuthorizationFailedPopup();
    void ShowReconnectTokenExpiredPopup();
    // Only once in a run.
    void ShowServerUpdatingMessage();
    // Asks for the player's new name, and has it changed. He goes on with one that was refused.
    void ShowChangeNameDialogMessage(const std::string& refused = {});

    // --- Prices that the player can't pay, in PopupMessageManagerPrices.cpp. Names of things are keys. He is led to
    // where the currency is sold.

    void NotEnoughCurrencyToBuy(std::string_view itemName, const Price& price,
                                UIConfig::NotEnoughCurrencyAction::ActionType action, Data::WeaponId weaponId = {},
                                Data::AbilityId abilityId = {}, Data::HeroId heroId = {}) override;
    static void TryToShowOffer(bool isUpgrade, Data::WeaponId weaponId, Data::AbilityId abilityId, Data::HeroId heroId);
    // The message's format gets the name, the currency's sign and the colours of both.
    void NotEnoughCurrencyToBuy(std::string_view itemName, const Price& price, std::string_view messageKey,
                                const Engine::Action<>& onConfirm) override;
    void NotEnoughClanCurrencyToBuy(std::string_view itemName, const Engine::Color& itemColor) override;
    static std::string GetNotEnoughShardsMessageString(std::string_view itemName, Meta::ItemRarity rarity,
                                                       bool isUpgrade);
    void OnCurrencyButtonClicked(Meta::Currency currency);

    // --- What an operator looks like, and what he can become, in PopupMessageManagerLoadout.cpp.

    // In a skin, with a hat, in the pose of an emotion; each may be missing.
    void TryToShowOperatorPopup(Data::HeroSkinId operatorSkinId, Data::HeroEmotionId emotionId, Data::HatId hatId,
                                const std::string& headerInfo, bool enableEventGradient = false);
    void HideOperatorPopup(bool immediately) { HidePopupMessage(*_operatorPopupTemplate, immediately); }
    void TryToShowHeroSkinPopup(Data::HeroSkinId heroSkinId);
    void TryToShowHatPopup(Data::HatId hatId);
    // Quellicons have no pose; nothing is shown for them.
    void TryToShowHeroEmotionPopup(Data::HeroEmotionId heroEmotionId);
    // For the first operator who has the shards for a higher level, if there is one. It comes once the screen and other
    // popups are at rest.
    void ShowAutoUpgradeHeroMessage();
    // What a module does, or a question about it. Without an answer to give it can only be closed.
    void ShowWeaponModuleInfoPopup(UI::WeaponModuleInfoPopupMessage::WeaponModuleInfoPopupMessageType type,
                                   const ModuleData& module, const Engine::Action<>& onConfirm = {});
    // Says that intel is short, and leads to the shop, when it is.
    void ShowBuyTalentsPopupMessage(Data::HeroId heroId, int nodeId, const Engine::Action<>& onConfirm);

    void ShowSettingsPopup() { Register(*_settingsPopupMessageTemplate).Show(false); }

private:
    void PutAside(const std::string& next);
    bool ExplainCollectibleWeapon(const CollectibleWeaponData& weapon);
    bool OfferUpgrade();
    void AskToGetCurrency(std::string message, const Price& price, const Engine::Action<>& onConfirm,
                          const Engine::Action<>& onCancel);
    void ComeBackFromPreview();
    void RefuseFor(std::string_view key, const Engine::Action<>& then = {});
    void ChangeName(const std::string& name);
    UI::AbstractPopupMessage& Register(const UI::AbstractPopupMessage& popupMessageTemplate);
    std::vector<UI::AbstractPopupMessage*> All() const;

    UI::DialogMessage* _dialogMessage = nullptr;
    Engine::RectTransform* _popupMessagesRoot = nullptr;
    UI::AbstractPopupMessage* _settingsPopupMessageTemplate = nullptr;
    UI::FoldoutActionListDialog* _foldoutActionListDialogTemplate = nullptr;
    UI::AbstractPopupMessage* _featurePopupTemplate = nullptr;      // with paragraphs
    UI::AbstractPopupMessage* _shortFeaturePopupTemplate = nullptr; // with one text
    UI::AbstractPopupMessage* _operatorPopupTemplate = nullptr;
    UI::AbstractPopupMessage* _autoUpgradeHeroMessageTemplate = nullptr;
    UI::AbstractPopupMessage* _buyTalentsPopupTemplate = nullptr;
    UI::AbstractPopupMessage* _weaponModuleInfoPopupTemplate = nullptr;
    std::vector<UI::OfferMessage> _offerMessages; // the first one for a kind counts

    // By the names of their templates, in the order in which they were made.
    std::vector<std::pair<std::string, UI::AbstractPopupMessage*>> _registeredPopupMessages;
    bool _isServerUpdatingMessageShown = false;
    std::pair<int, int> _offeredUpgrade; // the hero's id, and the level that he could reach
    UI::AbstractPopupMessage* _previewedPopup = nullptr;
    const UI::AbstractScreen* _screenBeforePreview = nullptr;
    Engine::Ref<Engine::SceneObject> _framedBeforePreview; // what led there, by arrows or a gamepad
};

namespace UI {

// The popups that the interface opens by itself; what the rules open, too, is asked of Popups().
PopupMessageManager& PopupMessages();

} // namespace UI

} // namespace Game
