/*
 * Places interface rectangles by several separate components. RectTransformAligner collects its
 * direct children that carry an element and lays them out in a row or column, again whenever one
 * raises onChange or the canvas match changes. PinToRectTransformElement moves itself between two
 * parents in its late update. ContentShifter passes triggers to an animator and hands the end of
 * the clip to a callback, and ShowAndHideRectSettings works out where a panel starts and stops.
 */
#include "ui/widgets/layout/Aligners.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/layout/ScreenScalers.h"

namespace Game::UI {

using Engine::Vector2;

REFLECT(RectTransformAlignerElement, Engine::Component, FIELD(_ignore))
REFLECT(RectTransformAligner, Engine::Component, FIELD(_fromStart), FIELD(_type), FIELD(_padding))
REFLECT(PinToRectTransformElement, Engine::Component, FIELD(_defaultPositionRect), FIELD(_rectToPin), FIELD(_pinType))
REFLECT(ContentShifter, Engine::Component)
REFLECT(ShowAndHideRectSettings, Engine::ConfigAsset, FIELD(_offset), FIELD(_curveIn), FIELD(_timeIn), FIELD(_curveOut),
        FIELD(_timeOut))

void RectTransformAlignerElement::SetIgnore(bool value) {
    if (_ignore == value)
        return;
    _ignore = value;
    onChange.Raise(*this);
}

Engine::RectTransform& RectTransformAlignerElement::RectTransform() const {
    // Looked up at first use and kept. The object has to carry a RectTransform, as the result is
    // dereferenced at once.
    if (!_rectTransform)
        _rectTransform = GetComponent<Engine::RectTransform>();
    return *_rectTransform;
}

void RectTransformAligner::Init() {
    _rectTrasnform = GetComponent<Engine::RectTransform>();
    _elements.clear();
    if (!_rectTrasnform)
        return;
    for (const Engine::Transform* child : GetTransform().Children())
        if (auto* element = child->GetComponent<RectTransformAlignerElement>()) {
            _elements.emplace_back(element);
            // Init runs in Awake and again in each Align, so the handler is removed first;
            // otherwise a child seen before could be subscribed twice.
            element->onChange.Remove(this, &RectTransformAligner::OnElementChange);
            element->onChange.Add(this, &RectTransformAligner::OnElementChange);
        }
}

void RectTransformAligner::Awake() {
    Init();
    const UIManager* manager = UIManager::Instance();
    if (manager && manager->CanvasScaler())
        manager->CanvasScaler()->onMatchChanged.Add(this, &RectTransformAligner::OnCanvasMatchChanged);
}

void RectTransformAligner::Align() {
    Init();
    UpdateAlignment();
}

void RectTransformAligner::UpdateAlignment() {
    if (!_rectTrasnform)
        return;
    const bool isRow = _type == AlignType::Horizontal;
    // Anchor and pivot both sit on the leading edge, so an anchored position is the distance from
    // the parent's edge to the member's own.
    const Vector2 anchor = isRow ? Vector2{0, 0.5f} : Vector2{0.5f, 1};
    const auto lengthOf = [isRow](const Engine::RectTransform& rectangle) {
        return isRow ? rectangle.Size().x : rectangle.Size().y;
    };
    std::vector<Engine::RectTransform*> members;
    // Starting at minus one padding leaves just the gaps between members: lengths 100 and 50 with
    // padding 10 sum to 160. In a parent 200 long the middle layout then begins at 20 and puts the
    // second member at 130.
    float sum = -_padding;
    for (const auto& element : _elements) {
        if (!element || element->Ignore() || !element->IsActiveSelf())
            continue;
        Engine::RectTransform& member = element->RectTransform();
        member.SetAnchors(anchor, anchor);
        member.SetPivot(anchor);
        members.push_back(&member);
        sum += lengthOf(member) + _padding;
    }
    // From the first edge on.
    float place = _fromStart ? 0 : (lengthOf(*_rectTrasnform) - sum) / 2;
    for (Engine::RectTransform* member : members) {
        member->SetAnchoredPosition(isRow ? Vector2{place, 0} : Vector2{0, -place});
        place += lengthOf(*member) + _padding;
    }
}

void PinToRectTransformElement::Awake() {
    _root = GetComponent<Engine::RectTransform>();
    if (!_root)
        Engine::Log::Error("SET ELEMENT ON RECT TRANSFORM. {0}", *this);
}

void PinToRectTransformElement::LateUpdate() {
    if (!_root)
        return;
    const Engine::Vector3 place = _defaultPositionRect->WorldPosition();
    const Engine::Vector3 pin = _rectToPin->WorldPosition();
    const auto holds = [this](PinType side) {
        return (static_cast<int>(_pinType) & static_cast<int>(side)) != 0;
    };
    // The default place is tested, not the element's own position, so being pinned does not sway
    // the test. One held side is enough, and touching counts: with Left, a pin at x 100 holds for
    // a place at 100 or 80 and lets go at 120.
    const bool isPinned = (holds(PinType::Left) && place.x <= pin.x) || (holds(PinType::Right) && place.x >= pin.x) ||
                          (holds(PinType::Top) && place.y >= pin.y) || (holds(PinType::Bottom) && place.y <= pin.y);
    Engine::Transform& parent = (isPinned ? _rectToPin : _defaultPositionRect)->GetTransform();
    if (GetTransform().GetParent() != &parent)
        GetTransform().SetParent(&parent);
    GetTransform().SetLocalPosition({});
}

// Must run before Shift, ResetState and OnFinish, which use the animator and the callback
// directly; Enable and Disable do nothing while there is no animator.
void ContentShifter::Init(Engine::Action<> callback) {
    _onFinishCallback = std::move(callback);
    _animator = GetComponent<Engine::Animator>();
}

void ContentShifter::Shift(bool right) {
    _animator->SetTrigger(right ? "shift_right" : "shift_left");
}

void ContentShifter::ResetState() {
    _animator->SetTrigger("idle");
}

void ContentShifter::OnFinish() {
    _onFinishCallback();
}

void ContentShifter::OnAnimationEvent(const Engine::AnimationEvent& event) {
    if (event.functionName == "OnFinish")
        OnFinish();
}

void ContentShifter::Enable() {
    if (_animator)
        _animator->SetEnabled(true);
}

void ContentShifter::Disable() {
    if (_animator)
        _animator->SetEnabled(false);
}

void ShowAndHideRectSettings::CalculatePositions(const Engine::RectTransform& screenRoot,
                                                 Engine::RectTransform& viewRoot,
                                                 const Engine::RectTransform& safeAreaRoot, Vector2& start,
                                                 Vector2& end) const {
    const Engine::Vector3 scale = safeAreaRoot.GetTransform().LocalScale();
    // The view has to come in at its unscaled position, because the scaled one is written back to
    // it: x 100 at scale 0.5 becomes 50.
    start = {viewRoot.AnchoredPosition().x * scale.x, viewRoot.AnchoredPosition().y * scale.y};
    viewRoot.SetAnchoredPosition(start);
    viewRoot.GetTransform().SetLocalScale(scale);
    // Half of the height that the scaled safe area leaves free: a screen 1000 high and an area of
    // 900 at scale 0.8 leave 280, so the end lies 140 lower.
    const float margin = (screenRoot.Size().y - safeAreaRoot.Size().y * scale.y) / 2;
    end = {start.x + _offset.x * scale.x, start.y + _offset.y * scale.y - margin};
}

} // namespace Game::UI
