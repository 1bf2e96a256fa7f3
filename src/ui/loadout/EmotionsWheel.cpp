#include "ui/loadout/EmotionsWheel.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/looks/HeroEmotionData.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"

#include <cmath>

namespace Game::UI {

REFLECT(HeroEmotionActionsWheelItem, Engine::UIBehaviour, FIELD(_button), FIELD(_mainImage), FIELD(_focusBorder))
REFLECT(HeroEmotionsActionsWheel, Engine::Component, FIELD(_items), FIELD(_elementOffsetFromCenter),
        FIELD(_firstElementAngleOffset), FIELD(_elementsConeAngle))

void HeroEmotionActionsWheelItem::Awake() {
    _button->onClick.Add(this, [this] { OnClick.Raise(*this); });
}

void HeroEmotionActionsWheelItem::SetEmotionData(const HeroEmotionData* emotion) {
    _emotionData = emotion;
    Engine::Sprite* icon = emotion ? emotion->Icon() : nullptr;
    _mainImage->SetSprite(icon);
    _mainImage->SetEnabled(icon);
    if (emotion)
        _mainImage->SetColor(emotion->PrimaryIconColor());
}

void HeroEmotionActionsWheelItem::SetHighlighted(bool isHighlighted) {
    _focusBorder->SetActive(isHighlighted);
}

void HeroEmotionsActionsWheel::Awake() {
    const float start = (_firstElementAngleOffset - 180) * Engine::Mathf::DegToRad;
    const float step = _elementsConeAngle * Engine::Mathf::DegToRad / static_cast<float>(Count());
    for (int i = 0; i < Count(); ++i) {
        const float angle = start + step * static_cast<float>(i);
        ItemAt(i).GetRectTransform().SetAnchoredPosition(
            Engine::Vector2{std::sin(angle), std::cos(angle)} * _elementOffsetFromCenter);
        ItemAt(i).OnClick.Add(this, [this, i](HeroEmotionActionsWheelItem&) { OnItemClick.Raise(i); });
    }
}

void HeroEmotionsActionsWheel::FillEmotions() {
    const std::vector<Data::HeroEmotionId>& equipped = Account::Instance().EquippedEmotions();
    for (int i = 0; i < Count(); ++i)
        ItemAt(i).SetEmotionData(static_cast<std::size_t>(i) < equipped.size()
                                     ? HeroEmotionIdExtensions::GetData(equipped[static_cast<std::size_t>(i)])
                                     : nullptr);
}

void HeroEmotionsActionsWheel::SetHighlighted(int index) {
    for (int i = 0; i < Count(); ++i)
        ItemAt(i).SetHighlighted(i == index);
}

} // namespace Game::UI
