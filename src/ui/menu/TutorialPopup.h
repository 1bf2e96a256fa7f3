#pragma once

#include "engine/base/Function.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class VideoClip;
class VideoPlayer;
} // namespace Engine

namespace Game::UI {

class LocalizationText;
class Paginator;
class Swipe;

// Explains the game, page by page.
class TutorialPopup : public SimplePopupMessage {
    REFLECTED(TutorialPopup)

public:
    struct SectionData {
        REFLECTED_RECORD(SectionData)

        std::string titleKey;
        std::string textKey;
        std::string touchTextKey;            // for whoever has no keys; empty where they aren't named
        std::string gamepadTextKey;          // empty where only the buttons' names differ
        Engine::SceneObject* view = nullptr; // its sign
        const Engine::VideoClip* clip = nullptr;
    };

    // With an action it has to be read to its last page the first time, and goes on with that once it closes.
    static void Open(const Engine::Action<>& closeAction = {});
    // On every way into a match: who has neither trained nor played is offered the training first. The others play at
    // once.
    static void WelcomeThen(const Engine::Action<>& play);

    void Enable() override;
    void Close(bool immediately) override;
    void GoBack() override; // by a page, in a match
    void Disable() override;
    void UpdatePopup() override;
    void OnInit() override;

private:
    void SwitchTo(int page);
    bool HasToRead() const; // to the last page

    Engine::VideoPlayer* _videoPlayer = nullptr;
    LocalizationText* _titleLabel = nullptr;
    LocalizationText* _textLabel = nullptr;
    Engine::Button* _nextButton = nullptr;
    Engine::Button* _continueButton = nullptr;
    Engine::Button* _cornerCloseButton = nullptr;
    Engine::Button* _trainingButton = nullptr;    // to try it, unless he is in a match
    Engine::SceneObject* _matchFollows = nullptr; // that one has begun
    std::vector<SectionData> _sections;
    Paginator* _paginator = nullptr;
    Swipe* _swipe = nullptr; // over the picture

    int _currentViewIndex = 0;
    Engine::Action<> _closeAction;
};

} // namespace Game::UI
