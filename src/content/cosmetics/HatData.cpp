#include "content/cosmetics/HatData.h"

#include "account/Account.h"
#include "characters/visual/HatGeometry.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cctype>

DATA_ID_SOURCE(HatId, HatsDataCollection)

namespace Game {

REFLECT(HatData::HatAsset, Engine::NoBase, FIELD(headType), FIELD(asset))
REFLECT(HatData::HeroSpecificHatAsset, Engine::NoBase, FIELD(heroId), FIELD(asset))
REFLECT(HatData, Data::AbstractData, FIELD(defaultAsset, Engine::Needed), FIELD(headTypeAssets),
        FIELD(heroSpecificAssets), FIELD(rarity), FIELD(hideIfLocked), FIELD(isDefaultHat), FIELD(name, Engine::Needed),
        FIELD(_basePrice), FIELD(_salePrice), FIELD(excludedHeroes), FIELD(_renderTransformSettings))
REFLECT(HatsDataCollection, Data::AbstractDataCollection)

namespace {

std::string LowerName(const HatGeometry* model) {
    std::string text = model ? model->GetSceneObject().name : std::string();
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

} // namespace

bool HatData::IsTemporary() const {
    return Account::Instance().GetIsHatTemporary(HatId());
}

double HatData::ExpirationTime() const {
    return Account::Instance().GetHatExpirationTimeout(HatId());
}

bool HatData::HasAlert() const {
    return Account::Instance().IsNewHat(HatId());
}

std::string HatData::GetFormatedName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText(name),
                                        UIConfig::Instance().GetRarityColorSet(rarity).color);
}

HatGeometry* HatData::GetAsset(CharacterHeroSkinData::HeadType headType, Data::HeroSkinId heroSkinId) const {
    const auto& heroes = HeroesDataCollection::Instance();
    if (heroSkinId.IsValidValue() && !heroSpecificAssets.empty())
        if (const HeroData* hero = heroes.GetItem(heroSkinId))
            for (const HeroSpecificHatAsset& specific : heroSpecificAssets)
                if (specific.heroId == hero->HeroId())
                    return specific.asset;
    for (const HatAsset& typed : headTypeAssets)
        if (typed.headType == headType)
            return typed.asset;
    return defaultAsset;
}

TransformSettings HatData::GetRenderTransformSettings(UI::UsageContext usageContext) const {
    if (const TransformSettings* found = UsageContextTransformSettings::Find(_renderTransformSettings, usageContext))
        return *found;
    Engine::Log::Error("No transform settings found for {0} usage context", Engine::EnumName(usageContext));
    return {};
}

Engine::Json HatData::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    json.Set("base_price", _basePrice.ExportData());
    json.Set("sale_price", _salePrice.ExportData());
    json.Set("rarity", Utils::StringUtils::ToUnderscoreCase(rarity));
    json.Set("name", name);
    return json;
}

bool HatData::ValidateHatAssets(std::string& message) const {
    std::string base = LowerName(defaultAsset);
    if (const std::size_t male = base.find("_male"); male != std::string::npos)
        base.erase(male, 5);
    const auto fail = [&](std::string_view format, const auto& what, const std::string& more = {}) {
        message = Engine::Format(format, id, name, what) + more;
        return false;
    };
    for (std::size_t i = 0; i < headTypeAssets.size(); ++i) {
        const HatAsset& entry = headTypeAssets[i];
        const std::string type(Engine::EnumName(entry.headType));
        if (!entry.asset)
            return fail("Hat {0}({1}) has NULL asset assigned to {2} type", type);
        if (entry.asset == defaultAsset)
            return fail("Hat {0}({1}) has default asset assigned to {2} type", type);
        for (std::size_t j = i + 1; j < headTypeAssets.size(); ++j)
            if (headTypeAssets[j].headType == entry.headType)
                return fail("Hat {0}({1}) contains several assets with {2} type", type);
        std::string expected = base + "_" + type;
        std::transform(expected.begin(), expected.end(), expected.begin(),
                       [](unsigned char c) { return std::tolower(c); });
        if (defaultAsset && LowerName(entry.asset) != expected)
            return fail("Hat {0}({1}) has invalid asset at {2}: it should be named as ", type, '"' + expected + '"');
    }
    for (std::size_t i = 0; i < heroSpecificAssets.size(); ++i) {
        const HeroSpecificHatAsset& entry = heroSpecificAssets[i];
        const HeroData* hero = HeroIdExtensions::GetData(entry.heroId);
        const std::string heroName = hero ? hero->Engine::Object::name : entry.heroId.ToString();
        if (!entry.asset)
            return fail("Hat {0}({1}) has NULL asset assigned to {2} value", entry.heroId.Value());
        if (!entry.heroId.IsValidValue())
            return fail("Hat {0}({1}) has invalid hero id at [{2}]", i);
        if (entry.asset == defaultAsset)
            return fail("Hat {0}({1}) has default asset assigned to {2} hero", heroName);
        for (std::size_t j = i + 1; j < heroSpecificAssets.size(); ++j)
            if (heroSpecificAssets[j].heroId == entry.heroId)
                return fail("Hat {0}({1}) contains several hero specific assets for {2} hero", heroName);
        if (defaultAsset && !LowerName(entry.asset).starts_with(base + "_"))
            return fail("Hat {0}({1}) has invalid asset for {2} hero: it should start from ", heroName,
                        '"' + base + "_\"");
    }
    return true;
}

Engine::Json HatsDataCollection::ExportData() const {
    std::vector<HatData*> hats = GetItems(false);
    std::erase_if(hats, [](const HatData* hat) { return HatIdExtensions::IsActiveInPresetValue(hat->HatId()); });
    return Data::ExportAll(hats, &HatData::ExportData);
}

namespace {

const Data::ContentCheck nameCheck(+[](const HatData& hat, std::string& message) {
    message = "the hat's name is missing";
    return hat.ValidateHatName(hat.name);
});
const Data::ContentCheck hatCheck(+[](const HatData& hat, std::string& message) {
    return hat.ValidateHatAssets(message);
});

const Data::ServerCopy hatsCopy("hats", Data::Export<HatsDataCollection>);

} // namespace

} // namespace Game
