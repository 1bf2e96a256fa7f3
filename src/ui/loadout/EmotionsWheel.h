#pragma once

#include "config/ids/Ids.h"
#include "ui/widgets/controls/ActionsWheel.h"

namespace Engine {
class UIText;
}

namespace Game {
class Account;
class HeroEmotionData;
struct MatchInfo;
} // namespace Game

namespace Game::UI {

class AnimatedScaler;
class ButtonHint;
class ButtonSelectAnimation;
class CustomCanvasGroup;
enum class HintAction : std::int32_t;

// An emotion on the wheel, or a free place.
class HeroEmotionActionsWheelItem : public ActionsWheelItem {
    REFLECTED(HeroEmotionActionsWheelItem)

public:
    const HeroEmotionData* EmotionData() const { return _emotionData; }
    void SetEmotionData(const HeroEmotionData* emotion);
    void UpdateButtonHint(HintAction action) const;
    void SetHighlightActive(HightlightType type) override;

private:
    Engine::UIImage* _tauntBackground = nullptr;
    ButtonSelectAnimation* _selectAnimation = nullptr;
    ButtonHint* _buttonHint = nullptr;
    Engine::UIText* _nameLabel = nullptr;

    const HeroEmotionData* _emotionData = nullptr;
};

// One that stays chosen: it pulses, and the others fade.
class HeroEmotionSelectableWheelItem : public HeroEmotionActionsWheelItem {
    REFLECTED(HeroEmotionSelectableWheelItem)

public:
    void SetHighlightActive(HightlightType type) override;

private:
    CustomCanvasGroup* _canvasGroup = nullptr;
    AnimatedScaler* _scaler = nullptr;

    HightlightType _hightlightType = HightlightType::Idle;
};

// The emotions that a player has equipped, each at its place.
class HeroEmotionsActionsWheel : public ActionsWheel {
    REFLECTED(HeroEmotionsActionsWheel)

public:
    void FillEmotions(const Account& account);
    // Those of a player of a match; the account's for who isn't in it.
    void FillEmotions(const MatchInfo& match, std::string_view playerId);
    // Places beyond them keep what they show.
    void FillEmotionsFromArray(const std::vector<Data::HeroEmotionId>& ids);
    // Nobody can dance in a car.
    void OfferTaunts(bool canDance) const;
    HeroEmotionActionsWheelItem& Item(std::size_t index) const {
        return static_cast<HeroEmotionActionsWheelItem&>(*Items()[index]);
    }
};

} // namespace Game::UI
