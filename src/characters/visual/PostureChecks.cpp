// What the content tool tests of how heroes stand.

#include "config/model/ContentCheck.h"
#include "content/heroes/HeroData.h"
#include "engine/animation/AnimatorController.h"
#include "engine/assets/Assets.h"
#include "engine/base/Format.h"

#include <algorithm>
#include <array>

namespace Game {

namespace {

// What a layer plays for this hero; null when he moves like anybody.
const Engine::AnimationClip* ClipOf(const HeroData& hero, const char* controller, std::string_view layerName) {
    const auto* animator = Engine::Assets::Load<Engine::AnimatorController>(controller);
    for (const Engine::AnimatorLayer& layer : animator->layers) {
        const auto isForHim = [&](const Engine::AnimatorCondition& condition) {
            return condition.parameter == "hero" && condition.mode == Engine::AnimatorCondition::Mode::Equals &&
                   static_cast<int>(condition.threshold) == hero.id;
        };
        // A hero is tied to his state by a transition from any state whose condition asks for his
        // number. The first such transition counts, and its target is looked up by name below.
        const auto way = std::ranges::find_if(layer.anyStateTransitions, [&](const Engine::AnimatorTransition& to) {
            return std::ranges::any_of(to.conditions, isForHim);
        });
        if (layer.name != layerName || way == layer.anyStateTransitions.end())
            continue;
        const auto state = std::ranges::find(layer.states, way->to, &Engine::AnimatorState::name);
        // A missing state and a state without a clip look the same to the caller.
        return state == layer.states.end() ? nullptr : state->clip;
    }
    return nullptr;
}

// How the clip turns his back while he stands.
Engine::Quaternion BackIn(const Engine::AnimationClip& clip) {
    const auto turnOf = [&](std::string_view bone) {
        // Curves for the same axis add up. Those without a parameter count, and so do those driven
        // by "still", which is 1 for one who stands; others are left out. A constant 4 degrees and
        // 3 under "still" make 7.
        std::array<float, 3> degrees{};
        for (const Engine::ClipCurve& curve : clip.curves)
            if (curve.object == bone && curve.property == Engine::ClipCurve::Property::Rotation &&
                (curve.parameter.empty() || curve.parameter == "still"))
                degrees[static_cast<std::size_t>(curve.axis)] += curve.curve.Evaluate(0);
        return Engine::Quaternion::Euler(degrees[0], degrees[1], degrees[2]);
    };
    // The hips come first because the spine hangs on them and turns along; the product is the
    // whole turn of the back.
    return turnOf("Hips") * turnOf("Hips/Spine");
}

// Else players don't tell him from the others at a distance.
const Data::ContentCheck postureCheck(+[](const HeroData& hero, std::string& message) {
    // Those who move as another hero share his states on purpose, so they need none of their own
    // and may look alike.
    if (hero.playableType != HeroData::OperatorPlayableType::Playable || hero.MovesAs() != hero.HeroId())
        return true;
    struct Place {
        const char *controller, *layer;
    };
    constexpr Place bearing{"animation/Operator", "Bearing"};
    // The first place is the one whose clip is used after the loop; passing it here is what makes
    // that pointer valid.
    for (const auto& [controller, layer] :
         {bearing, Place{"animation/Operator", "Habit"}, {"animation/Leader", "Bearing"}})
        if (!ClipOf(hero, controller, layer)) {
            message = Engine::Format("{0} has no state for him in its layer \"{1}\"", controller, layer);
            return false;
        }
    constexpr float visible = 5; // degrees
    const Engine::Quaternion back = BackIn(*ClipOf(hero, bearing.controller, bearing.layer));
    for (const HeroData* other : HeroesDataCollection::Instance().GetPlayableOperators()) {
        // Only heroes earlier in the list are compared, so a pair that is too alike is reported
        // once, for the later of the two.
        if (other->id == hero.id) // those behind him name him
            break;
        const Engine::AnimationClip* clip = ClipOf(*other, bearing.controller, bearing.layer);
        // Another hero without a clip here is passed over; if he needs one, his own check reports
        // it. The angle is that of the single turn between both backs, whatever its axis, and
        // exactly 5 degrees is still too little.
        if (clip && Engine::Quaternion::Angle(back, BackIn(*clip)) <= visible) {
            message =
                Engine::Format("his back is as hero {0} holds his: in \"Bearing\" they must differ by more than {1} "
                               "degrees",
                               other->id, visible);
            return false;
        }
    }
    return true;
});

} // namespace

} // namespace Game
