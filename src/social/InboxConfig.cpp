/*
 * Looks up inbox messages by id or kind, fills their texts with the bindings that the server sent,
 * and writes the newest release's note to the log for two stores. The three getters share one
 * search, which hands out pointers into the config's own lists. Headers and paragraphs then take
 * the bindings of a single message: chosen values are appended to a localization key, and a
 * paragraph may take a picture as well. The changelog methods go another way: they pick the note
 * with the highest version and fetch its texts per language, without bindings.
 */
#include "social/InboxConfig.h"

#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <sstream>

namespace Game {

using Engine::Log;

// The kinds of message name Message as their base, so messageData is listed once, there, and not
// again for each of them.
REFLECT(InboxConfig::ParagraphData, Engine::NoBase, FIELD(paragraph), FIELD(applyBindingsToParagraph),
        FIELD(bindingIndexes))
REFLECT(InboxConfig::InboxMessageData, Engine::NoBase, FIELD(headerLocalizationKey), FIELD(applyBindingsToHeader),
        FIELD(headerBindingIndexes), FIELD(paragraphData))
REFLECT(InboxConfig::Message, Engine::NoBase, FIELD(messageData))
REFLECT(InboxConfig::Note, InboxConfig::Message, FIELD(messageId), FIELD(timestamp), FIELD(startTimestamp),
        FIELD(endTimestamp), FIELD(releaseVersion), FIELD(rewardListId), FIELD(languages), FIELD(byPlayerId),
        FIELD(playerIds))
REFLECT(InboxConfig::Event, InboxConfig::Message, FIELD(type))
REFLECT(InboxConfig::Gift, InboxConfig::Message, FIELD(type))
REFLECT(InboxConfig, Engine::ConfigAsset, FIELD(_kitOpeningData), FIELD(notes), FIELD(events), FIELD(gifts),
        FIELD(_enableUpdateInboxMessagesStateByTypeRequest))

namespace {

// Goes through the list in order, so of several records with the same key the first one wins. Key
// is deduced from both the field and the argument, so the two must have exactly the same type. The
// complaint and keyName serve the warning alone.
template <class Record, class Key>
const Record* Find(const std::vector<Record>& records, Key Record::* field, const Key& key, std::string_view complaint,
                   std::string_view keyName) {
    const auto found = std::ranges::find(records, key, field);
    // The pointer leads into the vector itself: adding or removing records can leave it dangling.
    if (found != records.end())
        return &*found;
    Log::Warning("{0} {1}", complaint, keyName);
    return nullptr;
}

// The key comes back unchanged when bindings aren't wanted or none were sent. Otherwise the chosen
// values follow it, each behind a separator.
std::string WithBindings(const std::string& key, bool apply, const InboxConfig::Bindings& bindings,
                         const std::vector<int>& indexes) {
    return apply && !bindings.empty() ? key + InboxConfig::CombineBindings(bindings, indexes) : key;
}

// "3.10" comes after "3.9".
std::vector<int> NumbersOf(const std::string& version) {
    // "3.10" becomes {3, 10} and "3.9" becomes {3, 9}; vectors compare number by number, and 10
    // beats 9, where as text "3.10" would come first. A part that can't be parsed counts as 0. An
    // empty version gives an empty vector, which sorts before all others.
    std::vector<int> numbers;
    std::istringstream stream(version);
    for (std::string number; std::getline(stream, number, '.');)
        numbers.push_back(Utils::StringUtils::ParseInteger(number).value_or(0));
    return numbers;
}

struct StoreLanguage {
    std::string_view name; // as the store calls it
    Meta::Language language;
};

// The keys go in bare, without any bindings. The header comes first, then each paragraph on a new
// line.
std::string TextOf(const InboxConfig::Note& note, Meta::Language language) {
    std::string text = TextsManager::GetTextForced(note.messageData.headerLocalizationKey, language);
    for (const InboxConfig::ParagraphData& data : note.messageData.paragraphData)
        text += "\n" + TextsManager::GetTextForced(data.paragraph.text, language);
    return text;
}

} // namespace

UI::AnnouncementParagraph InboxConfig::ParagraphData::GetParagraph(const Bindings& bindings) const {
    // A copy, so that the values of one message don't stay in the config for the next.
    UI::AnnouncementParagraph filled = paragraph;
    filled.text = WithBindings(paragraph.text, applyBindingsToParagraph, bindings, bindingIndexes);
    // Behind the text's values may follow the path of a picture, which this version may lack.
    const std::size_t picture = bindingIndexes.empty() ? bindings.size() : std::ranges::max(bindingIndexes) + 1;
    // With indexes {0, 1} the text uses the first two bindings, so picture is 2 and a third
    // binding is tried as the path. With only two bindings, or without indexes, there is nothing
    // to try and the paragraph keeps its own picture settings. This doesn't depend on
    // applyBindingsToParagraph.
    if (picture < bindings.size() && Engine::Assets::Exists(bindings[picture]))
        filled.hasImage = filled.assetReference.ReadText(bindings[picture]);
    return filled;
}

std::string InboxConfig::InboxMessageData::GetHeader(const Bindings& bindings) const {
    return WithBindings(headerLocalizationKey, applyBindingsToHeader, bindings, headerBindingIndexes);
}

std::vector<UI::AnnouncementParagraph> InboxConfig::InboxMessageData::GetParagraphs(const Bindings& bindings) const {
    std::vector<UI::AnnouncementParagraph> paragraphs;
    // Each paragraph gets the whole list and picks its values by its own indexes.
    for (const ParagraphData& data : paragraphData)
        paragraphs.push_back(data.GetParagraph(bindings));
    return paragraphs;
}

const InboxConfig::Note* InboxConfig::GetNote(const std::string& messageId) const {
    return Find(notes, &Note::messageId, messageId, "no Note inbox message with id", messageId);
}

const InboxConfig::Event* InboxConfig::GetEvent(MessageType type) const {
    return Find(events, &Event::type, type, "no Event inbox message with type", Engine::EnumName(type));
}

const InboxConfig::Gift* InboxConfig::GetGift(MessageType type) const {
    return Find(gifts, &Gift::type, type, "no Gift inbox message with type", Engine::EnumName(type));
}

// Bindings {"a", "b"} with indexes {1, 0} give separator, "b", separator, "a": the indexes set the
// order, and one may occur twice. No indexes give an empty string.
std::string InboxConfig::CombineBindings(const Bindings& bindings, const std::vector<int>& indexes) {
    std::string combined;
    for (const int index : indexes) {
        // The cast turns a negative index into a huge one, so this one test covers both ends. A
        // value left out here gets no separator either, so those after it move up a place.
        if (static_cast<std::size_t>(index) < bindings.size())
            combined.append(TextsManager::SEPARATOR).append(bindings[static_cast<std::size_t>(index)]);
        else
            Log::Error("Binding index({0}) is out of range! Bindings length is {1}", index, bindings.size());
    }
    return combined;
}

// Of notes with equal versions the first is taken.
const InboxConfig::Note* InboxConfig::NewestRelease() const {
    const auto newest =
        std::ranges::max_element(notes, {}, [](const Note& note) { return NumbersOf(note.releaseVersion); });
    // The test for end must come first, as there may be no notes at all. An empty version sorts
    // lowest, so if the highest is empty, no note has one.
    if (newest != notes.end() && !newest->releaseVersion.empty())
        return &*newest;
    Log::Warning("no note of the inbox announces a release");
    return nullptr;
}

void InboxConfig::PrintChangelogForAppStore() const {
    using enum Meta::Language;
    // Languages may share a text: the four English entries and Vietnamese all get the English one.
    constexpr StoreLanguage languages[] = {{"English (U.S.)", English},
                                           {"Arabic", Arabic},
                                           {"Chinese (Simplified)", ChineseSimplified},
                                           {"Chinese (Traditional)", ChineseTraditional},
                                           {"English (Australia)", English},
                                           {"English (Canada)", English},
                                           {"English (U.K.)", English},
                                           {"French", French},
                                           {"German", German},
                                           {"Indonesian", Indonesian},
                                           {"Italian", Italian},
                                           {"Japanese", Japanese},
                                           {"Korean", Korean},
                                           {"Malay", Malay},
                                           {"Polish", Polish},
                                           {"Portuguese (Brazil)", Brazil},
                                           {"Portuguese (Portugal)", Portuguese},
                                           {"Russian", Russian},
                                           {"Spanish (Spain)", Spanish},
                                           {"Thai", Thai},
                                           {"Turkish", Turkish},
                                           {"Ukrainian", Ukrainian},
                                           {"Vietnamese", English}};
    if (const Note* note = NewestRelease())
        for (const auto& [name, language] : languages)
            Log::Info("{0}\n{1}", name, TextOf(*note, language));
}

void InboxConfig::PrintChangelogForGooglePlay() const {
    using enum Meta::Language;
    // The codes become the tags around each text, so they must be spelled as the store expects
    // them.
    constexpr StoreLanguage languages[] = {{"en-US", English},
                                           {"ar", Arabic},
                                           {"be", Russian},
                                           {"de-DE", German},
                                           {"es-ES", Spanish},
                                           {"es-US", Spanish},
                                           {"fil", English},
                                           {"fr-CA", French},
                                           {"fr-FR", French},
                                           {"hi-IN", Hindi},
                                           {"id", Indonesian},
                                           {"it-IT", Italian},
                                           {"ja-JP", Japanese},
                                           {"ko-KR", Korean},
                                           {"ms", Malay},
                                           {"ms-MY", Malay},
                                           {"pl-PL", Polish},
                                           {"pt-BR", Brazil},
                                           {"pt-PT", Portuguese},
                                           {"ru-RU", Russian},
                                           {"th", Thai},
                                           {"tr-TR", Turkish},
                                           {"uk", Russian},
                                           {"vi", English},
                                           {"zh-CN", ChineseSimplified},
                                           {"zh-TW", ChineseTraditional},
                                           {"uk-UA", Ukrainian}};
    const Note* note = NewestRelease();
    if (!note)
        return;
    std::string all;
    // The first entry gets no line break before it; the later ones do. An entry reads "<ar>", the
    // text, then "</ar>", each on its own line.
    for (const auto& [code, language] : languages)
        all += Engine::Format("{0}<{1}>\n{2}\n</{1}>", all.empty() ? "" : "\n", code, TextOf(*note, language));
    // The text goes in as an argument, not as the format, so that braces in it aren't taken for
    // placeholders.
    Log::Info("{0}", all);
}

} // namespace Game
