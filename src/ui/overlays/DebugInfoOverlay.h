#pragma once

#include "engine/base/Function.h"
#include "engine/graphics/Profiler.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class RectTransform;
}

namespace Game::UI {

class CustomText;

// Tells above everything else how fast the game runs and how it is connected, while the player wants to know. Other
// builds than the players' also tell what the picture costs, and have the developers' commands there.
class DebugInfoOverlay : public Engine::Component {
    REFLECTED(DebugInfoOverlay)

public:
    // A line whose values are asked for only after a while.
    class RowDisplay {
    public:
        using FormatFunctions = std::vector<Engine::Function<std::string()>>;

        RowDisplay() = default;
        RowDisplay(float valueUpdateInterval, std::string format, FormatFunctions formatFunctions);

        const std::string& Value();

    private:
        void UpdateValue();

        float ValueUpdateInterval = 0; // seconds
        std::string _format;
        FormatFunctions _formatFunctions;
        std::string _value;
        double _lastUpdateTime = 0;
    };

    // The commands. It stands in a template of its own, since players don't have it.
    class CheatsManager;

    // Once a frame, while it is shown.
    void UpdateDebugInfo();

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void AddPicture();
    void AddNetwork();
    void CheckNeedFullView();
    void CheckPosition();
    void OnClientStateChanged();
    void OnTextChanged();

    Engine::RectTransform* _rectTransform = nullptr;
    Engine::RectTransform* _infoPanel = nullptr;
    CustomText* _label = nullptr;

    std::string _builder;
    Engine::ProfilerRecorder _rtChangesRecorder, _vboChangesRecorder, _vboChangesSizeRecorder, _setPassRecorder,
        _drawCallsRecorder, _shadowsRecorder, _verticesRecorder;
    RowDisplay _rtStat, _vboStat;
    bool _needFullView = true; // otherwise only what matters in a match, in the corner
    float _maxWidth = 0;
};

} // namespace Game::UI
