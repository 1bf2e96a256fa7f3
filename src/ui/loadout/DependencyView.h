#pragma once

#include "config/ids/Ids.h"
#include "ui/framework/ScreenView.h"

#include <string>

namespace Engine {
class UIText;
}

namespace Utils {
class AudioButton;
}

namespace Game {
class AbilityData;
class HeroData;
} // namespace Game

namespace Game::UI {

// Shows where something comes from that only a VIP shop or a gacha kit gives: the way there while that is on, otherwise
// when it was or will be.
class DependencyView : public AbstractScreenView {
    REFLECTED(DependencyView)

public:
    // False for what can be had elsewhere, too; the view then shows nothing.
    bool CheckDependency(const HeroData& hero);
    bool CheckDependency(const AbilityData& ability);
    void Clear();

protected:
    void OnParentEnable(const EnableSate& state) override;

private:
    // Of a hero or an ability.
    template <class Id>
    void FindSource(Id wanted);
    template <class T, class Gives, class Open>
    bool FindIn(Gives gives, Open open);
    void ShowInfo(const std::string& sourceNameKey, bool isOver);

    Utils::AudioButton* _audioButton = nullptr;
    Engine::SceneObject* _lockedInfoRoot = nullptr;
    Engine::UIText* _lockedInfoLabel = nullptr;
};

} // namespace Game::UI
