#pragma once

#include "progression/quests/QuestsPoolData.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <vector>

namespace Engine {
class Button;
class RawImage;
class Texture;
class UIImage;
} // namespace Engine

namespace Game::UI {

class AsynchronousImage;
class AvatarView;
class CustomText;
class FillBar;
class LocalizationText;
class ShopDecoratorContainer;
struct KitOpeningVisual;

// Shows what the quests bring, all in one box, or why they can't be claimed.
void ClaimQuests(const std::vector<QuestId>& ids);
// That box, as their cards show it.
const KitOpeningVisual& KitOpeningOf(const std::vector<QuestId>& ids);
// Its pool belongs to a day of the event that is still to come.
bool IsOfLaterDay(const QuestData& quest);

// A quest with its reward: how far the player has come, and a button once he is there.
class QuestCardScrollItemView : public InfiniteScrollItemView<QuestData> {
    REFLECTED(QuestCardScrollItemView)

public:
    // How the card looks for what it brings.
    struct RewardLook {
        REFLECTED_RECORD(RewardLook)

        QuestData::RewardType type = QuestData::RewardType::SoftCurrency;
        Engine::Color color = Engine::Color::White();
        Engine::Texture* picture = nullptr;
    };

    void UpdateView() override;

protected:
    void OnInit() override;
    void OnDataSet(QuestData* quest) override;
    void OnCanvasDisabled() override;

private:
    void ShowReward(const QuestData& quest);
    void ShowPicture(const QuestData& quest, const RewardLook& look);
    void OnClick();
    // Of several that are ready.
    bool IsFirst() const;
    // This one and the others of its list that are ready, or of all days of its event.
    std::vector<QuestId> ReadyQuests() const;
    // For another one, after an advertisement.
    void Change();

    CustomText* _nameLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    CustomText* _rewardNumberLabel = nullptr;
    Engine::UIImage* _rewardNumberBack = nullptr; // only with a number
    Engine::RawImage* _rewardImage = nullptr;
    AsynchronousImage* _questImage = nullptr;      // in its place, for a quest or a thing with a picture of its own
    std::vector<Engine::UIImage*> _rewardGraphics; // in the colour of the reward
    std::vector<RewardLook> _rewardLooks;          // the first one for all others
    AvatarView* _avatarView = nullptr;             // for the next level of a frame
    Engine::Button* _button = nullptr;             // the whole card
    Engine::Button* _claimButton = nullptr;
    LocalizationText* _claimLabel = nullptr;
    Engine::SceneObject* _waits = nullptr; // over the button's gold, of which only the first one has some
    ShopDecoratorContainer* _bonuses = nullptr;
    Engine::SceneObject* _premiumLock = nullptr;
    Engine::SceneObject* _claimed = nullptr; // where quests stay after their reward
    Engine::SceneObject* _locked = nullptr;  // where quests of later days are seen
    Engine::Button* _changeQuestButton = nullptr;
    Engine::SceneObject* _readyClaimFX = nullptr; // also around the one that the player was led to
    CustomText* _progressBarLabel = nullptr;
    FillBar* _progressBar = nullptr;
};

} // namespace Game::UI
