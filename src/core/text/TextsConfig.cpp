/*
 * Registers TextsConfig and its legalSite field for reflection as an Engine::ConfigAsset.
 */
#include "core/text/TextsConfig.h"

namespace Game {

REFLECT(TextsConfig, Engine::ConfigAsset, FIELD(legalSite))

} // namespace Game
