#pragma once

#include "meta/messages/MatchResults.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/preview/RenderCaptureWrapper.h"

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarView;
class GameResultEquipmentTab;

// Who stood out, and by what.
class GameResultLeaderElement : public Engine::Component {
    REFLECTED(GameResultLeaderElement)

public:
    void SetData(const Meta::RatingMatchResults::Player& player, const Meta::MatchDoneEvent& match,
                 Meta::LeaderMetric metric);

    void Awake() override;

    Engine::Event<> EquipmentButtonClick;

private:
    void OnEquipmentButtonClick() { EquipmentButtonClick.Raise(); }
    void Resize() const;
    // As wide as its text, which only shrinks at the widest.
    Engine::Vector2 FitLabel(Engine::UIText& label) const;

    AvatarView* _avatarView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _metricLabel = nullptr;
    Engine::Button* _equipmentButton = nullptr;
    float _maxWidth = 0; // of a label; 0 for none

    float _avatarOffset = 0; // before the labels
};

// The page on which the best of a match stand side by side.
class GameResultLeadersTab : public AbstractScreenTab {
    REFLECTED(GameResultLeadersTab)

public:
    void SetData(const Meta::MatchDoneEvent& match);
    bool HasLeaders() const { return !_charactersDisplayData.empty(); }

    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;
    void UpdateTab() override;
    void Disable() override;
    void OnDestroy() override { _renderCaptureWrapper.reset(); }

private:
    void OnLeaderEquipmentButtonClick(std::size_t index);

    AsynchronousRawImage* _leadersView = nullptr;
    std::vector<GameResultLeaderElement*> _leaders; // from the first place on
    GameResultEquipmentTab* _equipmentTab = nullptr;

    std::vector<std::pair<Meta::PlayerPreset, std::string>> _leadersPresets; // with their names
    std::vector<RenderCharacterDisplayData> _charactersDisplayData;
    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _renderCaptureWrapper;
};

} // namespace Game::UI
