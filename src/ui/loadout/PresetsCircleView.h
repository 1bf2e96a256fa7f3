#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Component.h"
#include "ui/preview/RenderCaptureWrapper.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class RenderSceneInteractionsMainMenu;
class TouchInputRegion;

// The heroes of all loadouts on a turntable, the chosen one in front. The player swipes it, or taps at its sides. Its
// screen calls it in every frame in which it is shown.
class PresetsCircleView : public Engine::Component {
    REFLECTED(PresetsCircleView)

public:
    void Init();
    void Enable();
    void Disable();
    void UpdateView();
    void OnAccountChanged();

    // Turns to that loadout.
    void SnapTo(int preset);
    bool IsBusy() const { return _isBusy; }
    // The loadout in front.
    int Preset() const { return PresetAt(_snapTarget); }

    Engine::Event<int> OnActivePresetChanged; // with the loadout that comes to the front, also while it is swiped
    Engine::Event<> OnPresetClicked;          // a tap at the one in front

private:
    void InitPresets(bool onlyIfChanged);
    int Count() const { return static_cast<int>(_shown.size()); }
    int PresetAt(int position) const { return Count() == 0 ? 0 : (_firstPreset + position) % Count(); }
    int PositionOf(int preset) const { return (preset - _firstPreset + Count()) % Count(); }
    float AngleOf(int position) const { return static_cast<float>(360 / Count() * position); }
    float CircleAngle() const;
    void SetSnapTarget(int position);
    void StartSnap(int from);
    Engine::Routine SnapPresets(int from);
    // The nearest one that isn't locked, in the direction of the turn.
    int SkipLocked(int position, int from) const;
    bool IsLocked(int position) const;

    void OnHeroClick(const Engine::Vector2& place);
    void OnPresetsDrag(const Engine::Vector2& delta);
    void OnPointerDown();
    void OnPointerUp();

    AsynchronousRawImage* _heroView = nullptr;
    TouchInputRegion* _touchInputRegion = nullptr;
    Engine::AnimationCurve _heroPresetsMoveCurve;
    Utils::AudioClipPlayer* _presetChangeAudioPlayer = nullptr;

    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _heroRenderCaptureWrapper;
    Engine::Ref<RenderSceneInteractionsMainMenu> _turntable;
    std::vector<RenderCharacterDisplayData> _shown; // by their positions on the table
    RenderSceneParams _scene;
    int _firstPreset = 0; // stands at the first position
    int _snapTarget = 0;
    int _pressedAt = 0; // the target as he pressed
    bool _isEnabled = false;
    bool _isBusy = false;
    Engine::RoutineHandle _snap;
};

} // namespace Game::UI
