#pragma once

#include "config/ids/Ids.h"
#include "engine/scene/Component.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {
class UIText;
}

namespace Game {

class AbilityData;
class AbstractModificator;
class CollectibleWeaponData;
class HeroData;
class WeaponData;

namespace UI {

// What only premium weapons bring.
std::string PremiumText(const WeaponData& weapon);

// The numbers of a weapon or an ability at the player's level, with what modules, talents and upgrades add to them.
class WeaponPropertiesView : public Engine::Component {
    REFLECTED(WeaponPropertiesView)

public:
    struct Property {
        REFLECTED_RECORD(Property)

        void Show(const std::string& name, const std::string& value) const;

        Engine::SceneObject* root = nullptr;
        Engine::UIText* nameLabel = nullptr;
        Engine::UIText* valueLabel = nullptr;
    };

    // As the player has it, in the hands of the active loadout's hero.
    void SetData(const WeaponData& weapon);
    // As this variant, in nobody's hands; null for the usual one.
    void SetData(const WeaponData& weapon, const CollectibleWeaponData* collectible);
    void SetData(const AbilityData& ability, const HeroData* hero);
    // Its first number alone.
    static std::string GetPowerString(const WeaponData& weapon, const CollectibleWeaponData* collectible);
    // By how much that number grows with the next level; modules make more of it.
    static int PowerOfNextLevel(const WeaponData& weapon);

    // Its level and numbers in lines of text, as the player has it or would get it.
    static std::string Describe(const WeaponData& weapon);
    // The numbers in lines of text for what somebody else has: in the hands of this hero of that level, with his
    // talents and what else he has.
    struct Owner {
        const HeroData* hero = nullptr;
        int level = 1;
        std::vector<int> talents;
    };
    static std::string Describe(const WeaponData& weapon, int level, const std::vector<Data::ModuleId>& modules,
                                const CollectibleWeaponData* collectible, const Owner& owner);
    // The level of each upgrade by its id.
    static std::string Describe(const AbilityData& ability, const std::map<int, int>& upgrades, const Owner& owner);
    // How many of its levels are bought; empty where there are none to buy.
    static std::string LevelText(const AbilityData& ability, int level);

private:
    void Show(const WeaponData& weapon, const CollectibleWeaponData* collectible,
              const std::vector<AbstractModificator*>& heroModificators);
    void HideProperties() const;
    // Null hides it.
    void ShowPremiumBonus(const WeaponData* weapon) const;
    void ExplainAdded() const;

    Engine::UIText* _upgradeLevelLabel = nullptr;
    Engine::UIText* _powerLabel = nullptr;
    Engine::SceneObject* _premiumBonusGroup = nullptr;
    Engine::UIText* _premiumBonusLabel = nullptr; // what only premium weapons bring
    std::vector<Property> _properties;
    Engine::SceneObject* _addedNote = nullptr; // what the coloured numbers are
};

} // namespace UI
} // namespace Game
