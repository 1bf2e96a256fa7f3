/*
 * Turns a server message into the texts and rewards that the player sees, and decides when a
 * message about unseen rewards may be deleted. The constructor makes text keys of the bindings,
 * and the header and the gift's name are built from them later. Deletion runs through a state that
 * the static methods share: between Begin and End ids are queued, and the End that brings the
 * count to 0 sends them. The two must therefore be called in pairs, unless Leave resets the count.
 */
#include "social/InboxMessage.h"

#include "account/ServiceActions.h"
#include "core/text/StringDataParser.h"
#include "core/text/TextsManager.h"
#include "core/text/UnixTime.h"
#include "engine/world/World.h"
#include "social/InboxMessageStorage.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace Game {

namespace {

struct State {
    bool sendMessageReadOnRewardsGet = true;
    int notSeen = 0;                  // boxes, and claims that lead to one
    std::vector<std::string> waiting; // messages to delete after them
};
constinit const Engine::WorldLocal<State> inbox;

std::string DateOf(std::int32_t unixTime) {
    // A calendar date can only be made from whole days, so the time of day is rounded off
    // downwards first.
    const std::chrono::year_month_day date(
        std::chrono::floor<std::chrono::days>(Utils::UnixTime::FromUnixTime(unixTime)));
    return TextsManager::GetTextFormat("date_format", static_cast<unsigned>(date.day()),
                                       static_cast<unsigned>(date.month()), static_cast<int>(date.year()));
}

using Utils::StringDataParser;

// Letters name a day as "date.1796083200", which each language writes in its own way. Until then the reader can do
// something, so it is the day of his own calendar.
const StringDataParser::Category dates("date", [](std::string_view key) {
    // The shift to local time comes before the day is cut off. 1796083200 is midnight UTC, so a
    // player west of Greenwich reads the day before.
    return DateOf(Utils::TimeZoneInfoUtils::ToLocal(StringDataParser::ParseId(StringDataParser::Part(key, 1))));
});

// "name.mk2" is somebody called mk2, whatever text has that key.
const StringDataParser::Category names("name",
                                       [](std::string_view key) { return std::string(key.substr(key.find('.') + 1)); });

// Puts the invisible character behind the first character of the separator, which splits it, so
// the next search moves on. This needs a separator of at least two characters, or the loop would
// find the same one again.
std::string KeyOfName(std::string name) {
    for (std::size_t at; (at = name.find(TextsManager::SEPARATOR)) != name.npos;)
        name.insert(at + 1, "\u200B"); // takes no room, but the name is one part of the letter's key
    return "name." + name;
}

} // namespace

InboxMessage::InboxMessage(const Meta::InboxMessage& message)
    : id(message.id), type(message.type), state(message.state), sortKey(message.sortKey),
      rewards(KitRewardExtensions::Convert(message.rewards)) {
    const bool isExclusion = type == Meta::InboxMessage::Type::KickedOutOfClan;
    for (const std::string& binding : message.bindings) {
        const std::string text = ClansConfig::FixString(binding);
        // A gift with "Ann" and "crate" becomes "name.Ann" and "crate": the list is empty just for
        // the first binding. The second stays a text key, which GiftName looks up.
        const bool isName = isExclusion || (IsGift() && bindings.empty()); // behind its sender stands what it is
        bindings.push_back(isName ? KeyOfName(text) : text);
    }
    if (isExclusion) // the clan is named first
        bindings.push_back(std::to_string(ClansConfig::Instance().clanJoinCooldownDays));
}

bool InboxMessage::CanClaimRewards() const {
    using enum Meta::InboxMessage::Type;
    return type != NotSeenRewards && type != Refund && type != ZombieModeRewards && !rewards.empty() &&
           state != Meta::InboxMessage::State::RewardClaimed;
}

// Asked before a message is stored, so a change of language needs a new fetch. An empty list of
// languages means all of them.
bool InboxMessage::ShouldShow() const {
    if (!IsNote())
        return true;
    const InboxConfig::Note* note = InboxConfig::Instance().GetNote(id);
    return note && (note->languages.empty() ||
                    std::ranges::find(note->languages, TextsManager::CurrentLanguage()) != note->languages.end());
}

// Unlike the date keys in letters, this isn't shifted to local time.
std::string InboxMessage::DateText() const {
    return created == 0 ? std::string() : DateOf(created);
}

// A note has its own text and is found by id, while gifts and events share one for their type. The
// result points into the configuration.
const InboxConfig::InboxMessageData* InboxMessage::MessageData() const {
    const InboxConfig& config = InboxConfig::Instance();
    const InboxConfig::Message* message = nullptr;
    if (IsNote())
        message = config.GetNote(id);
    else if (IsGift())
        message = config.GetGift(type);
    else
        message = config.GetEvent(type);
    return message ? &message->messageData : nullptr;
}

std::string InboxMessage::HeaderKey() const {
    const InboxConfig::InboxMessageData* data = MessageData();
    return data ? data->GetHeader(bindings) : std::string();
}

std::string InboxMessage::GiftName() const {
    return IsGift() && bindings.size() > 1 ? TextsManager::GetText(bindings[1]) : std::string();
}

std::string InboxMessage::ReleaseVersionText() const {
    const InboxConfig::Note* note = IsNote() ? InboxConfig::Instance().GetNote(id) : nullptr;
    return note ? note->releaseVersion : std::string();
}

void InboxMessage::DeleteNotSeenRewardsMessage(const std::string& messageId) {
    if (!inbox->sendMessageReadOnRewardsGet || messageId.empty())
        return;
    if (inbox->notSeen > 0)
        return inbox->waiting.push_back(messageId);
    // An inbox that was asked for meanwhile still has it.
    const auto removed = [messageId](const auto&, const auto&) {
        InboxMessageStorage::RemoveEverywhere(messageId);
    };
    ServiceActions::Instance().UpdateInboxMessageState(Meta::InboxType::Event, messageId,
                                                       Meta::InboxMessageStateTransition::Delete, removed);
}

void InboxMessage::BeginNotSeenRewards() {
    ++inbox->notSeen;
}

void InboxMessage::EndNotSeenRewards() {
    // The test for 0 keeps a late End, after Leave has reset the count, from making it negative.
    // With two Begins, the first End leaves 1 and sends nothing.
    if (inbox->notSeen == 0 || --inbox->notSeen > 0)
        return;
    // The list is emptied before the loop, and the count is already 0, so these calls send instead
    // of queueing again.
    for (const std::string& messageId : std::exchange(inbox->waiting, {}))
        DeleteNotSeenRewardsMessage(messageId);
}

void InboxMessage::LeaveNotSeenRewards() {
    inbox->notSeen = 0;
    inbox->waiting.clear();
}

void InboxMessage::HandleCheat(bool deletesMessages) {
    inbox->sendMessageReadOnRewardsGet = deletesMessages;
}

} // namespace Game
