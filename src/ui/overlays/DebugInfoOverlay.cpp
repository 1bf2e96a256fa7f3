/*
 * Shows a text panel with the frame rate, connection figures and, outside release builds,
 * rendering costs. UpdateDebugInfo rebuilds the whole text in _builder and hands it to the label,
 * whose change event leads to OnTextChanged, where the panel is resized. _needFullView decides how
 * much is written and where the panel stands; it is worked out anew when the client state or the
 * local settings change. The profiler recorders are set up in OnEnable and emptied in OnDisable.
 */
#include "ui/overlays/DebugInfoOverlay.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "core/frame/FramerateCounter.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/util/ProfilerUtils.h"
#include "core/util/SizeUtils.h"
#include "engine/assets/Assets.h"
#include "engine/base/Format.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/world/Time.h"
#include "meta/ServerConnection.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"
#include "ui/widgets/text/CustomText.h"

#include <cmath>

namespace Game::UI {

const LocalSwitch isShort("_shortDebugInfo", false);

using Engine::Format;
using Engine::ProfilerRecorder;
using Engine::Vector2;
using Utils::SizeUtils;
using Utils::Extensions::ProfilerExtensions;
using Vexnet::NetworkEnviroment;

REFLECT(DebugInfoOverlay, Engine::Component, FIELD(_rectTransform), FIELD(_infoPanel), FIELD(_label))

DebugInfoOverlay::RowDisplay::RowDisplay(float valueUpdateInterval, std::string format, FormatFunctions formatFunctions)
    : ValueUpdateInterval(valueUpdateInterval), _format(std::move(format)),
      _formatFunctions(std::move(formatFunctions)) {
    UpdateValue();
}

// Calls the functions again only when more than ValueUpdateInterval seconds have passed, and
// otherwise returns the cached text. With 0.5 the figures change at most about twice a second,
// however often this is called.
const std::string& DebugInfoOverlay::RowDisplay::Value() {
    const double now = Engine::Time::RealTime();
    if (now - _lastUpdateTime > ValueUpdateInterval) {
        _lastUpdateTime = now;
        UpdateValue();
    }
    return _value;
}

void DebugInfoOverlay::RowDisplay::UpdateValue() {
    std::vector<std::string> values;
    for (const auto& function : _formatFunctions)
        values.push_back(function());
    _value = Engine::FormatTexts(_format, values);
}

void DebugInfoOverlay::Awake() {
    constexpr float interval = 0.5f;
    _builder.reserve(1024);
    _rtStat = {interval, "\nRT {0}", {[this] {
                   return std::to_string(ProfilerExtensions::LastValueOrZero(_rtChangesRecorder));
               }}};
    _vboStat = {interval, "\nVBO {0}", {[this] {
                    const auto bytes = ProfilerExtensions::LastValueOrZero(_vboChangesSizeRecorder);
                    return Format("{0}/{1}", ProfilerExtensions::LastValueOrZero(_vboChangesRecorder),
                                  SizeUtils::GetFriendlyByteSize(bytes));
                }}};
    ClientManager::Instance()->OnStateChanged.Add(this, &DebugInfoOverlay::OnClientStateChanged);
    LocalSettings::OnChanged().Add(this, &DebugInfoOverlay::CheckNeedFullView);
    _label->onValueChanged.Add(this, &DebugInfoOverlay::OnTextChanged);
    // The view has to be decided first, since CheckPosition reads _needFullView.
    CheckNeedFullView();
    CheckPosition();
    if constexpr (!LaunchParams::ReleaseVersion)
        Engine::Instantiate(*Engine::Assets::LoadTemplate("devtools/cheats/Cheats"), &GetTransform());
}

void DebugInfoOverlay::OnEnable() {
    _rtChangesRecorder = ProfilerRecorder("Render Textures Changes Count");
    _vboChangesRecorder = ProfilerRecorder("Vertex Buffer Upload In Frame Count");
    _setPassRecorder = ProfilerRecorder("SetPass Calls Count");
    _vboChangesSizeRecorder = ProfilerRecorder("Vertex Buffer Upload In Frame Bytes");
    _drawCallsRecorder = ProfilerRecorder("Draw Calls Count");
    _shadowsRecorder = ProfilerRecorder("Shadow Casters Count");
    _verticesRecorder = ProfilerRecorder("Vertices Count");
}

// Replaces the recorders that OnEnable creates with empty ones. A recorder added there belongs in
// this list as well.
void DebugInfoOverlay::OnDisable() {
    for (ProfilerRecorder* recorder :
         {&_rtChangesRecorder, &_vboChangesRecorder, &_setPassRecorder, &_vboChangesSizeRecorder, &_drawCallsRecorder,
          &_shadowsRecorder, &_verticesRecorder})
        *recorder = {};
}

void DebugInfoOverlay::UpdateDebugInfo() {
    _builder = "FPS ";
    _builder += std::to_string(static_cast<int>(Utils::FramerateCounter::Instance()->FPS()));
    if (!LaunchParams::WithoutMeta() && _needFullView && Meta::ServerConnection::HasInstance()) {
        _builder += "\nMETA ";
        _builder +=
            Utils::StringUtils::ToUpper(std::string(Engine::EnumName(Meta::ServerConnection::Instance()->State())));
    }
    if (!LaunchParams::ReleaseVersion)
        AddPicture();
    AddNetwork();
    _label->SetText(_builder);
}

void DebugInfoOverlay::AddPicture() {
    _builder += _rtStat.Value();
    _builder += _vboStat.Value();
    const auto add = [this](const char* name, const ProfilerRecorder& recorder) {
        _builder += name;
        _builder += std::to_string(ProfilerExtensions::LastValueOrZero(recorder));
    };
    add("\nSetPass ", _setPassRecorder);
    add("\nDraws ", _drawCallsRecorder);
    add("\nShadows ", _shadowsRecorder);
    _builder += "\nVertices ";
    _builder += SizeUtils::GetFriendlySize(ProfilerExtensions::LastValueOrZero(_verticesRecorder));
}

// Round trip time and region are written only for a client, the region without its label in the
// short view. The traffic needs the full view but not the client role.
void DebugInfoOverlay::AddNetwork() {
    if (!NetworkEnviroment::IsActive() || NetworkEnviroment::IsOffline())
        return;
    Vexnet::NetworkInfo& info = NetworkEnviroment::Info();
    if (NetworkEnviroment::IsClient()) {
        _builder += Format("\nRTT {0}", info.Latency().Average());
        if (_needFullView)
            _builder += Format("\nDEV {0}\nDLY {1}", info.Latency().Deviation(), info.Delay().Median());
        if (const MatchInfo* match = ClientManager::Instance()->CurrentMatchInfo())
            _builder += (_needFullView ? "\nREGION " : "\n") + match->Region;
    }
    if (!_needFullView)
        return;
    constexpr float kilobyte = 1024;
    // The cast comes before the division, so fractions survive: 1572864 bytes become 1.50. The
    // rates below are divided only once and stay in kilobytes.
    const auto megabytes = [](int bytes) {
        return static_cast<float>(bytes) / kilobyte / kilobyte;
    };
    _builder += Format("\nINTRF {0:0.00}\nOUTTRF {1:0.00}\nINRATE {2:0.00} KB/s\nOUTRATE {3:0.00} KB/s",
                       megabytes(info.InTraffic().TotalAmount), megabytes(info.OutTraffic().TotalAmount),
                       info.InTraffic().TrafficPerSecond / kilobyte, info.OutTraffic().TrafficPerSecond / kilobyte);
}

// The view is short only if the switch is on and a match is being played; either condition alone
// leaves it full.
void DebugInfoOverlay::CheckNeedFullView() {
    _needFullView = !isShort.IsOn() || ClientManager::Instance()->State() != ClientManager::ClientState::Playing;
}

// Anchors and pivot share one point: the middle of the right edge for the full view, the lower
// left corner for the short one. The x offset cancels the inset of _rectTransform: an OffsetMax of
// -40 gives 40, an OffsetMin of 40 gives -40.
void DebugInfoOverlay::CheckPosition() {
    const Vector2 place = _needFullView ? Vector2{1, 0.5f} : Vector2{0, 0};
    _infoPanel->SetAnchors(place, place);
    _infoPanel->SetPivot(place);
    _infoPanel->SetAnchoredPosition(
        {-(_needFullView ? _rectTransform->OffsetMax() : _rectTransform->OffsetMin()).x, 0});
}

void DebugInfoOverlay::OnClientStateChanged() {
    CheckNeedFullView();
    const ClientManager& session = *ClientManager::Instance();
    using enum ClientManager::ClientState;
    // Outside Playing the view is full whatever the switch says, so a change between two such
    // states moves nothing.
    if (session.State() != Playing && session.PrevState() != Playing)
        return;
    // Forgetting the width lets the panel shrink to its next text.
    _maxWidth = 0;
    CheckPosition();
}

// The panel doesn't follow each digit.
void DebugInfoOverlay::OnTextChanged() {
    constexpr float leastChange = 5;
    const Engine::RectTransform& text = _label->GetRectTransform();
    // For a label inset by 10 on both sides this is 10 - (-10) = 20, which the panel needs beyond
    // the text itself.
    const Vector2 margins = text.OffsetMin() - text.OffsetMax();
    const float width = _label->GetLayoutSizes(Engine::Axis::Horizontal).preferred + margins.x;
    const float height = _label->GetLayoutSizes(Engine::Axis::Vertical).preferred + margins.y;
    // A narrower text alone changes nothing. With _maxWidth at 200, a width of 204 leaves the
    // panel as it is and 206 resizes it. A height that differs by more than 5 takes over both
    // measures, so the width may then shrink too.
    const bool isWider = width > _maxWidth && width - _maxWidth > leastChange;
    if (!isWider && std::abs(height - _infoPanel->Size().y) <= leastChange)
        return;
    _maxWidth = width;
    // The size delta equals the full size here because CheckPosition puts both anchors at the same
    // point.
    _infoPanel->SetSizeDelta({width, height});
}

} // namespace Game::UI
