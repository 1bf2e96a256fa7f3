#include "social/InboxConfig.h"

#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

using Engine::Log;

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

template <class Record, class Key>
const Record* Find(const std::vector<Record>& records, Key Record::* field, const Key& key, std::string_view complaint,
                   std::string_view keyName) {
    const auto found = std::ranges::find(records, key, field);
    if (found != records.end())
        return &*found;
    Log::Warning("{0} {1}", complaint, keyName);
    return nullptr;
}

std::string WithBindings(const std::string& key, bool apply, const InboxConfig::Bindings& bindings,
                         const std::vector<int>& indexes) {
    return apply && !bindings.empty() ? key + InboxConfig::CombineBindings(bindings, indexes) : key;
}

} // namespace

UI::AnnouncementParagraph InboxConfig::ParagraphData::GetParagraph(const Bindings& bindings) const {
    UI::AnnouncementParagraph filled = paragraph;
    filled.text = WithBindings(paragraph.text, applyBindingsToParagraph, bindings, bindingIndexes);
    return filled;
}

std::string InboxConfig::InboxMessageData::GetHeader(const Bindings& bindings) const {
    return WithBindings(headerLocalizationKey, applyBindingsToHeader, bindings, headerBindingIndexes);
}

std::vector<UI::AnnouncementParagraph> InboxConfig::InboxMessageData::GetParagraphs(const Bindings& bindings) const {
    std::vector<UI::AnnouncementParagraph> paragraphs;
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

std::string InboxConfig::CombineBindings(const Bindings& bindings, const std::vector<int>& indexes) {
    std::string combined;
    for (const int index : indexes) {
        if (static_cast<std::size_t>(index) < bindings.size())
            combined.append(TextsManager::SEPARATOR).append(bindings[static_cast<std::size_t>(index)]);
        else
            Log::Error("Binding index({0}) is out of range! Bindings length is {1}", index, bindings.size());
    }
    return combined;
}

} // namespace Game
