#include "content/look/CensorshipConfig.h"

#include <algorithm>

namespace Game {

REFLECT(CensorshipConfig::Censorship, Engine::NoBase, FIELD(language), FIELD(type))
REFLECT(CensorshipConfig, Engine::ConfigAsset, FIELD(censorships))

const CensorshipConfig::Censorship* CensorshipConfig::GetCensorship(Meta::Language language) const {
    const auto found = std::ranges::find(censorships, language, &Censorship::language);
    return found == censorships.end() ? nullptr : &*found;
}

} // namespace Game
