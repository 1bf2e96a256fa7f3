#include "ui/banners/BannerView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/EventSystem.h"
#include "ui/widgets/layout/Aligners.h"

namespace Game::UI {

REFLECT(BannerView, CanvasGroupScreenView, FIELD(_alignerElement, Engine::MayBeMissing), FIELD(_light))

void BannerView::Init(BannerPriority basePriority, BannerPriority alertedPriority, float showTime) {
    _basePriority = basePriority;
    _alertedPriority = alertedPriority;
    _showTime = showTime;
}

Engine::Color BannerView::Light() const {
    Engine::Color light = _light;
    light.a = CanvasGroupAlpha();
    return light;
}

bool BannerView::IsSelected() const {
    return Engine::EventSystem::IsFramedIn(GetTransform());
}

bool BannerView::IsAwaited() const {
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    return events && events->IsHeadingFor(GetSceneObject());
}

void BannerView::OnInit(IViewRoot* topParent) {
    if (_alignerElement)
        _alignerElement->SetIgnore(true);
}

void BannerView::OnSetActive(bool enabled) {
    if (_alignerElement)
        _alignerElement->SetIgnore(!enabled);
    OnTurn(enabled);
}

} // namespace Game::UI
