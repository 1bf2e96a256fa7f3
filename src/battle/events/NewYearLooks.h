#pragma once

#include "battle/BattleManagerModule.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "engine/math/Color.h"

namespace Game {

class LUTData;

// Over New Year it snows on every level.
class NY2022MapVisualBattleManagerModule : public BattleManagerModuleBehaviour {
    REFLECTED(NY2022MapVisualBattleManagerModule)

public:
    enum class FogMode : std::int32_t { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

    struct FogSettings {
        REFLECTED_RECORD(FogSettings)

        bool enabled = false;
        Engine::Color color;
        FogMode fogMode = FogMode::Linear;
        float start = 0;   // metres, of the linear one
        float density = 0; // per metre, of the others
    };

    void ProcessMapLoaded(const MatchInfo& matchInfo) override;
    // The battle's camera may come later than the map.
    void Update() override;
    void OnDestroy() override;

private:
    void ApplyFog() const;

    Engine::SceneObject* _snowTemplate = nullptr;
    FogSettings _fogSettings;
    LUTData* _LUTData = nullptr;
    bool _isSnowDue = false;
};

// The money case is a present then, on the ground and in the hands of its carrier.
class NY2022MoneyCaseReplacementBattleManagerModule : public BattleManagerModuleBehaviour,
                                                      public ICharacterStaticPickableVisuals,
                                                      public ICharacterSkinnedPickableVisuals {
    REFLECTED(NY2022MoneyCaseReplacementBattleManagerModule)

public:
    using StaticVisuals = std::vector<CharacterHeroSkinData::PickableItemStaticVisual>;
    using SkinnedVisuals = std::vector<CharacterHeroSkinData::PickableItemSkinnedVisual>;

    struct MoneyCaseReplacement {
        REFLECTED_RECORD(MoneyCaseReplacement)

        Data::HeroSkinId heroSkinId;
        StaticVisuals staticPickableVisuals;
        SkinnedVisuals skinnedPickableVisuals;
    };

    void StartBattle() override;
    const StaticVisuals* GetCharacterStaticPickableVisuals(Data::HeroSkinId skinId) override;
    const SkinnedVisuals* GetCharacterSkinnedPickableVisuals(Data::HeroSkinId skinId) override;

private:
    template <class Visuals>
    const Visuals* Replacing(Visuals MoneyCaseReplacement::* visuals, Data::HeroSkinId skinId) const;

    Engine::SceneObject* _uncarriedMoneyCaseVisualTemplate = nullptr;
    std::vector<MoneyCaseReplacement> _specificSkinsMoneyCaseReplacement;
    MoneyCaseReplacement _defaultMoneyCaseReplacement; // for all other skins
};

} // namespace Game
