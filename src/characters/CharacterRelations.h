#pragma once

#include "content/battle/TeamId.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Utils {
class EllipticCone;
}

namespace Game {

class Character;

enum class CharacterRelationsType : std::uint8_t { None = 0, Self = 1, Ally = 2, Enemy = 4, Zombie = 16 };

class CharacterRelationsTypeExtension {
public:
    static CharacterRelationsType GetRelationsType(const Character* a, const Character* b);
    static CharacterRelationsType GetRelationsType(TeamId a, TeamId b);
    static CharacterRelationsType GetRelationsType(const Character* character, TeamId team);
    // Also as the hero that he played before.
    static bool AreOnePlayer(const Character* a, const Character* b) {
        return GetRelationsType(a, b) == CharacterRelationsType::Self;
    }
};

// Bits: a rule may hold in several.
enum class Stance : std::uint8_t { Run = 1, Stay = 2, Crouch = 4 };

class StanceExtensions {
public:
    static constexpr bool Contains(Stance set, Stance subset) {
        return (static_cast<int>(set) & static_cast<int>(subset)) == static_cast<int>(subset);
    }
};

// Picks those whom an effect reaches.
template <class Target, class Initiator>
class AbstractTargetSelector : public Engine::Component {
public:
    ~AbstractTargetSelector() override = default;
    virtual Engine::Vector3 Size() const = 0;
    virtual Target Select(const Initiator* initiator) const = 0;
};

class CharacterTargetsSelector : public AbstractTargetSelector<std::vector<Character*>, Character> {
    REFLECTED(CharacterTargetsSelector)

public:
    virtual Engine::Vector3 Origin() const = 0;
    virtual void ApplyRadiusModificator(float) {}

protected:
    struct Candidate {
        Character* character;
        Engine::Vector3 head;
    };
    // Everybody of other teams, and perhaps of the own one. Nobody without an initiator.
    std::vector<Candidate> FindCandidates(const Character* initiator) const;
    // Whether no wall stands between the origin and there.
    bool CanSee(const Engine::Vector3& point) const;
    virtual bool CheckTargetTeam(TeamId initiatorTeam, const Character* possibleTarget) const;
    static bool IsMatchOfTwo(TeamId initiatorTeam, const Character* possibleTarget);

private:
    bool _shouldSelectAllies = false;
};

// Everybody within a radius who can be seen from its middle.
class CharacterTargetSelectorSphere : public CharacterTargetsSelector {
    REFLECTED(CharacterTargetSelectorSphere)

public:
    Engine::Vector3 Size() const override { return {_raduis, 0, 0}; }
    Engine::Vector3 Origin() const override;
    void ApplyRadiusModificator(float radiusMult) override { _raduis *= radiusMult; }
    std::vector<Character*> Select(const Character* initiator) const override;

private:
    float _raduis = 0;
};

// For those who pick somebody in a cone, seen from its tip.
class CharacterTargetSelectorCone : public CharacterTargetsSelector {
    REFLECTED(CharacterTargetSelectorCone)

public:
    Engine::Vector3 Size() const override;
    Engine::Vector3 Origin() const override;

protected:
    bool IsInCone(const Candidate& candidate) const;

private:
    Utils::EllipticCone* _cone = nullptr;
};

} // namespace Game
