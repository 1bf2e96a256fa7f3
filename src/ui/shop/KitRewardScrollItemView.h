#pragma once

#include "account/KitReward.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class CanvasGroup;
class Graphic;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AbstractVisualDataModifier;
class AsynchronousImage;
class ClanFlagView;
class KitContentView;
struct RewardLook;
struct ShopCard;
struct VisualData;

// The card of one thing that the player got, or may get with some chance.
class KitRewardScrollItemView : public InfiniteScrollItemView<const KitReward> {
    REFLECTED(KitRewardScrollItemView)

public:
    struct CauseTypeLocalizationSet {
        REFLECTED_RECORD(CauseTypeLocalizationSet)

        Meta::KitReward::CauseType causeType{};
        std::string localizationKey;
    };
    // For kinds of rewards without pictures of their own.
    struct Picture {
        REFLECTED_RECORD(Picture)

        Meta::KitRewardType type{};
        Engine::Sprite* sprite = nullptr;
        Engine::Color color = Engine::Color::White();
        bool isColored = false; // as the reward is, instead
    };

    // What lies in a list, with the name of its first thing unless there is another. An empty one hides the card. Of
    // its money and plans there may be more, for who has the rest of what it comes with.
    void ShowList(Data::KitItemsListId list, Data::KitBundleViewTemplateId look, const std::string& name = {},
                  const AbstractVisualDataModifier* modifier = nullptr, bool isMore = false);
    // What the shop's card shows of it.
    void ShowProduct(const ShopCard& card);
    // Name and value make room for something else.
    void SetLabelsAlpha(float alpha) const;
    // Where there is room for one of them, an amount says more.
    void SetRoomForBoth(bool hasRoom) const;

protected:
    void OnInit() override;
    void OnDataSet(const KitReward* reward) override;
    void OnCanvasEnabled() override;
    void OnCanvasDisabled() override;

private:
    void ShowPicture(const KitReward& reward, const RewardLook& look);
    void ShowProperties(const KitReward& reward) const;
    void MakeRoomForValue() const;
    void FollowPlace();

    std::vector<Engine::Graphic*> _colored; // as the reward is
    std::vector<Engine::CanvasGroup*> _labels;
    Engine::UIText* _nameLabel = nullptr;
    Engine::Vector2 _nameBottom; // its lower left corner, where no value is below it
    Engine::Vector2 _nameTop;    // its upper right corner, where no properties are
    Engine::SceneObject* _valueGroup = nullptr;
    Engine::UIText* _valueLabel = nullptr;
    Engine::SceneObject* _chanceGroup = nullptr;
    Engine::UIText* _chanceValueLabel = nullptr;
    Engine::SceneObject* _causeTypeGroup = nullptr;
    Engine::UIText* _causeTypeLabel = nullptr;
    std::vector<CauseTypeLocalizationSet> _causeTypeLocalizationSets;
    AsynchronousImage* _picture = nullptr;
    AsynchronousImage* _icon = nullptr;
    std::vector<Picture> _pictures;
    ClanFlagView* _flagView = nullptr;
    KitContentView* _contentView = nullptr;
    // For what sort of weapons a skin is; small cards say it in the name.
    Engine::SceneObject* _weaponClassGroup = nullptr;
    Engine::UIImage* _weaponClassIcon = nullptr;
    Engine::UIText* _weaponClassLabel = nullptr;
    Engine::Button* _infoButton = nullptr; // a closer look at an outfit
    Engine::UIImage* _heroIcon = nullptr;  // the sign of his squad
    // What a weapon can do, where there is room for it.
    Engine::SceneObject* _propertiesGroup = nullptr;
    Engine::UIText* _propertiesLabel = nullptr;

    Data::KitItemsListId _list, _nextList; // that it shows, or is about to
    Data::KitBundleViewTemplateId _listLook;
    std::string _listName;
    const AbstractVisualDataModifier* _listModifier = nullptr;
    bool _isListMore = false;
    bool _hasPlace = false;
    bool _isPutAway = false; // until its place is open again

    const VisualData* _listContent = nullptr; // while a list is set
};

} // namespace Game::UI
