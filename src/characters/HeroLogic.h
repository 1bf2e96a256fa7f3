#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "characters/AbstractLogic.h"

namespace Game::CharacterLogic {

// What the character has from its hero: health by level, the perk, the talents, and the perk of the match's mode.
class HeroLogic : public AbstractLogic {
    REFLECTED(HeroLogic)

public:
    void OnStart(int& freeNetworkId) override;
    void OnPostStart(int& freeNetworkId) override;

private:
    void ApplyModificators(ModificatorApplicability applicability, int& freeNetworkId);
};

} // namespace Game::CharacterLogic
