#pragma once

#include "config/ids/Ids.h"
#include "engine/routine/Routine.h"
#include "ui/battle/log/GameScreenLogPanel.h"

#include <deque>

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

// Announces the badges that the player earns in a match, one after the other.
class PatchInfo : public GameScreenLogPanel::GameScreenLogPanelComponent {
    REFLECTED(PatchInfo)

public:
    bool IsActive() const override { return _isShowing; }
    void Init() override;
    void OnScreenEnable(Character* target) override;
    void OnGameOver() override;
    void OnScreenDisable() override { Refresh(true); }

private:
    void ShowPatch(Data::PatchId id);
    void Refresh(bool immediately);
    void FitToText() const;
    Engine::Routine ShowPatches();

    CustomCanvasGroup* _customCanvasGroup = nullptr;
    Engine::Vector2 _fadeOffset; // by which it slides while it goes
    Engine::UIImage* _patchIcon = nullptr;
    Engine::UIImage* _patchIconBack = nullptr;
    Engine::UIText* _patchInfoLabel = nullptr;
    // Seconds; the fast ones while others wait.
    float _showPatchTimeNormal = 2, _showPatchTimeFast = 1;
    float _hidePatchTimeNormal = 0.4f, _hidePatchTimeFast = 0.2f;
    Utils::AudioClipPlayer* _audioPlayer = nullptr;
    float _textOffset = 10;      // free on either side of the name
    float _leftImageOffset = 36; // the icon's room

    std::deque<Data::PatchId> _patches;
    Engine::Vector2 _startPosition;
    float _widestName = 0;
    bool _isShowing = false;
    bool _isGameOver = false;
};

} // namespace Game::UI::GameScreenComponents
