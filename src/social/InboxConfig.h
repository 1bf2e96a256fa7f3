#pragma once

#include "content/look/AnnouncementParagraph.h"
#include "content/look/KitOpeningVisual.h"
#include "core/frame/ConfigSingleton.h"
#include "core/text/Language.h"
#include "meta/messages/SocialRecords.h"

#include <limits>
#include <string>
#include <vector>

namespace Game {

// What players read in their inbox. The server sends only ids, kinds and bindings: values that are set into the texts.
class InboxConfig : public Utils::ConfigSingleton<InboxConfig> {
    REFLECTED(InboxConfig)

public:
    using Bindings = std::vector<std::string>;
    using MessageType = Meta::InboxMessage::Type;

    struct ParagraphData {
        REFLECTED_RECORD(ParagraphData)

        UI::AnnouncementParagraph GetParagraph(const Bindings& bindings) const;

        UI::AnnouncementParagraph paragraph;
        bool applyBindingsToParagraph = false;
        std::vector<int> bindingIndexes; // which of them, in the order of the text's places
    };
    struct InboxMessageData {
        REFLECTED_RECORD(InboxMessageData)

        std::string GetHeader(const Bindings& bindings) const;
        std::vector<UI::AnnouncementParagraph> GetParagraphs(const Bindings& bindings) const;

        std::string headerLocalizationKey;
        bool applyBindingsToHeader = false;
        std::vector<int> headerBindingIndexes;
        std::vector<ParagraphData> paragraphData;
    };

    struct Message {
        REFLECTED_RECORD(Message)

        InboxMessageData messageData;
    };
    // One message, to many players. What isn't shown is for the server.
    struct Note : Message {
        REFLECTED_RECORD(Note)

        std::string messageId;
        std::int32_t timestamp = 0; // when it is said to have come; 0 says nothing
        std::int32_t startTimestamp = 0;
        std::int32_t endTimestamp = std::numeric_limits<std::int32_t>::max();
        std::string releaseVersion; // "3.1"
        Data::KitItemsListId rewardListId;
        std::vector<Meta::Language> languages; // none: all
        bool byPlayerId = false;
        std::string playerIds; // one in a line
    };
    // For all messages of a kind.
    struct Event : Message {
        REFLECTED_RECORD(Event)

        MessageType type{};
    };
    struct Gift : Message {
        REFLECTED_RECORD(Gift)

        MessageType type{};
    };

    static const UI::KitOpeningVisual& KitOpeningData() { return Instance()._kitOpeningData; }
    // All gifts can be claimed at once.
    bool EnableUpdateInboxMessagesStateByTypeRequest() const { return _enableUpdateInboxMessagesStateByTypeRequest; }
    // Null, with a warning, when there is none.
    const Note* GetNote(const std::string& messageId) const;
    const Event* GetEvent(MessageType type) const;
    const Gift* GetGift(MessageType type) const;

    // As it follows the key of a text.
    static std::string CombineBindings(const Bindings& bindings, const std::vector<int>& indexes);

    // What the newest release brings, in the log, to be copied into the stores' pages: one entry for each of their
    // languages.
    void PrintChangelogForAppStore() const;
    void PrintChangelogForGooglePlay() const; // with its tags, all at once

    std::vector<Note> notes;
    std::vector<Event> events;
    std::vector<Gift> gifts;

private:
    // Null, with a warning, while none announces a release.
    const Note* NewestRelease() const;

    UI::KitOpeningVisual _kitOpeningData;
    bool _enableUpdateInboxMessagesStateByTypeRequest = false;
};

} // namespace Game
