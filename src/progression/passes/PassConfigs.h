#pragma once

#include "account/Passes.h"
#include "core/frame/ConfigSingleton.h"

namespace Engine {
class Sprite;
}

namespace Game {

struct PassSpriteSet {
    REFLECTED_RECORD(PassSpriteSet)

    Engine::Sprite* icon = nullptr;
    Engine::Sprite* iconSmall = nullptr;
};

// How battle passes look.
class BattlePassConfig : public Utils::ConfigSingleton<BattlePassConfig> {
    REFLECTED(BattlePassConfig)

public:
    using SpriteSet = PassSpriteSet;
    struct ObjectiveLocalSet {
        REFLECTED_RECORD(ObjectiveLocalSet)

        BattlePass::ObjectiveType type{};
        std::string localizationKey;
    };

    // The elite ones for who has the elite pass.
    const SpriteSet& CurrentSpriteSet() const;
    // An empty one for a type without texts.
    ObjectiveLocalSet GetObjectiveLocalSet(BattlePass::ObjectiveType type) const;
    // Below so many seconds, the time that is left turns red; for clan passes, too.
    int RemainingTimeToColorTimeToRed() const { return _remainingTimeToColorTimeToRed; }

    UI::KitOpeningVisual kitOpeningVisual; // of all rewards without their own

private:
    SpriteSet _basicSpriteSet;
    SpriteSet _eliteSpriteSet;
    std::vector<ObjectiveLocalSet> _objectiveLocalSets;
    int _remainingTimeToColorTimeToRed = 0;
};

class ClanPassConfig : public Utils::ConfigSingleton<ClanPassConfig> {
    REFLECTED(ClanPassConfig)

public:
    using SpriteSet = PassSpriteSet;
    struct ObjectiveLocalSet {
        REFLECTED_RECORD(ObjectiveLocalSet)

        ClanPass::ObjectiveType type{};
        std::string localizationKey;
    };

    const SpriteSet& CurrentSpriteSet() const;
    ObjectiveLocalSet GetObjectiveLocalSet(ClanPass::ObjectiveType type) const;

private:
    SpriteSet _basicSpriteSet;
    SpriteSet _eliteSpriteSet;
    std::vector<ObjectiveLocalSet> _objectiveLocalSets;
};

} // namespace Game
