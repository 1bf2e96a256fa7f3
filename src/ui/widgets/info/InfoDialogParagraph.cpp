/*
 * Builds the paragraphs of an announcement and stacks them from the top of a scroll view
 * downwards. For each one the controller makes an instance of the template, gives it text and
 * picture, fits its height and moves on by that height. A picture comes through an asset reference
 * or is downloaded in a routine; its height is read from the layout, so the stack need not wait
 * for it. Displaying anew first destroys what was there.
 */
#include "ui/widgets/info/InfoDialogParagraph.h"

#include "content/look/AnnouncementParagraph.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Jpeg.h"
#include "engine/graphics/Texture.h"
#include "engine/net/HttpRequest.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <cmath>

namespace Game::UI {

// The fields marked MayBeMissing can be null and are tested before each use; the others are used
// without a test, so a template must have them.
REFLECT(InfoDialogParagraph, Engine::UIBehaviour, FIELD(_text), FIELD(_knob, Engine::MayBeMissing), FIELD(_button),
        FIELD(_image), FIELD(_asynchronousImage, Engine::MayBeMissing), FIELD(_loadingFX, Engine::MayBeMissing),
        FIELD(_imageLoadingColor), FIELD(_loadingErrorSprite), FIELD(_sizeFitter, Engine::MayBeMissing))
REFLECT(InfoDialogParagraphController, Engine::Component, FIELD(_scalableRoot), FIELD(_contentTransform),
        FIELD(_paragraphOffset), FIELD(_paragraphTemplate))

InfoDialogParagraph::~InfoDialogParagraph() = default;

void InfoDialogParagraph::SetText(const std::string& text, const Engine::Action<>& onClick) {
    _text->SetText(text);
    _text->raycastTarget = static_cast<bool>(onClick);
    // Without this, a second SetText would leave the earlier action subscribed beside the new one.
    _button->onClick.Clear();
    if (onClick)
        _button->onClick.Add(onClick);
    if (_knob)
        _knob->SetEnabled(!text.empty());
}

void InfoDialogParagraph::SetImageReference(const Engine::AssetReference& assetReference) {
    if (!_asynchronousImage)
        return;
    _asynchronousImage->Load(assetReference);
    _currentUsedImage = &_asynchronousImage->Image();
}

void InfoDialogParagraph::SetImage(const std::string& url) {
    ShowLoading(true);
    _image->SetColor(_imageLoadingColor);
    _image->SetEnabled(true);
    _currentUsedImage = _image;
    // An earlier download that ended later would otherwise replace the newer picture.
    StopAllRoutines();
    StartRoutine(Download(url));
}

// The address is taken by value because the routine goes on after its caller has returned; a
// reference could dangle after the wait.
Engine::Routine InfoDialogParagraph::Download(std::string url) {
    const Engine::HttpRequest request(url);
    co_await Engine::Until([&request] { return request.IsDone(); });
    std::unique_ptr<Engine::Object> picture;
    if (request.HasSucceeded())
        picture = Engine::IsJpeg(request.Body()) ? Engine::ReadJpeg(url, request.Body())
                                                 : Engine::Texture::FromPng(url, request.Body());
    // Reached both when the request failed and when its data gave no picture.
    if (!picture)
        co_return SetSprite(_loadingErrorSprite);
    _downloadedTexture.reset(static_cast<Engine::Texture*>(picture.release()));
    _downloadedSprite.texture = _downloadedTexture.get();
    SetSprite(&_downloadedSprite);
}

void InfoDialogParagraph::ShowLoading(bool isShown) {
    if (_loadingFX)
        _loadingFX->SetActive(isShown);
}

void InfoDialogParagraph::SetSprite(Engine::Sprite* sprite) {
    ShowLoading(false);
    _image->SetSprite(sprite);
    _image->SetColor(Engine::Color::White());
    _image->SetEnabled(sprite != nullptr);
}

void InfoDialogParagraph::FitHeight() {
    if (_sizeFitter)
        _sizeFitter->SetLayout(Engine::Axis::Vertical);
}

float InfoDialogParagraph::ImageHeight() const {
    if (!_currentUsedImage)
        return 0;
    const Engine::RectTransform& picture = _currentUsedImage->GetRectTransform();
    // The offset from the top counts twice, as a gap above and an equal one below: a picture 200
    // high at y -10 takes 220.
    return picture.Size().y + 2 * std::abs(picture.AnchoredPosition().y);
}

void InfoDialogParagraph::Reset() {
    _image->SetEnabled(false);
    ShowLoading(false);
}

void InfoDialogParagraph::Cleanup() {
    // Routines stop first, so that no download can set a sprite afterwards. The image must then
    // let go of its sprite, which may be _downloadedSprite, a member that dies with this
    // paragraph.
    StopAllRoutines();
    if (_asynchronousImage)
        _asynchronousImage->Unload();
    _image->SetSprite(nullptr);
    _currentUsedImage = nullptr;
}

void InfoDialogParagraphController::Cleanup() {
    for (const auto& paragraph : _paragraphs)
        if (paragraph) {
            paragraph->Cleanup();
            Utils::SceneObjectUtils::Destroy(&paragraph->GetSceneObject());
        }
    _paragraphs.clear();
}

void InfoDialogParagraphController::DisplayParagraphs(const std::vector<AnnouncementParagraph>& paragraphs) {
    Cleanup();
    _scalableRoot->GetTransform().SetLocalScale(Engine::Vector3::One());
    // Distance from the content's top, growing downwards. With an offset of 10 and heights of 50
    // and 30, the paragraphs start at 10 and 70, and the content becomes 110 high.
    float top = 0;
    for (const AnnouncementParagraph& paragraph : paragraphs) {
        top += _paragraphOffset.y;
        top += Add(paragraph, top).Height();
    }
    _contentTransform->SetSizeWithCurrentAnchors(Engine::Axis::Vertical, top + _paragraphOffset.y);
    // Until the popup opens. Not every element bears a scale of 0.
    _scalableRoot->GetTransform().SetLocalScale(Engine::Vector3::One() * 0.0001f);
}

InfoDialogParagraph& InfoDialogParagraphController::Add(const AnnouncementParagraph& paragraph, float top) {
    InfoDialogParagraph& added =
        Utils::SceneObjectUtils::Instantiate(*_paragraphTemplate, &_contentTransform->GetTransform());
    _paragraphs.emplace_back(&added);
    added.Reset();
    Engine::RectTransform& place = added.GetRectTransform();
    const float height = place.Size().y, margin = _paragraphOffset.x;
    // Stretched across the content and hung from its top edge, so y offsets are negative. The
    // margins must be set before the height is fitted, because the width decides how the text
    // wraps.
    place.SetAnchors({0, 1}, {1, 1});
    place.SetOffsets({margin, -top - height}, {-margin, -top});

    added.SetText(paragraph.FormattedText(), paragraph.onClick);
    if (paragraph.hasImage) {
        if (paragraph.getImageByURL)
            added.SetImage(paragraph.imageURL);
        else
            added.SetImageReference(paragraph.assetReference);
    }
    added.FitHeight();
    // Fitting may have changed the height, so the lower edge is set again under the same top: top
    // 70 and height 30 give -100 and -70. The picture is not included; Height() adds it for the
    // next paragraph.
    place.SetOffsets({margin, -top - place.Size().y}, {-margin, -top});
    return added;
}

} // namespace Game::UI
