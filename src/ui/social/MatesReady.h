#pragma once

#include "engine/base/Function.h"
#include "meta/messages/SocialRecords.h"
#include "ui/social/FoldoutMessageViews.h"

#include <optional>
#include <string>

namespace Game::CharacterLogic {
class BattleLogic;
}

namespace Game::UI {

// The squad waits for the player, who may be in any menu, or in a match against bots.
class MatesReadyMessage : public AbstractNotificationMessage {
public:
    // From now on the player hears of it, each time that a mate gets ready, for as long as he waits.
    static void Watch();

    // Where he gets ready he sees it anyway.
    bool IsInappropriate(bool isClientLookingForMatch) const override;
    // Only a mark at the edge comes by itself: he may be reading a list.
    double SecondsOpen() const override { return 0; }
};

// Names them as they get ready, or change their minds.
class MatesReadyMessageView : public AbstractFoldoutMessageView {
    REFLECTED(MatesReadyMessageView)

public:
    const std::type_info& GetProperMessageType() const override { return typeid(MatesReadyMessage); }
    void SetInfo(const AbstractNotificationMessage& message) override;

    void Awake() override;

protected:
    std::string Consequence() const override;

private:
    void NameWhoIsReady(const std::optional<Meta::GroupInfo>& group);
};

// The player gets ready, or takes it back. His button shows that it waits, so he may go on. Over a match that he plays
// meanwhile he doesn't read that the line broke: he gets ready once it is back.
void SwitchReadiness(const Engine::Action<>& switched = {});

// Who of the squad is ready, or isn't yet; nothing for nobody.
std::string NameMates(const Meta::GroupInfo& group, bool areReady);
// Who may still come into the squad that the player leads, unless he has begun to wait for the others.
std::string NameAwaitedGuests();
// Who has left the player alone though he was ready for a match with them; nobody once he plays or has others.
std::string NameWhoLeft();
void ForgetWhoLeft();
// As a match names somebody whom a person plays: in the place of a mate who has left it fights a bot.
std::string NameInMatch(const std::string& playerId, const std::string& name);
std::string NameInMatch(const CharacterLogic::BattleLogic& who);
// For whom the player waits, or who for him; nothing while nobody does. After he has left a match, what is played
// there, or who waits for another one.
std::string TellWhoWaits();
// The same below what a button does.
std::string WithWhoWaits(const std::string& action);

} // namespace Game::UI
