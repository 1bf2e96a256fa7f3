#include "abilities/modificators/AbstractModificator.h"

#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <stdexcept>

namespace Game {

REFLECT(AbstractModificator, Engine::ConfigAsset, FIELD(_fullDescriptionKey))
REFLECT(AbstractWeaponModificator, AbstractModificator, FIELD(_restrictAffectedWeaponTypes),
        FIELD(_affectedWeaponTypes))
REFLECT(Perk, Engine::ConfigAsset, FIELD(_modificators))

std::string AbstractModificator::GetFullDescription(const ModificationContext& context) const {
    std::string text = TextsManager::GetText(_fullDescriptionKey);
    if (ValuesCount() < 1)
        return text;
    std::vector<std::string> values;
    for (int i = 0; i < ValuesCount(); ++i)
        values.push_back(GetValueDescription(i, context));
    return Engine::FormatTexts(text, values);
}

Engine::Json AbstractModificator::ExportData() const {
    throw std::logic_error("ExportData is not implemented for this modificator");
}

void AbstractWeaponModificator::Modify(Character& character, int&) const {
    if (character.modificators)
        character.modificators->weaponModificators.push_back(this);
}

void AbstractWeaponModificator::Modify(AbstractWeapon* weapon, Character* owner) const {
    if (!weapon || (_restrictAffectedWeaponTypes && std::find(_affectedWeaponTypes.begin(), _affectedWeaponTypes.end(),
                                                              weapon->Type()) == _affectedWeaponTypes.end()))
        return;
    ModifyInternal(*weapon, owner);
}

void Perk::ApplyModificators(Character& owner, ModificatorApplicability applicability, int& freeNetworkId) const {
    for (const AbstractModificator* modificator : _modificators)
        if (modificator && modificator->Applicability() == applicability)
            modificator->Modify(owner, freeNetworkId);
}

} // namespace Game
