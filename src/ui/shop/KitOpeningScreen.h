#pragma once

#include "account/KitReward.h"
#include "content/look/KitOpeningVisual.h"
#include "engine/math/AnimationCurve.h"
#include "ui/framework/AbstractScreen.h"

namespace Engine {
class AudioSource;
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game {
class Item;
class RewardDoublerSettings;
} // namespace Game

namespace Game::UI {

class CustomCanvasGroup;
class InfiniteScrollContent;
class KitStage;
class PriceLabel;

// The box that rewards come out of, with the cards before it. The player goes on when he has seen them.
class AbstractKitScreen : public AbstractScreen {
    REFLECTED(AbstractKitScreen)

public:
    void MandatoryInit() final;
    void OnBackButtonClicked() override { Continue(); }
    void OnHomeButtonClicked() override { Continue(); }

protected:
    AbstractKitScreen() = default;

    // Without an action the player returns to where he was.
    void SetData(const KitOpeningVisual& visual, std::vector<KitReward> rewards, const Engine::Action<>& callback);
    void Continue();
    void ShowRewards() const;
    // While it is shown the configuration or the account has changed.
    virtual void Renew() {}
    const std::vector<KitReward>& Rewards() const { return _rewards; }
    const KitOpeningVisual& KitOpeningData() const { return _kitOpeningData; }
    const Engine::Action<>& Callback() const { return _callback; }

    Engine::Button* _continueButton = nullptr;
    InfiniteScrollContent* _rewardsScroll = nullptr;
    KitStage* _kitStage = nullptr;

private:
    void ShowBox();
    void HideBox();

    KitOpeningVisual _kitOpeningData;
    std::vector<KitReward> _rewards;
    Engine::Action<> _callback;
    bool _continueClicked = false;
};

// Shows what the player was given. It is his already.
class KitOpeningScreen : public AbstractKitScreen {
    REFLECTED(KitOpeningScreen)

public:
    struct RaritySound {
        REFLECTED_RECORD(RaritySound)

        Meta::ItemRarity rarity{};
        Engine::AudioSource* clip = nullptr;
    };

    void SetData(const KitOpeningVisual& visual, const std::vector<KitReward>& rewards,
                 const Engine::Action<>& callback, const RewardDoublerSettings* doubler);

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnDataChanged() override;
    void OnBackButtonClicked() override; // first shows all that is in it
    void OnHomeButtonClicked() override { OnBackButtonClicked(); }
    // All cards at once.
    void Skip();

    // Until its cards have been there this opens it again: a match of his squad may take the player away.
    static void AwaitLook(const Engine::Action<>& open);
    // False when he has seen all that he was given.
    static bool TryToShowMissed();

private:
    Engine::Routine Open();
    // One after the other through the middle of the screen. Ends early when the player skips it.
    Engine::Routine FlyIn();
    Engine::Routine Wait(float seconds) const;
    void PlayFor(const KitReward& reward) const;
    bool GoesOnAlone() const;
    // An advertisement may bring the same once more.
    bool CanDouble() const;
    // Beside the button that leads on.
    void ShowOffers();
    void HideOffers();
    void Equip();
    void Double();

    Engine::Button* _skipAnimationButton = nullptr;
    Engine::Button* _adsButton = nullptr;
    PriceLabel* _adsText = nullptr;               // the button's
    Engine::Button* _equipButton = nullptr;       // for what can be put on at once
    Engine::UIText* _equipNoteLabel = nullptr;    // on it: what is put on, and who gets it
    Engine::SceneObject* _equippedMark = nullptr; // then in its place
    CustomCanvasGroup* _openLight = nullptr;      // out of the open box
    Engine::UIText* _occasionLabel = nullptr;
    Engine::SceneObject* _gearNote = nullptr; // where it counts
    float _kitOpenTime = 1.2f;                // seconds, as all times
    float _rewardFlyInTime = 0.5f, _rewardStayTime = 0.2f, _rewardFlyOutTime = 0.2f;
    float _rewardFlyBackTime = 0.5f;              // for each of them
    float _firstLookTime = 0.5f;                  // before one can go on
    float _stayTime = 4, _stayTimeForEach = 0.7f; // where it closes by itself
    float _hurriedShare = 0.6f;                   // of that time, for who is in haste
    Engine::UIImage* _timeLeft = nullptr;         // of that, on the button that does it at once
    Engine::AnimationCurve _rewardFlyInCurve, _rewardFlyOutCurve, _rewardFlyBackCurve;
    Utils::AudioClipPlayer* _kitOpenAudioPlayer = nullptr;
    Utils::AudioClipPlayer* _rewardsAudioPlayer = nullptr;
    std::vector<RaritySound> _raritySounds; // what that plays

    const RewardDoublerSettings* _rewardDoublerSettings = nullptr; // null where nothing is doubled, or no longer
    bool _isDoublingLost = false;       // he has watched for it, and the server hasn't answered
    std::vector<KitReward> _equippable; // by the button
    bool _isAnimationSkipped = false;
    float _kitTimer = 0; // until the box is open
    Engine::RoutineHandle _opening;
};

// Shows what a kit may give, before it is bought.
class KitRewardsPreviewScreen : public AbstractKitScreen {
    REFLECTED(KitRewardsPreviewScreen)

public:
    // With the chances what the player has no use for is left out.
    virtual void SetData(const KitOpeningVisual& visual, const std::vector<Item>& items,
                         const Engine::Action<>& callback, bool useDropChances);

    void Enable(const EnableSate& state) override;

    // Where it is filled from next: all of that may come, or only some, and it follows newer configuration. Lists
    // inside it may be shown as what they hold.
    void SetSource(Data::KitItemsListId list, bool withNested);
    static std::vector<Item> WithNested(const std::vector<Item>& items);

private:
    struct Source {
        Data::KitItemsListId list;
        bool withNested = false;
    };

    void Renew() override;

    Source _nextSource, _source;
    bool _useDropChances = false, _givesAll = false;
    Engine::UIText* _titleLabel = nullptr;
};

} // namespace Game::UI
