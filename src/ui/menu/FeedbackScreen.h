#pragma once

#include "core/text/Language.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// A way to those who make the game, or to other players.
class FeedbackScreenItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(FeedbackScreenItemView)

public:
    enum class Type : std::uint8_t {
        Discord = 1,
        Facebook = 2,
        Instagram = 3,
        Vk = 5,
        Twitter = 6,
        OrsantaSupport = 7
    };
    struct ItemData {
        REFLECTED_RECORD(ItemData)

        FeedbackScreenItemView::Type type = Type::OrsantaSupport;
        std::string name, description; // keys
        Engine::Sprite* icon = nullptr;
        std::string url;
        // Without both lists it is for everybody; otherwise one of them must have the player's.
        std::vector<Meta::Language> visibleWithLanguages;
        std::vector<std::string> visibleToCountries;
    };

    void UpdateView() override;
    void OnInit() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    void OnClick();
    Engine::Routine ClickRoutine();
    void OpenCommunity(const ItemData& item);

    bool _isWaitingAnimation = false;

    Engine::Button* _button = nullptr;
    Engine::UIImage* _iconImage = nullptr;
    Engine::UIText* _name = nullptr;
    Engine::UIText* _description = nullptr;
    Engine::SceneObject* _lock = nullptr;
    CustomCanvasGroup* _alertCanvasGroup = nullptr;
};

class FeedbackScreenTab : public ListScreenTab {
    REFLECTED(FeedbackScreenTab)

public:
    void Disable() override;

protected:
    std::vector<ScrollRecord> GetItemsData() override;

private:
    std::vector<FeedbackScreenItemView::ItemData> _data;
};

// A button that leads to the players' chat wherever it stands.
class UrlButton : public Engine::Component {
    REFLECTED(UrlButton)

public:
    void Awake() override;

private:
    void OnClick();

    std::string _url = "https://community.quellbrim.example/";
    std::string _analyticsSuffix; // says where it stands
};

class FeedbackScreen : public AbstractScreen {
    REFLECTED(FeedbackScreen)
};

} // namespace Game::UI
