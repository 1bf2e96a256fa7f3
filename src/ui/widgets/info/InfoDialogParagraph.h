#pragma once

#include "engine/base/Function.h"
#include "engine/graphics/Sprite.h"
#include "engine/math/Color.h"
#include "engine/object/Ref.h"
#include "engine/ui/UIBehaviour.h"

#include <memory>

namespace Engine {
class AssetReference;
class Button;
class ContentSizeFitter;
class Texture;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

struct AnnouncementParagraph;
class AsynchronousImage;

// A text, which may do something when it is pressed, and a picture from the content or from the web.
class InfoDialogParagraph : public Engine::UIBehaviour {
    REFLECTED(InfoDialogParagraph)

public:
    ~InfoDialogParagraph() override;

    void SetText(const std::string& text, const Engine::Action<>& onClick);
    void SetImageReference(const Engine::AssetReference& assetReference);
    void SetImage(const std::string& url);
    // Takes the height that its text needs, if it can do that.
    void FitHeight();
    float Height() const { return GetRectTransform().Size().y + ImageHeight(); }
    void Reset();
    void Cleanup();

private:
    Engine::Routine Download(std::string url);
    void ShowLoading(bool isShown);
    void SetSprite(Engine::Sprite* sprite);
    float ImageHeight() const;

    Engine::UIText* _text = nullptr;
    Engine::UIImage* _knob = nullptr; // the bullet
    Engine::Button* _button = nullptr;
    Engine::UIImage* _image = nullptr; // for the web
    AsynchronousImage* _asynchronousImage = nullptr;
    Engine::SceneObject* _loadingFX = nullptr;
    Engine::Color _imageLoadingColor = Engine::Color::White();
    Engine::Sprite* _loadingErrorSprite = nullptr;
    Engine::ContentSizeFitter* _sizeFitter = nullptr;

    Engine::UIImage* _currentUsedImage = nullptr;
    std::unique_ptr<Engine::Texture> _downloadedTexture;
    Engine::Sprite _downloadedSprite;
};

// Puts paragraphs below each other into the content of a scroll view.
class InfoDialogParagraphController : public Engine::Component {
    REFLECTED(InfoDialogParagraphController)

public:
    void DisplayParagraphs(const std::vector<AnnouncementParagraph>& paragraphs);
    void Cleanup();

private:
    InfoDialogParagraph& Add(const AnnouncementParagraph& paragraph, float top);

    Engine::RectTransform* _scalableRoot = nullptr; // grows when the popup opens
    Engine::RectTransform* _contentTransform = nullptr;
    Engine::Vector2 _paragraphOffset; // x: on both sides, y: above each paragraph
    InfoDialogParagraph* _paragraphTemplate = nullptr;

    std::vector<Engine::Ref<InfoDialogParagraph>> _paragraphs;
};

} // namespace Game::UI
