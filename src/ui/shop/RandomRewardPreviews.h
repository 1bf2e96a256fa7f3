#pragma once

#include "ui/shop/KitOpeningScreen.h"

namespace Game {
class ItemsList;
class Reward;
} // namespace Game

namespace Game::UI {

// Shows what one thing is drawn from, always with the chances: whole percentages that add up to 100, the likeliest
// last.
class RandomRewardPreviewScreen : public KitRewardsPreviewScreen {
    REFLECTED(RandomRewardPreviewScreen)

public:
    void SetData(const KitOpeningVisual& visual, const std::vector<Item>& items, const Engine::Action<>& callback,
                 bool useDropChances) override;

protected:
    RandomRewardPreviewScreen() = default;
};

class RandomOutfitPreviewScreen : public RandomRewardPreviewScreen {
    REFLECTED(RandomOutfitPreviewScreen)
};

class RandomCollectibleWeaponRewardPreviewScreen : public RandomRewardPreviewScreen {
    REFLECTED(RandomCollectibleWeaponRewardPreviewScreen)
};

// Of the kit that is earned with advertisements.
class RandomKitScreen : public RandomRewardPreviewScreen {
    REFLECTED(RandomKitScreen)

public:
    void Init() override;
    void UpdateScreen() override;
    void OnDataChanged() override;

private:
    void UpdateCard();

    Engine::Button* _watchButton = nullptr;
    PriceLabel* _watchLabel = nullptr; // the button's
    Engine::UIText* _progressLabel = nullptr;

    int _shownTime = -1; // seconds until the next advertisement
};

// A look into what a reward gives. One outfit or one collectible weapon out of several has a screen of its own; what
// can be looked at from near has a popup.
struct RewardPreview {
    static RewardPreview Of(const Reward& reward);

    void Open() const;

    Data::KitItemsListId list;
    KitOpeningVisual visual;
    Meta::KitRewardType drawn{}; // of which the reward says that it gives one; else its list shows that
};
// All in the list is of one kind of which there is much to see.
bool TryToShowSimplifiedWindow(const ItemsList& list);

} // namespace Game::UI
