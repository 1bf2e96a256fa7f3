#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine {

class Sprite;

// Shows a sprite in its rectangle.
class UIImage : public Graphic, public ILayoutElement {
    REFLECTED(UIImage)

public:
    enum class Type : std::uint8_t { Simple = 0, Sliced = 1, Tiled = 2, Filled = 3 };
    enum class FillMethod : std::uint8_t { Horizontal = 0, Vertical = 1, Radial90 = 2, Radial180 = 3, Radial360 = 4 };

    Sprite* GetSprite() const { return sprite; }
    void SetSprite(Sprite* value);
    // None hides the image.
    void Show(Sprite* value) {
        SetEnabled(value);
        SetSprite(value);
    }
    // Shown in place of the sprite until it is taken away.
    void SetOverrideSprite(Sprite* value);
    Sprite* ActiveSprite() const { return _overrideSprite ? _overrideSprite : sprite; }
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);
    void SetType(Type value);

    const Texture* MainTexture() const override;
    void SetNativeSize() override;
    LayoutSizes GetLayoutSizes(Axis axis) const override;
    // The part of its rectangle that the sprite takes, which may keep its proportions.
    Rect DrawnRect() const;

    Type type = Type::Simple;
    bool preserveAspect = false;
    bool fillCenter = true;
    FillMethod fillMethod = FillMethod::Radial360;
    // Where the filling begins: left or bottom, right or top; radial: a corner from the lower left one clockwise, or a
    // side: bottom, left, top, right for half a circle; bottom, right, top, left for a whole one.
    int fillOrigin = 0;
    bool fillClockwise = true;

protected:
    void OnPopulateMesh(UIMesh& mesh) override;

private:
    void AddSliced(UIMesh& mesh) const;
    void AddTiled(UIMesh& mesh) const;
    void AddFilled(UIMesh& mesh) const;
    void AddRadial(UIMesh& mesh) const;

    Sprite* sprite = nullptr;
    float fillAmount = 1;
    Sprite* _overrideSprite = nullptr;
};

// Shows a texture, or a part of it, as it is.
class RawImage : public Graphic {
    REFLECTED(RawImage)

public:
    const Texture* GetTexture() const { return texture; }
    void SetTexture(Texture* value);
    void SetUvRect(const Rect& value);

    const Texture* MainTexture() const override { return texture; }
    void SetNativeSize() override;

protected:
    void OnPopulateMesh(UIMesh& mesh) override;

private:
    Texture* texture = nullptr;
    Rect uvRect{0, 0, 1, 1};
};

} // namespace Engine
