#include "abilities/modificators/SpawnVisualIntoHierrarchy.h"

#include "characters/Character.h"
#include "characters/visual/VisualLogic.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(SpawnVisualIntoHierrarchy, AbstractModificator, FIELD(_visual, Engine::MayBeMissing), FIELD(_pivot))

void SpawnVisualIntoHierrarchy::Modify(Character& character, int&) const {
    if (!_visual)
        return;
    Engine::Transform& visual = Engine::Instantiate(*_visual, &character.GetTransform()).GetTransform();
    visual.SetLocalPosition(_pivot);
    visual.SetLocalRotation({});
    if (!character.visual)
        return;
    visual.SetParent(character.visual->Hips()); // it goes down with who crouches
    character.visual->AddAccessory(visual.GetSceneObject());
}

} // namespace Game
