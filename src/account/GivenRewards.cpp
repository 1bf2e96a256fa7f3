#include "account/GivenRewards.h"

#include "account/PlayerPrefs.h"
#include "engine/base/Format.h"

namespace Game {

std::string GivenRewards::Place::Key() const {
    return Engine::Format("GIVEN_INSTEAD_{0}_{1}_{2}_{3}_{4}", static_cast<int>(track), id, level, row,
                          static_cast<int>(isExtraLevel));
}

void GivenRewards::Remember(const Place& place, bool isAlternative) {
    const std::string key = place.Key();
    if (isAlternative)
        PlayerPrefs::SetInt(key, 1);
    else if (PlayerPrefs::HasKey(key)) // from when the same pass ran before
        PlayerPrefs::DeleteKey(key);
}

bool GivenRewards::WasAlternative(const Place& place) {
    return PlayerPrefs::HasKey(place.Key());
}

} // namespace Game
