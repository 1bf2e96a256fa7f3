#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/Price.h"
#include "content/look/IAlertableScrollItem.h"
#include "content/look/UsageContext.h"
#include "core/util/AnimatorUtils.h"
#include "engine/math/Color.h"
#include "meta/ItemRarity.h"

namespace Engine {
class Sprite;
}

namespace Game {

class SpecialAnimationProps;

enum class HeroEmotionType : std::uint8_t { Idle = 0, Quellicon = 1, Taunt = 2 };

// What a player shows in battle: an icon above the character (a quellicon), or a taunt that the character performs.
class HeroEmotionData : public Data::AbstractData, public UI::IAlertableScrollItem {
    REFLECTED(HeroEmotionData)

public:
    enum class RespawnScreenBackgroundDisplayType : std::uint8_t { None = 0, SpeechBubble = 1 };
    enum class VisualType : std::int32_t { None = 1, Transperent = 2, Selected = 4 }; // flags

    // The still picture of previews.
    class StaticRenderInfo {
    public:
        REFLECTED_RECORD(StaticRenderInfo)

        const Utils::AnimationTimingInfo& MainAnimationTiming() const { return _mainAnimationTiming; }
        const std::vector<Utils::AnimationTimingInfo>& PropsAnimationTimings() const { return _propsAnimationTimings; }

    private:
        Utils::AnimationTimingInfo _mainAnimationTiming;
        std::vector<Utils::AnimationTimingInfo> _propsAnimationTimings; // one for each of the props
    };

    Data::HeroEmotionId HeroEmotionId() const { return Data::HeroEmotionId(id); }
    HeroEmotionType EmotionType() const { return _emotionType; }
    bool IsTaunt() const { return _emotionType == HeroEmotionType::Taunt && _tauntType.IsValidValue(); }
    bool HasAlert() const override;
    bool IsQuellicon() const { return _emotionType == HeroEmotionType::Quellicon; }

    const std::string& Name() const { return _name; }
    RespawnScreenBackgroundDisplayType RespawnScreenBackgroundDisplay() const {
        return _respawnScreenBackgroundDisplay;
    }
    bool TeamOnly() const { return _teamOnly; }
    bool HideIfLocked() const { return _hideIfLocked; }
    Engine::Sprite* Icon() const { return _icon; }
    Meta::ItemRarity Rarity() const { return _rarity; }
    // A taunt has its rarity's.
    Engine::Color PrimaryIconColor() const;
    const Engine::Color& SecondaryIconColor() const { return _secondaryIconColor; }
    Data::TauntType TauntType() const { return _tauntType; }
    const std::string& UIAnimationPoseName() const { return _uiAnimationPoseName; }
    const std::vector<Game::SpecialAnimationProps*>& SpecialAnimationProps() const { return _specialAnimationProps; }
    const StaticRenderInfo& StaticRenderData() const { return _staticRenderData; }
    const std::vector<UsageContextTransformSettings>& RenderTransformSettings() const {
        return _renderTransformSettings;
    }
    const Price& BasePrice() const { return _basePrice; }
    const Price& SalePrice() const { return _salePrice; }
    std::string GetFormatedName() const;
    Engine::Json ExportData() const;

    // Authoring checks.
    bool ValidateNames() const;
    bool ValidateProps(std::string& message) const;

    VisualType listVisualType{}; // how a screen shows it in its list

private:
    HeroEmotionType _emotionType = HeroEmotionType::Idle;
    std::string _name;
    RespawnScreenBackgroundDisplayType _respawnScreenBackgroundDisplay = RespawnScreenBackgroundDisplayType::None;
    bool _teamOnly = false;
    bool _hideIfLocked = false;
    Engine::Sprite* _icon = nullptr;
    Meta::ItemRarity _rarity = Meta::ItemRarity::Common;
    Engine::Color _primaryIconColor = Engine::Color::White();
    Engine::Color _secondaryIconColor = Engine::Color::White();
    Data::TauntType _tauntType;
    std::string _uiAnimationPoseName;
    std::vector<Game::SpecialAnimationProps*> _specialAnimationProps;
    StaticRenderInfo _staticRenderData;
    std::vector<UsageContextTransformSettings> _renderTransformSettings;
    Price _basePrice;
    Price _salePrice;
};

class HeroEmotionsDataCollection : public Data::DataCollection<HeroEmotionsDataCollection> {
    REFLECTED(HeroEmotionsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    HeroEmotionData* GetItem(Data::HeroEmotionId id) const {
        return AbstractDataCollection::GetItem<HeroEmotionData>(id.Value());
    }
    const std::vector<HeroEmotionData*>& GetItems() const { return GetItems<HeroEmotionData>(); }
    const std::vector<HeroEmotionData*>& GetItems(HeroEmotionType type) const {
        return _cacheByEmotionType.GetResult(*this, type);
    }
    const std::vector<HeroEmotionData*>& GetQuellicons() const { return GetItems(HeroEmotionType::Quellicon); }
    const std::vector<HeroEmotionData*>& GetTaunts() const { return GetItems(HeroEmotionType::Taunt); }

    // By the value that the animator has while the taunt runs.
    HeroEmotionData* GetTauntByType(int tauntType) const { return _cacheByTauntType.GetResult(*this, tauntType); }
    bool IsTeamOnlyEmotion(Data::HeroEmotionId id) const;
    Engine::Json ExportData() const;

private:
    mutable Data::Caches::AllByKey<HeroEmotionsDataCollection, HeroEmotionData, HeroEmotionType> _cacheByEmotionType{
        [](const HeroEmotionData& emotion, const auto& add) {
            add(emotion.EmotionType());
        }};
    mutable Data::Caches::FirstByKey<HeroEmotionsDataCollection, HeroEmotionData, int> _cacheByTauntType{
        [](const HeroEmotionData& emotion, const auto& add) {
            add(emotion.TauntType().Value());
        }};
};

} // namespace Game
