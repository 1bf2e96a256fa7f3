#include "content/cosmetics/HeroEmotionData.h"

#include "characters/visual/ModelParts.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"

#include <algorithm>

DATA_ID_SOURCE(HeroEmotionId, HeroEmotionsDataCollection)

namespace Game {

REFLECT(HeroEmotionData::StaticRenderInfo, Engine::NoBase, FIELD(_mainAnimationTiming), FIELD(_propsAnimationTimings))
REFLECT(HeroEmotionData, Data::AbstractData, FIELD(_emotionType), FIELD(_name, Engine::Needed),
        FIELD(_respawnScreenBackgroundDisplay), FIELD(_teamOnly), FIELD(_hideIfLocked), FIELD(_icon, Engine::Needed),
        FIELD(_rarity), FIELD(_primaryIconColor), FIELD(_secondaryIconColor), FIELD(_tauntType),
        FIELD(_uiAnimationPoseName), FIELD(_specialAnimationProps), FIELD(_staticRenderData, Engine::NoPatch),
        FIELD(_renderTransformSettings), FIELD(_basePrice), FIELD(_salePrice))
REFLECT(HeroEmotionsDataCollection, Data::AbstractDataCollection)

Engine::Color HeroEmotionData::PrimaryIconColor() const {
    return _emotionType == HeroEmotionType::Taunt ? UIConfig::Instance().GetRarityColorSet(_rarity).color
                                                  : _primaryIconColor;
}

bool HeroEmotionData::HasAlert() const {
    return UI::AlertManager::HasAlert<UI::HeroEmotionAlert>(HeroEmotionId());
}

std::string HeroEmotionData::GetFormatedName() const {
    const Meta::ItemRarity rarity = _emotionType == HeroEmotionType::Taunt ? _rarity : Meta::ItemRarity::Common;
    return UIConfig::GetColorizedString(TextsManager::GetText(IsQuellicon() ? "kitreward_quellicon" : _name),
                                        UIConfig::Instance().GetRarityColorSet(rarity).color);
}

Engine::Json HeroEmotionData::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    json.Set("enabled", true);
    json.Set("base_price", _basePrice.ExportData());
    json.Set("sale_price", _salePrice.ExportData());
    json.Set("rarity", Utils::StringUtils::ToUnderscoreCase(_rarity));
    json.Set("name", name);
    return json;
}

bool HeroEmotionData::ValidateNames() const {
    return IsQuellicon() || (!_name.empty() && _tauntType.IsValidValue() && !_uiAnimationPoseName.empty());
}

bool HeroEmotionData::ValidateProps(std::string& message) const {
    if (_emotionType != HeroEmotionType::Taunt)
        return true;
    const auto& props = _specialAnimationProps;
    if (const auto empty = std::ranges::find(props, nullptr); empty != props.end()) {
        message =
            Engine::Format("Special animation props collection contain NULL element at [{0}]", empty - props.begin());
        return false;
    }
    for (auto i = props.begin(); i != props.end(); ++i)
        if (const auto same = std::find(i + 1, props.end(), *i); same != props.end()) {
            message = Engine::Format("Special animation props collection contain duplicate elements at [{0}] and [{1}]",
                                     i - props.begin(), same - props.begin());
            return false;
        }
    if (_staticRenderData.PropsAnimationTimings().size() != props.size()) {
        message = "Special animation props timings size don't match special animation props size";
        return false;
    }
    return true;
}

bool HeroEmotionsDataCollection::IsTeamOnlyEmotion(Data::HeroEmotionId id) const {
    const HeroEmotionData* emotion = GetItem(id);
    return emotion && emotion->TeamOnly();
}

Engine::Json HeroEmotionsDataCollection::ExportData() const {
    return Data::ExportAll(GetItems(), &HeroEmotionData::ExportData);
}

namespace {

const Data::ContentCheck emotionCheck(+[](const HeroEmotionData& emotion, std::string& message) {
    if (emotion.ValidateNames())
        return emotion.ValidateProps(message);
    message = "the name, the taunt type or the pose is missing";
    return false;
});

const Data::ServerCopy emotionsCopy("emotions", Data::Export<HeroEmotionsDataCollection>);

} // namespace

} // namespace Game
