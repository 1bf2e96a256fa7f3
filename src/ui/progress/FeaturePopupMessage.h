#pragma once

#include "content/look/FeaturePopupData.h"
#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class CharactersRenderView;
class InfoDialogParagraphController;

struct FeaturePopupViewData : ParalaxPopupViewData {
    FeaturePopupData message;
};

// Announces something new: with a live hero or a picture, in one text or in paragraphs, and with a button that leads
// there. It gets FeaturePopupViewData.
class FeaturePopupMessage : public ParallaxPopup {
    REFLECTED(FeaturePopupMessage)

public:
    void Disable() override;

protected:
    void OnDataSet() override;
    void OnButtonClick() override;
    void OnHideRoutineFinish() override;
    std::string_view TimerFormatString() const override;
    std::string BundleId() const override;

private:
    void ShowPictures(const FeaturePopupData& data);
    void ShowTexts(const FeaturePopupData& data);
    void ShowParagraphs(const FeaturePopupData& data);

    Engine::UIText* _title = nullptr;
    Engine::UIText* _subtitle = nullptr;
    Engine::UIText* _descriptionLabel = nullptr; // in place of paragraphs
    // For several paragraphs.
    Engine::SceneObject* _scrollGroup = nullptr;
    InfoDialogParagraphController* _paragraphController = nullptr;
    // For one, or none.
    Engine::SceneObject* _alternateContentGroup = nullptr;
    Engine::UIText* _altSubtitle = nullptr;
    Engine::UIText* _altParagraphLabel = nullptr;
    AsynchronousImage* _imageView = nullptr;
    AsynchronousImage* _backgroundImage = nullptr;
    CharactersRenderView* _operatorView = nullptr;
    Engine::SceneObject* _buttonGroup = nullptr;
    Engine::UIText* _buttonLabel = nullptr;
};

} // namespace Game::UI
