#pragma once

#include "config/ids/Ids.h"
#include "content/look/AbstractVisualDataModifier.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"
#include "meta/ItemRarity.h"

#include <vector>

namespace Engine {
class Graphic;
class Material;
class UIText;
} // namespace Engine

namespace Game::UI {

// The root of an avatar frame's template. The frame gets richer with its level.
class AvatarFrameVisual : public Engine::Component {
    REFLECTED(AvatarFrameVisual)

public:
    // The ornaments of one level.
    struct GradeGroup {
        REFLECTED_RECORD(GradeGroup)

        void SetActive(bool flag) const;
        // Of the rarity; without one, ornaments keep their own colours.
        Engine::Color GetColor() const;

        bool _useColor = false;
        Meta::ItemRarity _rarity = Meta::ItemRarity::Common;
        std::vector<Engine::SceneObject*> _list;
    };

    // Level 0 has no ornaments. Gives the material for the avatar's picture, or null for the usual one.
    Engine::Material* SetData(int level, int grade);
    void Disable();
    void SetFrameFXActive(bool flag);
    Engine::Color GetColor(int level) const;
    int TierLength() const { return _tierLength; }

private:
    const GradeGroup* GroupOf(int level) const;

    std::vector<GradeGroup> _gradeGroups; // from level 1 on; the last one also serves the levels above
    std::vector<Engine::SceneObject*> _allGroups;
    int _tierLength = 0;
    int _minLevelFrameFX = 0;
    Engine::Material* _frameFXMaterial = nullptr;
    bool _useIconFX = false;
    int _minLevelIconFX = 0;
    Engine::Material* _iconFXMaterial = nullptr;
    Engine::UIText* _gradeLabel = nullptr;

    std::vector<Engine::Graphic*> _allGraphics;
    bool _isInitialized = false;
};

// Shows a frame.
class AvatarFrameView : public Engine::Component {
    REFLECTED(AvatarFrameView)

public:
    // Gives the frame's material for the avatar's picture, or null for the usual one. Beyond its last level and grade
    // the frame stays as it is there.
    Engine::Material* SetData(Data::AvatarFrameDataId frame, int level, int grade);

private:
    AvatarFrameVisual* _frameVisual = nullptr;
};

// Lets a card show a frame as if it were of another level or grade.
class AvatarFrameVisualDataModifier : public AbstractVisualDataModifier {
    REFLECTED(AvatarFrameVisualDataModifier)

public:
    void Modify(int& level, int& grade) const override;

private:
    bool _modifyLevel = true;
    int _frameLevel = 0;
    bool _modifyGrade = false;
    int _frameGrade = 0;
};

} // namespace Game::UI
