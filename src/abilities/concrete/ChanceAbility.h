#pragma once

#include "abilities/AbstractAbility.h"

namespace Game {

// An ability on a button that bots use by chance: now and then they think about it, if there is reason to.
class ChanceAbility : public AbstractAbility {
    REFLECTED(ChanceAbility)

public:
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    bool ShouldBeUsedByAI(const Character& owner, const Character* target) const override;

protected:
    virtual bool HasReasonForAI(const Character& owner) const { return true; }

private:
    Engine::Sprite* _useIcon = nullptr;
    float _aiCheckCooldown = 0.5f; // seconds between two thoughts
    float _usePropability = 0;     // 0 to 1
    mutable double _aiCheckTime = 0;
};

} // namespace Game
