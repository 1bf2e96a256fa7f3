#pragma once

#include "engine/assets/AssetReference.h"
#include "engine/assets/ConfigAsset.h"
#include "meta/ItemRarity.h"

#include <string>
#include <vector>

namespace Game::UI::Configs {

// How intel looks: one sign for all, a picture for each combination of rarities.
class IntelVisualConfig : public Engine::ConfigAsset {
    REFLECTED(IntelVisualConfig)

public:
    struct IntelVisualSet {
        REFLECTED_RECORD(IntelVisualSet)

        std::vector<Meta::ItemRarity> rarities;
        Engine::AssetReferenceAtlasedSprite spriteReference;
    };

    const std::string& Sign() const { return _sign; }
    // As the interface's configuration says; its stand-in where no set has a picture for exactly these.
    static const Engine::AssetReferenceAtlasedSprite&
    GetIntelSpriteReference(const std::vector<Meta::ItemRarity>& rarities);
    // The rarity in words: where the player has to tell one kind from another.
    static std::string NameOf(Meta::ItemRarity rarity);
    // An amount with it.
    static std::string NameOf(std::int64_t amount, Meta::ItemRarity rarity);

private:
    std::vector<IntelVisualSet> _intelVisualSets;
    std::string _sign = "¬";
};

} // namespace Game::UI::Configs
