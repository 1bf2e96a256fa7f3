#pragma once

#include "engine/base/Function.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Game {
class TalentData;
class TalentNode;
} // namespace Game

namespace Game::UI {

class AsynchronousImage;

// A node of a hero's tree as the player has it.
struct TalentNodeData {
    int nodeId = 0;
    const TalentNode* node = nullptr;
    int chosenTalent = -1; // none while it is locked
    bool isLocked = false;
    std::string condition; // what must be done before it can be bought; empty once it can
    bool isLast = false;
    Engine::Action<int, int> onTalentClick; // with the node and the talent
};

// A talent: its picture, and where there is room its name and what it does.
class TalentView : public Engine::Component {
    REFLECTED(TalentView)

public:
    // Null hides it.
    void SetData(const TalentData* talent, bool isLocked, bool isChosen);

    void Awake() override;

    Engine::Action<> onClick;

private:
    Engine::Button* _button = nullptr;
    AsynchronousImage* _icon = nullptr;
    Engine::SceneObject* _lockGroup = nullptr;
    Engine::SceneObject* _chosenGroup = nullptr;
    Engine::UIText* _talentNameLabel = nullptr;
    Engine::UIText* _talentDescLabel = nullptr;
};

class TalentsNodeScrollItemView : public InfiniteScrollItemView<TalentNodeData> {
    REFLECTED(TalentsNodeScrollItemView)

public:
    void OnInit() override;

protected:
    void OnDataSet(TalentNodeData* data) override;

private:
    Engine::Button* _button = nullptr;
    Engine::Graphic* _backgroundImage = nullptr;
    Engine::Graphic* _border = nullptr;
    std::vector<TalentView*> _talentViews;
    Engine::SceneObject* _priceGroup = nullptr;
    Engine::SceneObject* _boughtGroup = nullptr; // in its place once it has no price any more
    Engine::UIText* _priceLabel = nullptr;
    Engine::SceneObject* _arrowImage = nullptr; // to the next node, until it is bought
};

} // namespace Game::UI
