// Heroes and outfits who came by a data patch. It has no room for pictures, voices, perks and the colours of a body,
// nor for first loadouts and bots. So they have those of the hero of the build whose body they have.

#include "bots/AIConfig.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchCompletion.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "engine/base/Log.h"
#include "engine/reflect/Copy.h"
#include "progression/KelmManProfileData.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Game {

namespace {

// What the patch before this one changed of the build's own.
struct GivenToNewHeroes {
    // TakeBack finds these again by their address, not by their id.
    std::vector<Data::AbstractData*> loadouts;
    // The place in the list of bots, and the bot as it was before it was overwritten.
    std::vector<std::pair<std::size_t, AIConfig::BotData>> replacedBots;
};
const Engine::WorldLocal<GivenToNewHeroes> given;

bool Ships(const Engine::Object& record) {
    return Utils::DataPatchObjectDatabase::Instance().Ships(record);
}

// Where this is not null, the outfit has an asset, so callers may use it without asking again.
const Engine::Renderer* BodyOf(const HeroSkinData* outfit) {
    return outfit && outfit->asset ? outfit->asset->mesh : nullptr;
}

void ColorNewBodies() {
    const std::vector<HeroSkinData*>& outfits = HeroSkinsDataCollection::Instance().GetItems();
    for (const HeroSkinData* outfit : outfits) {
        // Without this check for a body, two outfits that have none would count as alike.
        if (!BodyOf(outfit) || Ships(*outfit->asset))
            continue;
        const auto alike = std::ranges::find_if(outfits, [outfit](const HeroSkinData* other) {
            return BodyOf(other) == BodyOf(outfit) && Ships(*other->asset);
        });
        // The first outfit of the build with the same body lends its texture. With none alike, the
        // asset keeps its own.
        if (alike != outfits.end())
            outfit->asset->textureAssetReference = (*alike)->asset->textureAssetReference;
    }
}

// Null when nobody of the build has the body of his first outfit.
const HeroData* FindModel(const HeroData& hero) {
    const Engine::Renderer* body =
        hero.skins.empty() ? nullptr : BodyOf(HeroSkinIdExtensions::GetData(hero.skins.front()));
    const auto hasIt = [body](Data::HeroSkinId outfit) {
        return BodyOf(HeroSkinIdExtensions::GetData(outfit)) == body;
    };
    // A null body would match any outfit without one, so it is ruled out first. The new hero is
    // judged by his first outfit, the others by any of theirs.
    for (const HeroData* other : HeroesDataCollection::Instance().GetItems(hero.playableType))
        if (body && Ships(*other) && std::ranges::any_of(other->skins, hasIt))
            return other;
    return nullptr;
}

void TakeOverWhatPatchesLack(HeroData& hero, const HeroData& model) {
    // The mark on the field decides, so a field that is newly marked NoPatch is taken over without
    // a change here.
    HeroData::StaticType.ForEachField([&](const Engine::Field& field) {
        if (field.marks.Has(Engine::NoPatch))
            Engine::CopyValue(*field.type, field.In(&model), field.In(&hero));
    });
    // GiveLoadout and GiveBot look for the loadout and the bot by this id, so it has to be set
    // before them.
    hero.model = model.HeroId();
}

// Those that everybody has.
std::vector<const AbilityData*> FreeAbilities() {
    std::vector<const AbilityData*> abilities;
    for (const AbilityData* ability :
         AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable))
        if (ability->price.IsFree())
            abilities.push_back(ability);
    return abilities;
}

void GiveLoadout(const HeroData& hero) {
    auto& loadouts = KelmManProfilesDataCollection::Instance();
    const KelmManProfileData* like = KelmManProfileIdExtensions::GetData(loadouts.GetProfileId(hero.model));
    if (!like)
        return;
    // The new id is one above the greatest: 4, 9 and 7 give 10.
    const int last = std::ranges::max(loadouts.elements, {}, &Data::AbstractData::id)->id;
    loadouts.elements.push_back(&like->CopyFor(hero, last + 1, FreeAbilities()));
    given->loadouts.push_back(loadouts.elements.back());
    // Lookups may otherwise go on answering from the time before the new loadout.
    loadouts.ResetCache();
}

// That of a hero whom another one plays, too: there can't be more of them.
void GiveBot(const HeroData& hero) {
    std::vector<AIConfig::BotData>& bots = AIConfig::Instance().bots;
    const auto playerOf = [&bots](Data::HeroId id) {
        return std::ranges::find(bots, id, [](const AIConfig::BotData& bot) { return bot.hero.id; });
    };
    const auto like = playerOf(hero.model);
    // Searches from the end for a bot who is not the first with his hero. With the heroes 1, 2, 1,
    // 3, the bot at place 2 goes, since 3 is there once and 1 is there twice. Nothing changes if
    // no hero is repeated or the model has no bot.
    for (std::size_t i = bots.size(); i-- > 0 && like != bots.end();) {
        if (playerOf(bots[i].hero.id) == bots.begin() + static_cast<std::ptrdiff_t>(i))
            continue;
        given->replacedBots.emplace_back(i, bots[i]);
        // The model's bot is the first with its hero, so it is never the one overwritten here.
        AIConfig::BotData& bot = bots[i] = *like;
        bot.hero.id = hero.HeroId();
        // There is a first outfit, because FindModel finds nobody for a hero without one.
        bot.hero.skinId = hero.skins.front();
        bot.hero.talents.clear();
        hero.AdaptAbilities(bot.firstAbility.id, bot.secondAbility.id, FreeAbilities());
        return;
    }
}

// The new patch may lack whom the former one brought.
void TakeBack() {
    // Emptying the store in the same step keeps the next patch from undoing these changes again.
    auto [loadouts, bots] = std::exchange(*given, {});
    auto& all = KelmManProfilesDataCollection::Instance();
    if (std::erase_if(all.elements, [&](Data::AbstractData* one) { return std::ranges::count(loadouts, one) > 0; }) > 0)
        all.ResetCache();
    // The places still fit because GiveBot replaces bots and never inserts or removes one.
    for (const auto& [place, bot] : bots)
        AIConfig::Instance().bots.at(place) = bot;
}

// What the former patch gave is taken back first, so that its heroes don't keep loadouts and bots
// beside those given now.
const Utils::PatchCompletion newHeroes(+[] {
    TakeBack();
    ColorNewBodies();
    for (HeroData* hero : HeroesDataCollection::Instance().GetItems()) {
        if (Ships(*hero))
            continue;
        const bool isPlayable = hero->playableType == HeroData::OperatorPlayableType::Playable;
        // A hero who isn't playable gets the model's fields but neither loadout nor bot, and
        // lacking a model is no error for him.
        if (const HeroData* model = FindModel(*hero)) {
            TakeOverWhatPatchesLack(*hero, *model);
            if (isPlayable) {
                GiveLoadout(*hero);
                GiveBot(*hero);
            }
        } else if (isPlayable) {
            Engine::Log::Error("Hero {0} ({1}) has no pictures, voice and perk: nobody of the build has the body of "
                               "his first outfit",
                               hero->id, hero->name);
        }
    }
});

} // namespace

} // namespace Game
