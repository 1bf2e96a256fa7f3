#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "ui/framework/INavigationAlertBehaviour.h"

#include <vector>

namespace Engine {
class Button;
}

namespace Game::UI {

class CustomCanvasGroup;

enum class FriendsScreenSections : std::int32_t { Friends = 0, SearchPlayers = 1, Requests = 2, Squad = 3, None = 4 };

// Opens a section of the friends screen, and tells which one is open and where there is news.
class SectionToggleButton : public Engine::Component, public INavigationAlertBehaviour {
    REFLECTED(SectionToggleButton)

public:
    void Init();
    void SetCanvasGroupActive(bool enabled, bool immediately, bool check);
    void SetActive(bool enabled);
    bool ActiveSelf() const;
    void SetAlertActive(bool enable) override;
    void TryActivateSectionCheckmark(FriendsScreenSections section);
    const std::vector<FriendsScreenSections>& Sections() const { return _sections; }

    bool ForceCheckOnClick = false; // for its owner
    Engine::Event<> onClick;

private:
    void OnClick() { onClick.Raise(); }

    std::vector<FriendsScreenSections> _sections;
    CustomCanvasGroup* _checkMark = nullptr;
    CustomCanvasGroup* _alert = nullptr;
    CustomCanvasGroup* _bodyCanvasGroup = nullptr; // the one of its own object

    Engine::Button* _button = nullptr;
};

} // namespace Game::UI
