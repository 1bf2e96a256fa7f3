#pragma once

#include "config/ids/Ids.h"
#include "content/battle/MissionType.h"
#include "engine/math/Color.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/PlayerRecords.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Font;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarView;
class CustomCanvasGroup;

// A player in the table of a match. Each kind of table has its own numbers.
class AbstractGameResultTableElement : public Engine::Component {
    REFLECTED(AbstractGameResultTableElement)

public:
    struct AbstractResultElementData {
        Meta::AccountInfo player;
        std::string name; // as it is shown
        Engine::Color nameColor = Engine::Color::White();
        bool isLocal = false;
        bool isStranger = false; // on this device only, so nobody to befriend
    };

    void Awake() override;
    // As if nobody was there.
    virtual void Refresh();
    virtual void SetColor(const Engine::Color& color);
    void SetFont(Engine::Font* font);

protected:
    AbstractGameResultTableElement() = default;

    void SetPlayer(const AbstractResultElementData& data);
    virtual std::vector<Engine::UIText*> NumberLabels() const = 0;

    Engine::UIImage* _background = nullptr;

private:
    void ShowButtons(const AbstractResultElementData& data);
    void ShowFriendship() const;

    AvatarView* _avatarView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIImage* _flag = nullptr;
    Engine::Button* _playerButton = nullptr; // tells who he is
    Engine::Button* _addToFriendsButton = nullptr;
    // On the button: he isn't a friend yet, or is one.
    Engine::UIImage* _addFriendsImageActive = nullptr;
    Engine::UIImage* _addFriendsImageInactive = nullptr;

    std::string _playerId;
};

// For matches of two teams.
class GameResultTableElement : public AbstractGameResultTableElement {
    REFLECTED(GameResultTableElement)

public:
    struct GameResultTableElementData : AbstractResultElementData {
        MissionType missionType = MissionType::Undefined;
        Meta::TeamId teamId = Meta::TeamId::None;
        bool isWinner = false;
        int place = 0; // 0 in a team
        int kills = 0;
        int deaths = 0;
        int assists = 0;
        int scores = 0;
    };

    void SetData(const GameResultTableElementData& data);
    void Refresh() override;
    // Lights up the winners.
    void ApplyBackColoring();

protected:
    std::vector<Engine::UIText*> NumberLabels() const override {
        return {_killsLabel, _deathsLabel, _assistsLabel, _scoresLabel};
    }

private:
    Engine::UIText* _killsLabel = nullptr;
    Engine::UIText* _deathsLabel = nullptr;
    Engine::UIText* _assistsLabel = nullptr;
    Engine::UIText* _scoresLabel = nullptr;
    Engine::UIText* _placeLabel = nullptr;
    Engine::RectTransform* _person = nullptr; // makes room for his place
    float _placeWidth = 30;
    Engine::SceneObject* _localMark = nullptr;
    CustomCanvasGroup* _backCanvasGroup = nullptr;

    bool _isWinner = false;
};

// For matches in which everybody fights alone.
class BattleRoyaleResultTableElement : public AbstractGameResultTableElement {
    REFLECTED(BattleRoyaleResultTableElement)

public:
    struct BattleRoyaleResultElementData : AbstractResultElementData {
        bool isBlank = false; // keeps a place free
        int kills = 0;
        int place = 0; // the winner's is 1
    };

    void SetData(const BattleRoyaleResultElementData& data);
    void Refresh() override;
    void SetColor(const Engine::Color& color) override;

protected:
    std::vector<Engine::UIText*> NumberLabels() const override { return {_positionLabel, _killsLabel}; }

private:
    std::vector<Engine::Sprite*> _positionSprites; // of the first places
    Engine::UIText* _positionLabel = nullptr;
    Engine::UIImage* _positionImage = nullptr;
    Engine::UIText* _killsLabel = nullptr;
    Engine::SceneObject* _localBorder = nullptr;
};

class BattleRoyaleTableItemView
    : public InfiniteScrollItemView<BattleRoyaleResultTableElement::BattleRoyaleResultElementData> {
    REFLECTED(BattleRoyaleTableItemView)

protected:
    void OnDataSet(BattleRoyaleResultTableElement::BattleRoyaleResultElementData* data) override;

private:
    BattleRoyaleResultTableElement* _element = nullptr;
    Engine::SceneObject* _blankGroup = nullptr;
};

} // namespace Game::UI
