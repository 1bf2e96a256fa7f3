/*
 * Shows the frame around an avatar, with ornaments and effects that depend on its level.
 * AvatarFrameView creates the frame's template and passes it the level and grade;
 * AvatarFrameVisual then switches on one group of ornaments and returns a material for the
 * avatar's picture, which the caller has to apply.
 */
#include "ui/widgets/images/AvatarFrameVisual.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/look/UIConfig.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/RemoteReference.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIText.h"

#include <algorithm>

DEFINE_REMOTE_REFERENCE(Game::UI::AvatarFrameVisual)

namespace Game::UI {

using Engine::Graphic;
using Utils::SceneObjectUtils;

REFLECT(AvatarFrameVisual::GradeGroup, Engine::NoBase, FIELD(_useColor), FIELD(_rarity), FIELD(_list))
REFLECT(AvatarFrameVisualDataModifier, AbstractVisualDataModifier, FIELD(_modifyLevel), FIELD(_frameLevel),
        FIELD(_modifyGrade), FIELD(_frameGrade))
REFLECT(AvatarFrameVisual, Engine::Component, FIELD(_gradeGroups), FIELD(_allGroups), FIELD(_tierLength),
        FIELD(_minLevelFrameFX), FIELD(_frameFXMaterial, Engine::MayBeMissing), FIELD(_useIconFX),
        FIELD(_minLevelIconFX), FIELD(_iconFXMaterial, Engine::MayBeMissing), FIELD(_gradeLabel, Engine::MayBeMissing))
REFLECT(AvatarFrameView, Engine::Component)

Engine::Color AvatarFrameVisual::GradeGroup::GetColor() const {
    return UIConfig::Instance().GetRarityColorSet(_rarity).color;
}

void AvatarFrameVisual::GradeGroup::SetActive(bool flag) const {
    // White also clears a tint from before when the group uses no colour of its own.
    const Engine::Color color = _useColor ? GetColor() : Engine::Color::White();
    for (Engine::SceneObject* object : _list) {
        object->SetActive(flag);
        if (flag)
            for (Graphic* graphic : object->GetComponentsInChildren<Graphic>(true))
                graphic->SetColor(color);
    }
}

const AvatarFrameVisual::GradeGroup* AvatarFrameVisual::GroupOf(int level) const {
    if (_gradeGroups.empty())
        return nullptr;
    // Level 1 is index 0. With five groups, level 3 gives index 2, level 9 gives 4, and level 0 or
    // less gives 0.
    return &_gradeGroups[std::min(static_cast<std::size_t>(std::max(level - 1, 0)), _gradeGroups.size() - 1)];
}

Engine::Color AvatarFrameVisual::GetColor(int level) const {
    // Gives the rarity's colour even for a group whose _useColor is off.
    const GradeGroup* group = GroupOf(level);
    return group ? group->GetColor() : Engine::Color::White();
}

Engine::Material* AvatarFrameVisual::SetData(int level, int grade) {
    // The graphics are collected once, on first use, so those added later don't get the effect
    // material. The label is taken out to keep its own.
    if (!_isInitialized) {
        _isInitialized = true;
        _allGraphics = SceneObjectUtils::GetComponentsOnlyInChildren<Graphic>(*this);
        std::erase(_allGraphics, _gradeLabel);
    }
    // Everything goes off first, so that only one level's ornaments remain. This relies on
    // _allGroups holding every object that the groups list.
    Disable();
    if (_gradeLabel && grade > 0) {
        _gradeLabel->SetEnabled(level > 0);
        _gradeLabel->SetText(std::to_string(grade));
    }
    if (level <= 0)
        return nullptr;
    SetFrameFXActive(level >= _minLevelFrameFX);
    if (const GradeGroup* group = GroupOf(level))
        group->SetActive(true);
    // With a minimum of 4, level 3 gives null and level 4 gives the icon material.
    return _useIconFX && level >= _minLevelIconFX ? _iconFXMaterial : nullptr;
}

void AvatarFrameVisual::Disable() {
    for (Engine::SceneObject* object : _allGroups)
        object->SetActive(false);
    if (_gradeLabel)
        _gradeLabel->SetEnabled(false);
}

void AvatarFrameVisual::SetFrameFXActive(bool flag) {
    for (Graphic* graphic : _allGraphics)
        graphic->SetMaterial(flag ? _frameFXMaterial : nullptr);
}

Engine::Material* AvatarFrameView::SetData(Data::AvatarFrameDataId frame, int level, int grade) {
    // The old frame is only hidden here, not destroyed; the next valid frame replaces it.
    if (!frame.IsValidValue()) {
        if (_frameVisual)
            _frameVisual->Disable();
        return nullptr;
    }
    // Rebuilt on each call, even for the same frame. The pointer is overwritten right after, so it
    // never refers to the destroyed object.
    if (_frameVisual)
        Engine::Destroy(&_frameVisual->GetSceneObject());
    const AvatarFrameData* data = AvatarFrameDataIdExtensions::GetData(frame);
    _frameVisual =
        data && data->visualTemplate ? &Engine::Instantiate(*data->visualTemplate, &GetTransform()) : nullptr;
    if (!_frameVisual)
        return nullptr;
    const Account& account = Account::Instance();
    // -1 stands for the player's own level or grade, each on its own. With a maximum of 5, a level
    // of 7 becomes 5.
    return _frameVisual->SetData(level == -1 ? account.GetAvatarFrameLevel(frame) : std::min(level, data->maxLevel),
                                 grade == -1 ? account.GetAvatarFrameGrade(frame) : std::min(grade, data->maxGrade));
}

void AvatarFrameVisualDataModifier::Modify(int& level, int& grade) const {
    // Each value is replaced only if its flag is set; otherwise the caller's value stays.
    if (_modifyLevel)
        level = _frameLevel;
    if (_modifyGrade)
        grade = _frameGrade;
}

} // namespace Game::UI
