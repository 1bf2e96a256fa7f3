#pragma once

#include "content/look/RenderDisplayData.h"

#include <string>
#include <vector>

namespace Engine {
class UIText;
}

namespace Game {
class HatData;
class HeroData;
} // namespace Game

namespace Game::UI {

// "Health 950 (+120)": what his first level brings, and what further ones and his talents add.
std::string HealthText(const HeroData& hero, int level, const std::vector<int>& talents);

// Whether a number in it is coloured: what upgrades have added.
bool HasAdded(const Engine::UIText& label);
// The pose that is the hero's own, moving.
RenderCharacterDisplayOptions::AnimationDisplayInfo OwnPoseOf(const HeroData& hero);

// Puts the weapon into his hands, as the player has it. Without one he has that of his skin.
void GiveWeapon(RenderCharacterDisplayData& hero, Data::WeaponId weapon);

// Whom a screen is about: who was given before it opened, or else whom the player fights with.
class ChosenHero {
public:
    void Give(const HeroData& hero);
    // When the screen is shown. False when the player only comes back to it.
    bool Settle(bool isReturn);

    explicit operator bool() const { return _hero; }
    const HeroData& operator*() const { return *_hero; }
    const HeroData* operator->() const { return _hero; }

private:
    const HeroData* _hero = nullptr;
    bool _isGiven = false; // and the screen isn't open yet
};

// The hat that belongs to his skin, worn where the player chose none. Null for a bare head.
const HatData* OwnHatOf(const HeroData& hero);

} // namespace Game::UI
