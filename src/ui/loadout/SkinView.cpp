/*
 * Shows one weapon skin by name, rarity colour and picture, or the stock name on a white border if
 * there is none. SetData clears the old picture first, and Disable does the same, so a pooled
 * material is held only while it is shown.
 */
#include "ui/loadout/SkinView.h"

#include "content/look/UIConfig.h"
#include "core/pools/ObjectsPool.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <algorithm>

namespace Game::UI {

REFLECT(SkinView::SkinElement, Engine::NoBase, FIELD(type), FIELD(view))
REFLECT(SkinView, Engine::Component, FIELD(_elements), FIELD(_border), FIELD(_nameLabel))

void SkinView::SetData(const WeaponSkinData* skin) {
    ClearSkinElements();
    const UIConfig& look = UIConfig::Instance();
    _nameLabel->SetText(skin ? skin->GetFormatedName() : TextsManager::GetText(look.stockSkinName));
    _border->SetColor(skin ? look.GetRarityColorSet(skin->rarity).color : look.whiteColor);
    if (skin)
        UpdateSkinView(*skin);
}

void SkinView::UpdateSkinView(const WeaponSkinData& skin) {
    // Falls back to the first element, so the list must not be empty.
    const auto own = std::ranges::find(_elements, skin.visualType, &SkinElement::type);
    AsynchronousImage& view = *(own == _elements.end() ? _elements.front() : *own).view;
    // Without an override the view keeps the null material that ClearSkinElements has set.
    if (skin.SpriteMaterialOverride()) {
        _material = ObjectsPool::MaterialInstances().Get(skin.SpriteMaterialOverride());
        view.SetMaterial(_material);
    }
    view.Load(skin.Sprite());
}

void SkinView::ClearSkinElements() {
    for (const SkinElement& element : _elements) {
        element.view->SetMaterial(nullptr);
        element.view->Unload();
    }
    // Only after the views have let go of it. The exchange keeps a second clearing from returning
    // the same material twice.
    ObjectsPool::MaterialInstances().Release(std::exchange(_material, nullptr));
}

} // namespace Game::UI
