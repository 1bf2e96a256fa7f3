/*
 * Works out each frame how a character is painted for whoever looks on. The factory at the end
 * picks a subclass from team, spectator mode and who is local. Its UpdateMaterial steps the
 * outline, silhouette and colour values kept in the base, then hands them to Show as one Paint.
 * Where a fade animation exists, the step is given up while it runs, so the two don't paint over
 * each other.
 */
#include "battle/BattleEntity.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/controllable/Controllable.h"
#include "characters/visual/VisualBehaviour.h"
#include "characters/visual/VisualLogic.h"
#include "content/buffs/BuffData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game::CharacterLogic {

using Engine::Color;

namespace {

// The first buff of the mark family decides, so the order of the collection matters if there are
// several. Without one, the colour passed in comes back unchanged.
Color ColorOfMarks(const Color& otherwise) {
    for (const BuffData* buff : BuffsDataCollection::Instance().GetItems())
        if (buff->family == BuffData::Family::MarkTarget)
            return buff->visuals.color;
    return otherwise;
}

} // namespace

// Out of sight while it is invisible, unless it is marked. Aimed at or marked, it stands out.
class EnemyVisualBehaviour : public VisualBehaviour {
public:
    explicit EnemyVisualBehaviour(VisualLogic& visualLogic) : VisualBehaviour(visualLogic, VisualBehaviourType::Enemy) {
        _markTargetColor = ColorOfMarks(_markTargetColor);
        _fadeMatAnimation = std::make_unique<FadeMaterialAnimation>(*this);
        _smokeVisibilityMatAnimation = std::make_unique<SmokeVisibilityMaterialAnimation>(*this);
    }

    void UpdateMaterial(const UpdateMaterialProperties& properties) override {
        VisualBehaviour::UpdateMaterial(properties);
        // Leaving here also puts off SetVisualsActive, so a character who turns invisible stays
        // switched on until his fade has run out.
        if (IsFading())
            return;
        const bool isSeen = properties.marked || !properties.invisible;
        // A blink hides even a marked enemy, but the values below go on stepping, so they are up
        // to date when he reappears.
        _visualLogic.SetVisualsActive(isSeen && !IsInBlink);
        if (!isSeen)
            return;
        const bool standsOut = properties.aimed || properties.marked;
        UpdateOutlineValue(standsOut);
        UpdateSilhouetteValue(standsOut);
        // The mark colour is asked for in one case, marked and not aimed at. Aimed at and marked
        // together give the aim colour, and so does neither.
        UpdateColor(properties.aimed || !properties.marked);
        Show({.amount = _outlineValue, .silhouette = _silhouetteValue, .outlineColor = _outlineColor});
    }

    void UpdateRagdollMaterials(const UpdateMaterialProperties& properties) override {
        const bool isLying = _visualLogic.IsVisualsActiveFalling();
        // A body that isn't falling is treated as neither aimed at nor marked, whatever the
        // properties say. It gets a silhouette of 0, while the stored value stays untouched for
        // the standing character. The outline width is the one UpdateMaterial left behind.
        const UpdateMaterialProperties seen = isLying ? properties : UpdateMaterialProperties();
        if (isLying)
            UpdateSilhouetteValue(seen.aimed || seen.marked);
        UpdateColor(seen.aimed || !seen.marked);
        ShowOnRagdoll(
            {.amount = _outlineValue, .silhouette = isLying ? _silhouetteValue : 0, .outlineColor = _outlineColor});
    }
};

// Stands out while it is marked.
class MarkedVisualBehaviour : public VisualBehaviour {
public:
    MarkedVisualBehaviour(VisualLogic& visualLogic, VisualBehaviourType type) : VisualBehaviour(visualLogic, type) {
        _fadeMatAnimation = std::make_unique<FadeMaterialAnimation>(*this);
    }

    void UpdateMaterial(const UpdateMaterialProperties& properties) override {
        VisualBehaviour::UpdateMaterial(properties);
        if (IsFading())
            return;
        UpdateOutlineValue(properties.marked);
        UpdateSilhouetteValue(properties.marked);
        Show({.amount = _outlineValue,
              .silhouette = _silhouetteValue,
              .outlineColor = _markTargetColor,
              .opacity = _opacity});
    }

protected:
    void SetupMaterialsForRenderer(const CharacterRenderer& renderer) override {
        VisualBehaviour::SetupMaterialsForRenderer(renderer);
        // Read when a renderer is set up, so a subclass that wants another mark colour has to set
        // it in its constructor, as the one for spectators does.
        renderer.renderer->OverrideColor("_OutlineColor", _markTargetColor);
    }

    // Stays at 1 unless a subclass changes it before calling UpdateMaterial here.
    float _opacity = 1;
};

// Only marks on one who is invisible matter.
class AllyVisualBehaviour : public MarkedVisualBehaviour {
public:
    explicit AllyVisualBehaviour(VisualLogic& visualLogic)
        : MarkedVisualBehaviour(visualLogic, VisualBehaviourType::Ally) {}

    void UpdateMaterial(const UpdateMaterialProperties& properties) override {
        UpdateMaterialProperties seen = properties;
        // Works on a copy: a mark on a visible ally is dropped, one on an invisible ally is kept.
        seen.marked &= properties.invisible;
        // He opens the view of the player.
        constexpr float least = 0.45f; // thinner, he would look like the dead
        constexpr float time = 0.15f;  // seconds
        const float step = Engine::Time::DeltaTime() / time;
        // From 1 down to 0.45 takes 0.55 * 0.15 = 0.0825 seconds of steps, and half of that where
        // ClientUpdate calls twice a frame. It runs ahead of the fading test in the parent, so the
        // opacity moves on during a fade as well.
        _opacity = std::clamp(_opacity + (properties.coversPlayer ? -step : step), least, 1.0f);
        MarkedVisualBehaviour::UpdateMaterial(seen);
    }
};

// The player always sees where his own character is.
class PlayerVisualBehaviour : public VisualBehaviour {
public:
    explicit PlayerVisualBehaviour(VisualLogic& visualLogic)
        : VisualBehaviour(visualLogic, VisualBehaviourType::Player) {
        _markTargetColor = ColorOfMarks(_markTargetColor);
        _fadeMatAnimation = std::make_unique<FadeMaterialAnimation>(*this);
    }

    void UpdateMaterial(const UpdateMaterialProperties& properties) override {
        VisualBehaviour::UpdateMaterial(properties);
        if (IsFading()) {
            // Makes the silhouette grow from nothing after the fade instead of jumping back to its
            // old strength.
            _silhouetteValue = 0;
            return;
        }
        // While he is invisible, the silhouette tells him that he is marked, and it moves at the
        // pace of disableTime. Otherwise it depends on the setting and on what he controls; with
        // nothing controlled it is shown.
        if (IsInvisible)
            UpdateSilhouetteValue(properties.marked, _settings.disableTime);
        else if (!Switches::BattleSigns.IsOn())
            _silhouetteValue = 0;
        else {
            const Controllable* controllable = _visualLogic.Owner().CurrentControllable();
            UpdateSilhouetteValue(!controllable || controllable->ShowSihlouetteBehindObstacles());
        }
        const Game::MaterialAnimation* animation = CharacterVisualsConfig::Instance().invisibilityAnimation;
        // A lambda because the animation may be null: it is called just in the branch where the
        // pointer has been tested.
        const auto power = [&] {
            return properties.marked ? animation->enterAnimSettings.startPower : animation->enterAnimSettings.endPower;
        };
        Show({.silhouette = _silhouetteValue, .power = animation ? std::optional(power()) : std::nullopt});
    }

protected:
    void SetupMaterialsForRenderer(const CharacterRenderer& renderer) override {
        VisualBehaviour::SetupMaterialsForRenderer(renderer);
        renderer.renderer->OverrideColor("_OutlineColor", _outlineColor);
    }
};

// For spectators, marks take the colour of the team instead of that of the buff: red for GANG,
// light blue for the rest.
class SpectatorVisualBehaviour : public MarkedVisualBehaviour {
public:
    explicit SpectatorVisualBehaviour(VisualLogic& visualLogic)
        : MarkedVisualBehaviour(visualLogic, VisualBehaviourType::Spectator) {
        const UIConfig& colors = UIConfig::Instance();
        _markTargetColor = visualLogic.Owner().Team() == TeamId::GANG ? colors.redColor : colors.lightBlueColor;
    }
};

// Zombies can't hide, and stand out only while they are aimed at.
class ZombieVisualBehaviour : public VisualBehaviour {
public:
    explicit ZombieVisualBehaviour(VisualLogic& visualLogic)
        : VisualBehaviour(visualLogic, VisualBehaviourType::Zombie) {}

    // Doesn't call the base, and no fade is created for this type, so there is none to wait for.
    // The outline colour is left out of the Paint because it is set once for each renderer below.
    void UpdateMaterial(const UpdateMaterialProperties& properties) override {
        UpdateOutlineValue(properties.aimed);
        Show({.amount = _outlineValue});
    }
    void UpdateRagdollMaterials(const UpdateMaterialProperties&) override { ShowOnRagdoll({}); }

protected:
    void SetupMaterialsForRenderer(const CharacterRenderer& renderer) override {
        VisualBehaviour::SetupMaterialsForRenderer(renderer);
        renderer.renderer->OverrideColor("_OutlineColor", _settings.aimColor);
    }
};

// The order of the tests decides. A zombie is one even for a spectator or when he is the local
// player himself, and spectating comes before being local. With no local character, whoever is
// left counts as an ally.
std::unique_ptr<VisualBehaviour> VisualBehaviourFactory::GetVisualBehaviour(VisualLogic& visualLogic) {
    const Character& character = visualLogic.Owner();
    const TeamId team = character.Team();
    const Character* local = BattleManager::Instance()->LocalCharacter();
    if (team == TeamId::ZOMBIE)
        return std::make_unique<ZombieVisualBehaviour>(visualLogic);
    if (LocalSettings::Instance().IsSpectator)
        return std::make_unique<SpectatorVisualBehaviour>(visualLogic);
    if (character.battleLogic->isLocal)
        return std::make_unique<PlayerVisualBehaviour>(visualLogic);
    if (local && local->Team() != team)
        return std::make_unique<EnemyVisualBehaviour>(visualLogic);
    return std::make_unique<AllyVisualBehaviour>(visualLogic);
}

} // namespace Game::CharacterLogic
