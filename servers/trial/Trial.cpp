/*
 * Puts a newer data patch and its texts on an account server, inside the callable handed to a
 * Copy, and looks for a reason why they can't be used. The records are written out as JSON before
 * and after the patch, so that trouble can be blamed on what differs. The checks of the content
 * come first, then the search for keys without a text, and last a Life that plays on the server.
 * All of them read the global collections, so each speaks of the configuration in force at that
 * moment.
 */
#include "servers/trial/Trial.h"

#include "config/model/AbstractDataCollection.h"
#include "config/model/ContentCheck.h"
#include "config/patch/DataPatchImpl.h"
#include "config/patch/DataUpdateManager.h"
#include "core/text/StringDataParser.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/json/FieldsJson.h"
#include "servers/trial/Life.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>
#include <vector>

namespace {

// This is also the key in Write's map, so an asset that is no record goes by its type alone, and a
// renamed record counts as one new and one gone.
std::string NameOf(const Engine::ConfigAsset& asset) {
    const auto* record = dynamic_cast<const Data::AbstractData*>(&asset);
    return record ? Engine::Format("{0} {1} ({2})", asset.GetType().SimpleName(), record->id, record->name)
                  : std::string(asset.GetType().SimpleName());
}

// With the records that only a patch has brought.
std::vector<const Engine::ConfigAsset*> Assets() {
    std::vector<const Engine::ConfigAsset*> assets;
    // Records are left out here because the collections below bring them; otherwise they would be
    // listed twice.
    for (const Engine::ConfigAsset* asset : Game::DataPatchImpl::Assets())
        if (!dynamic_cast<const Data::AbstractData*>(asset))
            assets.push_back(asset);
    for (const auto& [type, collection] : Data::DataCollectionsStorage::GetCollections())
        std::ranges::copy(collection->elements, std::back_inserter(assets));
    // A null passes the first loop, since dynamic_cast of null gives null. It must go, as the
    // callers dereference each entry.
    std::erase(assets, nullptr);
    return assets;
}

using Texts = std::map<std::string, std::string>;

Texts Write() {
    Texts texts;
    for (const Engine::ConfigAsset* asset : Assets())
        texts[NameOf(*asset)] = Engine::ToJson(asset->GetType(), asset).ToText();
    return texts;
}

// The first few names of those that are new or aren't as they were.
std::string Compare(const Texts& before, const Texts& now) {
    constexpr std::size_t most = 4;
    std::vector<std::string> names;
    for (const auto& [name, text] : now)
        if (!before.contains(name))
            names.push_back(name);
    // New names are in the list already, so this takes only those that both sides have. Lost ones
    // follow, and the limit cuts from the end.
    for (const auto& [name, text] : now)
        if (const auto old = before.find(name); old != before.end() && old->second != text)
            names.push_back(name);
    for (const auto& [name, text] : before)
        if (!now.contains(name))
            names.push_back("no " + name);
    std::string all;
    for (std::size_t i = 0; i < std::min(most, names.size()); ++i)
        all += (i > 0 ? ", " : "") + names[i];
    // Six names give the first four and " and 2 more"; no difference gives an empty string.
    return all + (names.size() > most ? Engine::Format(" and {0} more", names.size() - most) : "");
}

// The place is the path of member names, and the items of an array share that of their array.
// Under T, {"a": ["x", {"b": "y"}]} calls with T.a for x and T.a.b for y.
template <class Call>
void ForEachText(const Engine::Json& json, const std::string& place, const Call& call) {
    if (json.IsString() && !json.AsString().empty())
        call(place, json.AsString());
    for (const Engine::Json& item : json.Items())
        ForEachText(item, place, call);
    for (const auto& [name, member] : json.Members())
        ForEachText(member, place + "." + name, call);
}

// Those that the players have already, in the language that has all.
void TakeOverTexts(const AccountServer& server) {
    constexpr auto language = Meta::Language::English;
    Game::TextsManager::SetLanguage(language);
    if (const auto newer = server.texts.find(language); newer != server.texts.end())
        Game::DataUpdateManager::localizationPatches(language).ApplyPatch(newer->second.data);
}

// What players would read as it stands there. Where most values are keys of texts, all must be.
std::string FindMissingText() {
    using Game::TextsManager;
    const auto isKey = [](const std::string& text) {
        return Utils::StringDataParser::IsLiveValue(text) ||
               TextsManager::IsLocalizedText(TextsManager::PrepareKey(text));
    };
    std::map<std::string, int> keys; // less what is none
    std::vector<std::array<std::string, 3>> others;
    for (const Engine::ConfigAsset* asset : Assets())
        ForEachText(Engine::ToJson(asset->GetType(), asset), std::string(asset->GetType().SimpleName()),
                    [&](const std::string& place, const std::string& text) {
                        // Each value votes on its place: four keys and one plain text give 3, so
                        // the plain one is a mistake, while two against two give 0 and are left
                        // alone.
                        keys[place] += isKey(text) ? 1 : -1;
                        if (!isKey(text))
                            others.push_back({place, NameOf(*asset), text});
                    });
    // A second pass, because a place's sum is final only when all assets have voted.
    for (const auto& [place, record, text] : others)
        if (keys[place] > 0)
            return Engine::Format("{0}: players would read \"{1}\", as its text isn't there: offer it, too", record,
                                  text);
    return {};
}

} // namespace

// Stops at the first problem found; empty means that there was none. In the trial it has to come
// after Configure, or it would judge the old records.
std::string Trial::FindMistake() {
    for (const Engine::ConfigAsset* asset : Assets())
        for (const std::string& problem : Data::ContentCheck::Run(*asset))
            return Engine::Format("{0}: {1}", NameOf(*asset), problem);
    return {};
}

// The callable reads _newest and _texts through this, so both must stay declared before _copy:
// members are initialised in that order.
Trial::Trial(AccountServer& server, Meta::DataPatch newest, AccountServer::Texts texts)
    : _newest(std::move(newest)), _texts(std::move(texts)), _copy([&server, this] {
          // Has to be written before Configure, which changes the records that it is compared
          // with.
          const Texts before = Write();
          TakeOverTexts(server);
          if (!server.Configure(_newest, _texts))
              Copy::Fail("there is no data patch for this version in it");
          const std::string differences = Compare(before, Write());
          Copy::Blame(differences);
          if (const std::string mistake = FindMistake(); !mistake.empty()) {
              Copy::Blame(""); // it names its record
              Copy::Fail(mistake);
          }
          if (const std::string missing = FindMissingText(); !missing.empty()) {
              Copy::Blame("");
              Copy::Fail(missing);
          }
          Life life(server);
          life.PassDays(31);
          life.PlayEachMode();
          life.PassEvents();
      }) {}
