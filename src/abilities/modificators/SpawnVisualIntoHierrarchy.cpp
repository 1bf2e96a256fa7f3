#include "abilities/modificators/SpawnVisualIntoHierrarchy.h"

#include "characters/Character.h"
#include "characters/visual/ModelParts.h"
#include "characters/visual/VisualLogic.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(SpawnVisualIntoHierrarchy, AbstractModificator, FIELD(_visual, Engine::MayBeMissing), FIELD(_pivot))

void SpawnVisualIntoHierrarchy::Modify(Character& character, int&) const {
    if (!_visual)
        return;
    const auto* worn = _visual->GetComponent<CharacterAccessoryVisualBehaviour>();
    Engine::Transform* bone = worn && character.visual ? character.visual->FindBone(worn->AttachBoneName()) : nullptr;
    Engine::SceneObject& visual = Engine::Instantiate(*_visual, bone ? bone : &character.GetTransform());
    visual.GetTransform().SetLocalPosition(_pivot);
    visual.GetTransform().SetLocalRotation({});
    if (character.visual)
        character.visual->AddAccessory(visual);
}

} // namespace Game
