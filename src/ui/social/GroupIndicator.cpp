/*
 * Shows or hides the two lines, above and below, that tie a list row to its neighbours, and sets
 * their length. Both setters go through Show, and Awake starts with both hidden.
 */
#include "ui/social/GroupIndicator.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

namespace Game::UI {

REFLECT(GroupIndicator, Engine::Component, FIELD(_top), FIELD(_bottom), FIELD(_topToTeamMateRoot),
        FIELD(_bottomToTeamMateRoot))

namespace {

void Show(Engine::SceneObject& part, Engine::RectTransform& line, bool enable, float height) {
    part.SetActive(enable);
    // A hidden line keeps its old height, and the width stays as it is.
    if (enable)
        line.SetSizeDelta({line.SizeDelta().x, height});
}

} // namespace

void GroupIndicator::Awake() {
    TopSetActive(false, 0);
    BottomSetActive(false, 0);
}

void GroupIndicator::TopSetActive(bool enable, float height) const {
    Show(*_top, *_topToTeamMateRoot, enable, height);
}

void GroupIndicator::BottomSetActive(bool enable, float height) const {
    Show(*_bottom, *_bottomToTeamMateRoot, enable, height);
}

} // namespace Game::UI
