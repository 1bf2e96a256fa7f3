#include "content/look/IntelVisualConfig.h"

#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game::UI::Configs {

REFLECT(IntelVisualConfig::IntelVisualSet, Engine::NoBase, FIELD(rarities), FIELD(spriteReference))
REFLECT(IntelVisualConfig, Engine::ConfigAsset, FIELD(_intelVisualSets), FIELD(_sign))

const Engine::AssetReferenceAtlasedSprite&
IntelVisualConfig::GetIntelSpriteReference(const std::vector<Meta::ItemRarity>& rarities) const {
    const auto found = std::ranges::find_if(_intelVisualSets, [&](const IntelVisualSet& set) {
        return set.rarities.size() == rarities.size() &&
               std::ranges::all_of(set.rarities, [&](Meta::ItemRarity rarity) {
                   return std::ranges::find(rarities, rarity) != rarities.end();
               });
    });
    return found != _intelVisualSets.end() && found->spriteReference.RuntimeKeyIsValid()
               ? found->spriteReference
               : UIConfig::Instance()->DummySpriteReference();
}

} // namespace Game::UI::Configs
