/*
 * Queues the badges a player receives and shows them one at a time. ClientManager's event calls
 * ShowPatch, which filters and queues them and starts ShowPatches unless it already runs; that
 * routine empties the queue and picks its pauses by whether more are waiting. _isShowing marks the
 * running routine and is also what IsActive tells the panel, so it changes before OnShowStarted
 * and OnShowEnded are raised.
 */
#include "ui/battle/log/PatchInfo.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "session/ClientManager.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(PatchInfo, GameScreenLogPanel::GameScreenLogPanelComponent, FIELD(_customCanvasGroup), FIELD(_fadeOffset),
        FIELD(_patchIcon), FIELD(_patchIconBack), FIELD(_patchInfoLabel), FIELD(_showPatchTimeNormal),
        FIELD(_showPatchTimeFast), FIELD(_hidePatchTimeNormal), FIELD(_hidePatchTimeFast), FIELD(_audioPlayer),
        FIELD(_textOffset), FIELD(_leftImageOffset))

void PatchInfo::Init() {
    ClientManager::Instance()->OnPatchRecieved.Add(this, &PatchInfo::ShowPatch);
    _startPosition = RectTransform().AnchoredPosition();
    // The label's width as it was laid out is the limit for names; it has to be read before
    // FitToText changes it.
    _widestName = _patchInfoLabel->GetRectTransform().Size().x;
}

void PatchInfo::OnScreenEnable(Character*) {
    Refresh(true);
    _isGameOver = false;
}

void PatchInfo::OnGameOver() {
    Refresh(false);
    _isGameOver = true;
}

void PatchInfo::Refresh(bool immediately) {
    StopAllRoutines();
    _patches.clear();
    // The stopped routine can't reach its own end, so the event is raised here in its place, and
    // only if a showing had begun.
    if (std::exchange(_isShowing, false))
        OnShowEnded.Raise(*this);
    _customCanvasGroup->Hide(FadeUnless(immediately));
    RectTransform().SetAnchoredPosition(_startPosition);
}

void PatchInfo::ShowPatch(Data::PatchId id) {
    const PatchData* patch = PatchIdExtensions::GetData(id);
    if (!patch || _isGameOver || !patch->displayInCombatLog || patch->showAsMessageOnly || !IsActiveInHierarchy())
        return;
    _patches.push_back(id);
    // A routine that already runs finds the new badge in its loop.
    if (!_isShowing)
        StartRoutine(ShowPatches());
}

// Longer names are written smaller.
void PatchInfo::FitToText() const {
    Engine::RectTransform& label = _patchInfoLabel->GetRectTransform();
    // With the default offsets a name of 80 puts the label at -50 and makes the panel 36 + 80 + 20
    // = 136 wide. A name wider than _widestName gets just that width.
    const float width = std::min(Engine::LayoutUtility::GetPreferredSize(label, Engine::Axis::Horizontal), _widestName);
    label.SetSizeWithCurrentAnchors(Engine::Axis::Horizontal, width);
    label.SetAnchoredPosition({-width / 2 - _textOffset, label.AnchoredPosition().y});
    RectTransform().SetSizeWithCurrentAnchors(Engine::Axis::Horizontal, _leftImageOffset + width + 2 * _textOffset);
}

Engine::Routine PatchInfo::ShowPatches() {
    _isShowing = true;
    OnShowStarted.Raise(*this);
    while (!_patches.empty()) {
        const PatchData* patch = PatchIdExtensions::GetData(_patches.front());
        // Taken out before the pauses, so that an empty queue means that nobody waits behind this
        // one.
        _patches.pop_front();
        if (!patch) // newer configuration has come while another was shown
            continue;
        _patchInfoLabel->SetText(TextsManager::GetText(patch->name));
        FitToText();
        _patchIcon->SetSprite(patch->PatchIcon());
        _patchIconBack->Show(patch->patchIconBack);
        // The previous badge ended at _fadeOffset from here.
        RectTransform().SetAnchoredPosition(_startPosition);
        _customCanvasGroup->Show();
        _audioPlayer->Play();
        // The queue is looked at once per pause. A badge that comes during a long one doesn't
        // shorten it, but it does make the hiding fast. Three that wait together take 1.2 + 1.2 +
        // 2.4 = 4.8 seconds by the default times.
        co_await Engine::Seconds(_patches.empty() ? _showPatchTimeNormal : _showPatchTimeFast);
        _customCanvasGroup->Hide();
        co_await Tween(
            _patches.empty() ? _hidePatchTimeNormal : _hidePatchTimeFast, TweenClock::Scaled,
            [this](float share) { RectTransform().SetAnchoredPosition(_startPosition + _fadeOffset * share); });
    }
    _isShowing = false;
    OnShowEnded.Raise(*this);
}

} // namespace Game::UI::GameScreenComponents
