/*
 * Draws the emotion lists as rows of an infinite scroll, where a row holds either a title or a few
 * emotions side by side. EmotionSelectScrollItemView spreads a row's emotions over its
 * EmotionViews and passes their clicks on to the row's onClick. Which emotions stand out or fade
 * is read from listVisualType in the shared emotion data, which the screen writes. A change of it
 * therefore needs just UpdateView, not new rows.
 */
#include "ui/loadout/EmotionLists.h"

#include "account/Account.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

REFLECT(EmotionView, Engine::Component, FIELD(_button), FIELD(_border), FIELD(_emotionImage), FIELD(_nameLabel),
        FIELD(_priceLabel), FIELD(_saleIndicator), FIELD(_focusBorder), FIELD(_alert), FIELD(_canvasGroup))
REFLECT(EmotionSelectScrollItemView, AbstractInfiniteScrollItemView, FIELD(_headerLabel), FIELD(_headerHeight),
        FIELD(_emotionViews))

bool EmotionRow::HasAlert() const {
    return std::ranges::any_of(emotionsData, &HeroEmotionData::HasAlert);
}

void EmotionView::Awake() {
    _button->onClick.Add(this, [this] { onClick(); });
}

// With null the old texts and images stay in the hidden view, but the cleared _emotionData keeps
// UpdateFocus from acting on them.
void EmotionView::SetData(const HeroEmotionData* emotion) {
    _emotionData = emotion;
    SetObjectActive(emotion);
    if (!emotion)
        return;
    const bool isLocked = !Account::Instance().IsHeroEmotionUnlocked(emotion->HeroEmotionId());
    const Engine::Color& color = UIConfig::Instance().GetRarityColorSet(emotion->Rarity()).color;
    _border->SetColor(color);
    _emotionImage->Show(emotion->Icon());
    _emotionImage->SetColor(emotion->PrimaryIconColor());
    _nameLabel->SetText(TextsManager::GetText(emotion->Name()));
    _nameLabel->SetColor(color);
    // Once the emotion is unlocked, the price and the sale mark are emptied explicitly, since the
    // same view is filled again with other emotions.
    _priceLabel->SetText(isLocked ? UIConfig::GetPriceString(emotion->BasePrice()) : std::string());
    _saleIndicator->SetData(isLocked ? Price::GetSaleInfo(emotion->BasePrice(), emotion->SalePrice()) : SaleInfo());
    _alert->SetActive(emotion->HasAlert());
    UpdateFocus();
}

void EmotionView::UpdateFocus() const {
    if (!_emotionData)
        return;
    // The look is tested bit by bit as flags, so standing out and fading are independent of each
    // other; with neither bit set the emotion looks ordinary.
    const auto has = [look = static_cast<int>(_emotionData->listVisualType)](HeroEmotionData::VisualType flag) {
        return (look & static_cast<int>(flag)) != 0;
    };
    _focusBorder->SetActive(has(HeroEmotionData::VisualType::Selected));
    _canvasGroup->SetShown(!has(HeroEmotionData::VisualType::Transperent));
}

// The handler keeps the position, not the emotion, and asks Data() at the click, so it stays right
// when the view gets another row. Positions past the row's end belong to hidden views.
void EmotionSelectScrollItemView::OnInit() {
    for (std::size_t i = 0; i < _emotionViews.size(); ++i)
        _emotionViews[i]->onClick = [this, i] {
            Data()->onClick(*Data()->emotionsData[i]);
        };
}

// Rows with a disabled canvas are skipped; OnCanvasEnabled fills them anew, focus included.
void EmotionSelectScrollItemView::UpdateView() {
    if (CanvasEnabled())
        for (const EmotionView* view : _emotionViews)
            view->UpdateFocus();
}

// A row without emotions is a title and takes the header's height; the width is the same for both.
Engine::Vector2 EmotionSelectScrollItemView::GetSize(const ScrollRecord& record) const {
    const Engine::Vector2 size = GetRectTransform().SizeDelta();
    return record.As<EmotionRow>()->emotionsData.empty() ? Engine::Vector2{size.x, _headerHeight} : size;
}

void EmotionSelectScrollItemView::OnDataSet(EmotionRow* row) {
    _headerLabel->SetText(row->headerString);
    // Views without an emotion are hidden: with three views and a row of two, the third gets null.
    // Emotions beyond the number of views would not be shown, so the row size used by the screen
    // must not exceed it.
    for (std::size_t i = 0; i < _emotionViews.size(); ++i)
        _emotionViews[i]->SetData(i < row->emotionsData.size() ? row->emotionsData[i] : nullptr);
}

void EmotionSelectScrollItemView::OnCanvasEnabled() {
    if (Data())
        OnDataSet(Data());
}

} // namespace Game::UI
