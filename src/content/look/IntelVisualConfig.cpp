/*
 * Finds the picture for a combination of rarities and puts intel into words. The picture sets come
 * from the instance UIConfig points to, so the methods are static and need no object. Both names
 * end with the rarity's localized text in brackets, taken from its colour set.
 */
#include "content/look/IntelVisualConfig.h"

#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game::UI::Configs {

REFLECT(IntelVisualConfig::IntelVisualSet, Engine::NoBase, FIELD(rarities), FIELD(spriteReference))
REFLECT(IntelVisualConfig, Engine::ConfigAsset, FIELD(_intelVisualSets), FIELD(_sign))

const Engine::AssetReferenceAtlasedSprite&
IntelVisualConfig::GetIntelSpriteReference(const std::vector<Meta::ItemRarity>& rarities) {
    const UIConfig& ui = UIConfig::Instance();
    // Stands in when UIConfig has no intel config: the search then finds nothing and the dummy
    // sprite is returned, so no reference to this local leaves the method.
    const std::vector<IntelVisualSet> none;
    const std::vector<IntelVisualSet>& sets = ui.IntelVisualConfig() ? ui.IntelVisualConfig()->_intelVisualSets : none;
    const auto found = std::ranges::find_if(sets, [&](const IntelVisualSet& set) {
        // Equal sizes plus containment make the order irrelevant: {A, B} matches {B, A} but not
        // {A}. This relies on a set listing each rarity once.
        return set.rarities.size() == rarities.size() &&
               std::ranges::all_of(set.rarities, [&](Meta::ItemRarity rarity) {
                   return std::ranges::find(rarities, rarity) != rarities.end();
               });
    });
    // A matching set whose reference has no valid key also gets the dummy.
    return found != sets.end() && found->spriteReference.RuntimeKeyIsValid() ? found->spriteReference
                                                                             : ui.DummySpriteReference();
}

std::string IntelVisualConfig::NameOf(Meta::ItemRarity rarity) {
    return Engine::Format("{0} ({1})", TextsManager::GetText("shop_plans_name"),
                          TextsManager::GetText(UIConfig::Instance().GetRarityColorSet(rarity).localizationKey));
}

std::string IntelVisualConfig::NameOf(std::int64_t amount, Meta::ItemRarity rarity) {
    return Engine::Format("{0} ({1})", UIConfig::FormatIntelCurrency(amount, rarity),
                          TextsManager::GetText(UIConfig::Instance().GetRarityColorSet(rarity).localizationKey));
}

} // namespace Game::UI::Configs
