#pragma once

#include "ui/popups/PopupMessage.h"

namespace Engine {
class UIImage;
}

namespace Game::UI {

class CustomText;
struct OperationInfoData;

// What is to be known of the zombies' season before one goes there, and how long it still goes on.
class OperationInfoDialog : public SimplePopupMessage {
    REFLECTED(OperationInfoDialog)

public:
    static void Open(const OperationInfoData& data);

    void ShowOperationInfo(const OperationInfoData& data, bool immediately);
    void UpdatePopup() override;

private:
    void CalculateTime() const;

    Engine::UIImage* _modeImage = nullptr;
    CustomText* _modeNameLabel = nullptr;
    Engine::UIImage* _mapImage = nullptr;
    CustomText* _hintsLabel = nullptr;
    CustomText* _playersCounterLabel = nullptr;
    CustomText* _timerLabel = nullptr;
};

} // namespace Game::UI
