/*
 * Compares the numbers the loadout prints for ability upgrades with those of the same abilities on
 * a hero started in the test world. One Owner feeds both sides: Describe reads it directly, and
 * the spawn data is filled from it before OnStart. SumOf turns a printed line back into a number
 * for the comparison. A second test pins the format of a damage text.
 */
#include "ui/loadout/WeaponPropertiesView.h"

#include "abilities/AbilityRange.h"
#include "characters/HeroLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"

#include <sstream>

using namespace Game;

namespace {

// "Amount 1 <color=#00FF00>(+1)</color>" is 2.
float SumOf(const std::string& line) {
    // Without a '<' the search for '(' starts at npos and finds nothing, so the line counts as its
    // last number alone.
    const std::size_t added = line.find('(', line.find('<'));
    // In the example '<' is at 9, so the search runs back from 7 to the space at 6 and stof reads
    // 1; stof also accepts the sign in "+1".
    return std::stof(line.substr(line.find_last_of(' ', line.find('<') - 2))) +
           (added == line.npos ? 0 : std::stof(line.substr(added + 1)));
}

} // namespace

struct WeaponPropertiesTest : AbilityRange {};

TEST_F(WeaponPropertiesTest, AHeroHasInAMatchWhatTheLoadoutShowsOfHisAbilities) {
    const UI::WeaponPropertiesView::Owner owner{HeroIdExtensions::GetData(Data::HeroId(4)), 5, std::vector(9, 0)};
    Set(*owner.hero->perk, R"({"_modificators": [{"class": "Game::EquippableAbilityUpgradeModificator",
                               "_modificators": [{"type": "StackCooldownMult", "mult": 0.8}]}]})");
    // The level is one lower here than in the Owner: 5 there is 4 here.
    own->battleLogic->spawnData.hero = {.id = owner.hero->HeroId(), .level = owner.level - 1, .talents = owner.talents};
    own->heroLogic->OnStart(nextId);
    int compared = 0;
    for (const AbilityData* data :
         AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable)) {
        std::map<int, int> bought;
        std::vector<CharacterSpawnData::Ability::Upgrade> upgrades;
        for (const AbilityData::Upgrade& upgrade : data->upgrades)
            upgrades.push_back({upgrade.id, bought[upgrade.id] = static_cast<int>(upgrade.levels.size()), {}});
        const auto& ability = Equip<AbstractAbility>(data->AbilityId(), upgrades);
        own->heroLogic->OnPostStart(nextId);
        std::istringstream shown(UI::WeaponPropertiesView::Describe(*data, bought, owner));
        for (const AbilityData::Upgrade& upgrade : data->upgrades) {
            using enum AbilityData::UpgradeModifier::Type;
            std::string line;
            // Read before the type is looked at, since a skipped upgrade has its line too and the
            // next one would otherwise get the wrong text.
            std::getline(shown, line);
            const auto type = upgrade.levels[0].modificators[0]->type;
            const float is = type == StackCapacityAdd    ? static_cast<float>(ability.StackCount())
                             : type == StackCooldownMult ? ability.StackCooldown()
                             : type == CooldownMult      ? ability.Cooldown()
                                                         : 0;
            // Upgrades of other types end up here, as does a value that really is 0.
            if (is == 0)
                continue;
            EXPECT_NEAR(SumOf(line), is, 0.11f) << ability.GetSceneObject().name << ": " << line;
            ++compared;
        }
    }
    // Keeps the test from passing when nearly all upgrades were skipped.
    EXPECT_GT(compared, 25);
}

TEST_F(WeaponPropertiesTest, ThousandsAreSetApart) {
    const WeaponData* magpie = WeaponIdExtensions::GetData(Data::WeaponId(50));
    EXPECT_EQ(UI::WeaponPropertiesView::GetPowerString(*magpie, nullptr), "Damage 1,000");
}
