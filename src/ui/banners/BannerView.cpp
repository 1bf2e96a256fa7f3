#include "ui/banners/BannerView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "ui/widgets/layout/Aligners.h"

namespace Game::UI {

REFLECT(BannerView, CanvasGroupScreenView, FIELD(_alignerElement, Engine::MayBeMissing))

void BannerView::Init(BannerPriority basePriority, BannerPriority alertedPriority, float showTime) {
    _basePriority = basePriority;
    _alertedPriority = alertedPriority;
    _showTime = showTime;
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
