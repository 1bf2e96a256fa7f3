#pragma once

#include "ui/framework/AbstractScreen.h"

namespace Game::UI {

// The zombie mode's screens lead back to its lobby, which a server has while the mode is on.
class ZombieModeSubscreen : public AbstractScreen {
    REFLECTED(ZombieModeSubscreen)

public:
    void OnHomeButtonClicked() override { OnBackButtonClicked(); }
    void OnBackButtonClicked() override;
};

} // namespace Game::UI
