/*
 * Shows an indicator on a scrollable list if the player hasn't scrolled it for a while. Enabling
 * the parent starts one timer, whose end checks the list and notes its position; updates then
 * watch the movement and run a second timer before showing the indicator.
 */
#include "ui/menu/ScrollTutorial.h"

#include "account/PlayerPrefs.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/ScrollRect.h"
#include "engine/world/Time.h"
#include "ui/battle/TutorialUI.h"

#include <cmath>

namespace Game::UI {

REFLECT(ScrollTutorial, AbstractScreenView, FIELD(_scrollRect), FIELD(_tutorialIndicator), FIELD(_prefsKey),
        FIELD(_activationDelay), FIELD(_enableDelay), FIELD(_disableDistance))

bool ScrollTutorial::IsCompleted() const {
    return PlayerPrefs::GetInt(_prefsKey) == 1;
}

float ScrollTutorial::Position() const {
    return _scrollRect->NormalizedPosition().y;
}

bool ScrollTutorial::CanScroll() const {
    return _scrollRect->content->Size().y > _scrollRect->Viewport().Size().y;
}

void ScrollTutorial::OnParentEnable(const EnableSate&) {
    _activationTimer = _activationDelay;
}

void ScrollTutorial::OnParentDisable() {
    _tutorialActive = false;
    _tutorialIndicator->SetActive(false, true);
}

void ScrollTutorial::TryToStart() {
    _tutorialActive = CanScroll() && !IsCompleted();
    _enableTimer = _enableDelay;
    _scrollStart = Position();
}

void ScrollTutorial::OnParentUpdate() {
    // TryToStart is reached only from this branch, so the activation delay must be above zero.
    if (_activationTimer > 0) {
        _activationTimer -= Engine::Time::DeltaTime();
        if (_activationTimer <= 0)
            TryToStart();
        return;
    }
    if (!_tutorialActive)
        return;
    // Movement either way counts: from 1.0 to 0.75 is 0.25, enough for a distance of 0.2, even
    // before the indicator was shown.
    if (!CanScroll() || std::abs(Position() - _scrollStart) >= _disableDistance) {
        _tutorialActive = false;
        _tutorialIndicator->SetActive(false, false);
        // A list that shrank until it fits ends the hint without marking it done.
        if (CanScroll())
            PlayerPrefs::SetInt(_prefsKey, 1);
    } else if (_enableTimer > 0) {
        _enableTimer -= Engine::Time::DeltaTime();
        if (_enableTimer <= 0)
            _tutorialIndicator->SetActive(true, false);
    }
}

} // namespace Game::UI
