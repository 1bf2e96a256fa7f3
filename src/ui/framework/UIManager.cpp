#include "ui/framework/UIManager.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "ui/widgets/layout/ScreenScalers.h"

namespace Game {

REFLECT(UIManager, Engine::Component, FIELD(_uiRoot), FIELD(_canvasScaler))

void UIManager::Awake() {
    Singleton::Awake();
    InitSafeArea();
}

void UIManager::InitSafeArea() {
    UI::SafeAreaUIScaler::SetGlobalScale(UI::SafeAreaUIScaler::SafeScale());
    for (UI::SafeAreaUIScaler* scaler : GetSceneObject().GetComponentsInChildren<UI::SafeAreaUIScaler>(true))
        scaler->Init();
}

Engine::Vector2 UIManager::GetScaledRectSize(float originWidth, float originHeight) {
    const UIManager* manager = Instance();
    if (!manager || !manager->_uiRoot)
        return {originWidth, originHeight};
    const float width = manager->_uiRoot->Size().x;
    return {width, width * originHeight / originWidth};
}

} // namespace Game
