#pragma once

#include "content/weapons/WeaponLooks.h"

namespace Engine {
class Graphic;
class UIText;
} // namespace Engine

namespace Game::UI {

class AsynchronousImage;

// A weapon's skin by itself: its picture, in the place that this kind of skin has, its name and its rarity.
class SkinView : public Engine::Component {
    REFLECTED(SkinView)

public:
    struct SkinElement {
        REFLECTED_RECORD(SkinElement)
        WeaponSkinData::VisualType type = WeaponSkinData::VisualType::Default;
        AsynchronousImage* view = nullptr;
    };

    // Null for the stock skin, which has no picture.
    void SetData(const WeaponSkinData* skin);
    void Disable() { ClearSkinElements(); }

private:
    void UpdateSkinView(const WeaponSkinData& skin);
    void ClearSkinElements();

    std::vector<SkinElement> _elements; // skins of other types are seen in the first one
    Engine::Graphic* _border = nullptr;
    Engine::UIText* _nameLabel = nullptr;

    Engine::Material* _material = nullptr; // from the pool
};

} // namespace Game::UI
