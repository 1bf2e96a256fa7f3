#pragma once

#include "config/ids/Ids.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/json/Json.h"

#include <string>
#include <vector>

namespace Game {

class AbstractWeapon;
class Character;

// When a modificator takes effect. Those of the meta game are never applied in a battle.
enum class ModificatorApplicability : std::int32_t { OnStart = 0, OnPostStart = 1, OnMeta = 2 };

struct ModificationContext {
    int heroLevel = 0; // for which values that depend on it are shown
};

// Changes numbers or behaviour of a character, its weapons or its abilities, once, when it is applied. It is shared
// configuration and never changes itself.
class AbstractModificator : public Engine::ConfigAsset {
    REFLECTED(AbstractModificator)

public:
    virtual ModificatorApplicability Applicability() const { return ModificatorApplicability::OnStart; }
    // How many values the description shows.
    virtual int ValuesCount() const { return 0; }
    // A modificator that creates networked objects takes their ids from the counter.
    virtual void Modify(Character& character, int& freeNetworkId) const = 0;
    virtual std::string GetValueDescription(int valueIndex, const ModificationContext& context) const { return {}; }
    // As the server's copy of the configuration has it. Only those of the meta game can be exported; others throw.
    virtual Engine::Json ExportData() const;

    std::string GetFullDescription(const ModificationContext& context) const;

private:
    std::string _fullDescriptionKey;
};

// Changes the weapons that a character carries, also those it gets later.
class AbstractWeaponModificator : public AbstractModificator {
    REFLECTED(AbstractWeaponModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;
    void Modify(AbstractWeapon* weapon, Character* owner) const;

protected:
    virtual void ModifyInternal(AbstractWeapon& weapon, Character* owner) const = 0;

private:
    bool _restrictAffectedWeaponTypes = false;
    std::vector<Data::WeaponType> _affectedWeaponTypes;
};

// A modificator of a single displayed number: changes it as it changes the real one.
class ISingleValueModificator {
public:
    virtual ~ISingleValueModificator() = default;
    virtual void ModifyDescriptionValue(float& value, int heroLevel) const = 0;
};

// Modificators that are applied together.
class Perk : public Engine::ConfigAsset {
    REFLECTED(Perk)

public:
    const std::vector<AbstractModificator*>& Modificators() const { return _modificators; }
    void ApplyModificators(Character& owner, ModificatorApplicability applicability, int& freeNetworkId) const;

private:
    std::vector<AbstractModificator*> _modificators;
};

} // namespace Game
