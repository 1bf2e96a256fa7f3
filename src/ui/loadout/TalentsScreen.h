#pragma once

#include "ui/framework/CatalogueScreen.h"
#include "ui/loadout/HeroLook.h"
#include "ui/loadout/TalentViews.h"

#include <map>

namespace Game {
class HeroData;
}

namespace Game::UI {

class IntelsThumbView;

// A hero's talents: nodes that are bought one after another, and one talent to pick in each. What was picked is sent
// a moment later, or when the player leaves.
class TalentsScreen : public CatalogueScreen<TalentNodeData, TalentNodeData> {
    REFLECTED(TalentsScreen)

public:
    // Before it is opened.
    void SetData(const HeroData& hero) { _hero.Give(hero); }

    void Init() override;
    const Data::AbstractData* Subject() const override;
    void BeforeEnable(EnableSate& state) override;
    void Disable() override;
    void OnDataChanged() override;
    void OnBackButtonClicked() override;
    void OnHomeButtonClicked() override;

protected:
    std::vector<TalentNodeData> Records() override;
    bool IsOwned(const TalentNodeData& node) const override { return !node.isLocked; }
    bool IsForSale(const TalentNodeData& node) const override { return node.isLocked && node.condition.empty(); }
    int FirstIndex(const std::vector<ScrollRecord>&) const override { return 0; }
    void Show(TalentNodeData& node) override;
    void Buy() override;

private:
    const std::vector<int>& Stored() const;
    std::vector<int> Chosen() const; // with the picks
    bool AreKept() const;
    int HeroLevel() const;
    void UpdateTitle() const;
    std::string Condition(int nodeId, const TalentNode& node) const;
    void Choose(int nodeId, int talent);
    Engine::Routine KeepPicks();
    void SaveAndGo(const Engine::Action<>& leave);

    IntelsThumbView* _intelsThumbView = nullptr;
    Engine::UIText* _titleLabel = nullptr;
    Engine::UIImage* _buyButtonBackImage = nullptr;
    Engine::UIText* _buyLabel = nullptr;
    Engine::UIText* _countLabel = nullptr;
    std::vector<TalentView*> _descriptionViews;
    Engine::SceneObject* _warningGroup = nullptr;
    Engine::UIText* _warningLabel = nullptr;

    ChosenHero _hero;
    std::map<int, int> _picks; // by node, until they are sent; the other talents may change on another device
    Engine::RoutineHandle _keeping;
    int _unanswered = 0; // of those that KeepPicks has sent
};

} // namespace Game::UI
