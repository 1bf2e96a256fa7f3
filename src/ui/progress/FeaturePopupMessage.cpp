/*
 * Fills a popup from the message in its view data: the pictures first, then the texts, then the
 * button. Which optional fields are set decides whether the body is one description or paragraphs.
 * Resources go back in two steps, the hero's view in Disable and the rest once the hide routine
 * has finished.
 */
#include "ui/progress/FeaturePopupMessage.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/info/InfoDialogParagraph.h"

namespace Game::UI {

// ShowTexts tests _descriptionLabel and _paragraphController to tell the layouts apart. One with
// the controller but no description label needs the other optional fields too, as ShowParagraphs
// uses them unchecked.
REFLECT(FeaturePopupMessage, ParallaxPopup, FIELD(_title), FIELD(_subtitle),
        FIELD(_descriptionLabel, Engine::MayBeMissing), FIELD(_scrollGroup, Engine::MayBeMissing),
        FIELD(_paragraphController, Engine::MayBeMissing), FIELD(_alternateContentGroup, Engine::MayBeMissing),
        FIELD(_altSubtitle, Engine::MayBeMissing), FIELD(_altParagraphLabel, Engine::MayBeMissing), FIELD(_imageView),
        FIELD(_backgroundImage), FIELD(_operatorView), FIELD(_buttonGroup), FIELD(_buttonLabel))

void FeaturePopupMessage::OnDataSet() {
    const auto* data = ViewData<FeaturePopupViewData>();
    if (!data)
        return;
    ShowPictures(data->message);
    ShowTexts(data->message);
    _buttonGroup->SetActive(data->showButton);
    // This default goes with the one in OnButtonClick, but each is chosen on its own: a message
    // with its own onButtonClick needs its own buttonText as well.
    _buttonLabel->SetText(TextsManager::GetText(data->message.buttonText.empty() ? "black_friday_to_the_shop"
                                                                                 : data->message.buttonText));
}

// Whatever the view type doesn't use is unloaded or switched off, so nothing remains from data set
// earlier.
void FeaturePopupMessage::ShowPictures(const FeaturePopupData& data) {
    using enum FeaturePopupData::ViewType;
    if (data.viewType == Image) {
        _imageView->GetRectTransform().SetAnchoredPosition(data.imagePosition);
        _imageView->SetSize(data.imageSize);
        _imageView->Load(data.image);
    } else {
        _imageView->Unload();
    }
    if (data.viewType == AssetReferenceBackground || data.viewType == HeroAndAssetBackground)
        _backgroundImage->Load(data.assetReferenceBackground);
    else
        _backgroundImage->Unload();
    // The view type alone isn't enough: without a valid skin the hero's view stays off and Prepare
    // isn't called.
    const bool showsHero = data.ShowsHero() && data.characterDisplayData.character.heroSkinId.IsValidValue();
    _operatorView->SetObjectActive(showsHero);
    if (showsHero)
        _operatorView->Prepare(data.renderSceneType, data.characterDisplayData);
}

void FeaturePopupMessage::ShowTexts(const FeaturePopupData& data) {
    _title->SetText(TextsManager::GetText(data.title));
    _subtitle->SetText(data.subtitle.empty() ? std::string() : TextsManager::GetText(data.subtitle));
    // The description wins if both are there; paragraphs are then ignored.
    if (_descriptionLabel)
        _descriptionLabel->SetText(TextsManager::GetText(data.description));
    else if (_paragraphController)
        ShowParagraphs(data);
}

// Needs the subtitle already set by ShowTexts, since it is copied from the label. Three paragraphs
// go to the scroll group; one or none goes to the alternate group.
void FeaturePopupMessage::ShowParagraphs(const FeaturePopupData& data) {
    _paragraphController->Cleanup();
    const bool areSeveral = data.paragraphs.size() > 1;
    _scrollGroup->SetActive(areSeveral);
    _alternateContentGroup->SetActive(!areSeveral);
    _subtitle->SetEnabled(areSeveral);
    if (areSeveral)
        return _paragraphController->DisplayParagraphs(data.paragraphs);
    _altSubtitle->SetText(_subtitle->GetText());
    _altParagraphLabel->SetText(data.paragraphs.empty() ? std::string() : data.paragraphs.front().FormattedText());
}

void FeaturePopupMessage::OnButtonClick() {
    Hide(false);
    // Read after Hide: if the data were gone by then, the click would lead to the shop.
    const auto* data = ViewData<FeaturePopupViewData>();
    if (data && data->message.onButtonClick)
        data->message.onButtonClick();
    else
        UIManager::Instance()->ActivateShopScreen(ShopTab::EventKits);
}

// Its button may lead to a screen that needs the place of the hero.
void FeaturePopupMessage::Disable() {
    _operatorView->Release();
}

// The pictures stay loaded until here, so that they don't vanish while the popup is still closing.
void FeaturePopupMessage::OnHideRoutineFinish() {
    _imageView->Unload();
    _backgroundImage->Unload();
    if (_paragraphController)
        _paragraphController->Cleanup();
}

// The view may point into the message's own timerLabel, so it must not outlive the view data.
std::string_view FeaturePopupMessage::TimerFormatString() const {
    const auto* data = ViewData<FeaturePopupViewData>();
    return data && !data->message.timerLabel.empty() ? std::string_view(data->message.timerLabel)
                                                     : "profile_season_until_the_end_timer_format";
}

// Taken from the English title, so the id doesn't change with the player's language.
std::string FeaturePopupMessage::BundleId() const {
    const auto* data = ViewData<FeaturePopupViewData>();
    return data ? TextsManager::GetTextForced(data->message.title, Meta::Language::English) : std::string();
}

} // namespace Game::UI
