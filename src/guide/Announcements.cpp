#include "guide/Announcements.h"

#include "account/Account.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "engine/ui/EventSystem.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "session/ClientManager.h"
#include "social/Group.h"
#include "social/SquadReadiness.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace Game {

using Rank = Announcement::Rank;

namespace {

bool IsMatchAhead() {
    using enum ClientManager::ClientState;
    const ClientManager::ClientState state = ClientManager::Instance()->State();
    return state == SearchingMatch || state == IdleDuringMatch || IsReadyWithSquad();
}

// By a mate, or by the result of a match.
bool IsAwaited() {
    const auto& squad = Group::Instance().Info();
    return ClientManager::Instance()->HasUnseenResult() ||
           (squad && std::ranges::any_of(GroupInfoExtensions::GetFullGroup(*squad), &IsReady));
}

// One thing at a time is enough after a match, and news need some matches in between. Who is new is to play first.
class Measure {
public:
    bool Allows(Rank rank) {
        constexpr double longPause = 4 * 3600;                // seconds
        if (Meta::ServerTime::UtcNow() > _saidAt + longPause) // another evening, though the game has stayed open
            _last = _lastNews = never;
        const int matches = Matches();
        const bool keepsHimFromPlaying = rank == Rank::Reminder || rank == Rank::News;
        if (keepsHimFromPlaying && matches == 0 && Account::Instance().MatchesCount() == 0)
            return false;
        if (rank < Rank::Reward)
            return true;
        constexpr int betweenNews = 3;
        return !(matches > 0 && _last == matches) && !(rank == Rank::News && _lastNews > matches - betweenNews) &&
               !(rank == Rank::Offer && _lastNews == matches);
    }
    void Note(Rank rank) {
        _saidAt = Meta::ServerTime::UtcNow();
        if (rank >= Rank::Event)
            _last = Matches();
        if (rank >= Rank::Reminder)
            _lastNews = Matches();
    }

private:
    static constexpr int never = -1000;
    static int Matches() { return ClientManager::Instance()->FinishedMatchesCount; }

    int _last = never, _lastNews = never; // so many matches were finished in this run by then
    double _saidAt = 0;                   // server's time
};

struct Entry {
    Announcement announcement;
    Engine::Ref<const Engine::Component> owner; // of one that is asked again and again
    bool isLasting = false;
};

class Queue {
public:
    Queue() {
        Engine::World::Current().AddCall(Engine::Phase::Late, {this, &Queue::Update});
        Account::OnPlayerIdChanged().Add([this] { // somebody else plays here now
            std::erase_if(_entries, [](const Entry& entry) { return entry.announcement.rank == Rank::Others; });
            _measure = {};
        });
    }

    void Add(Entry entry) {
        const std::string& id = entry.announcement.id;
        std::erase_if(_entries, [&id](const Entry& other) { return !id.empty() && other.announcement.id == id; });
        const auto place = std::ranges::upper_bound(_entries, entry.announcement.rank, {},
                                                    [](const Entry& other) { return other.announcement.rank; });
        _entries.insert(place, std::move(entry));
    }

    void LeaveAlone() { _measure.Note(Rank::Event); }

private:
    void Update();
    bool HasRest();
    bool KeepsHimFromPlaying(Rank rank) const;
    bool MayBeSaid(const Entry& entry, bool hasRest);
    bool Say(std::size_t place);

    std::vector<Entry> _entries; // by rank
    Measure _measure;
    // Game times.
    double _restsFrom = 0;
    double _arrivedAt = 0;
    double _stillSince = 0; // he has neither moved nor closed anything
    Engine::Vector2 _pressPlace;
};

// He has seen where he is, and isn't on his way to press something there: that would hit what opens meanwhile.
bool Queue::HasRest() {
    constexpr double arrivalTime = 1, pressTime = 0.5; // seconds
    constexpr float tremble = 10;                      // pixels
    const double now = Engine::Time::Now();
    const IScreens* screens = IScreens::Current();
    if (!screens || screens->IsBusy()) {
        _restsFrom = std::max(_restsFrom, now + pressTime);
        _arrivedAt = _stillSince = now;
    }
    if (now < arrivalTime)
        _restsFrom = arrivalTime;
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    const Engine::Vector2 place = events ? events->PressPosition() : _pressPlace;
    if ((place - _pressPlace).SqrMagnitude() > tremble * tremble) {
        _pressPlace = place;
        _restsFrom = std::max(_restsFrom, now + pressTime);
        _stillSince = now;
    }
    return now >= _restsFrom && screens && !screens->IsSideMenuOpen();
}

// On the start screen he is about to press "Play". What he gets is there as he arrives; anything else, or later, waits
// until he has stopped to look around.
bool Queue::KeepsHimFromPlaying(Rank rank) const {
    constexpr double arrival = 2, pause = 4; // seconds
    const double now = Engine::Time::Now();
    return rank >= Rank::Reward && IScreens::Current()->IsAtHome() && now < _stillSince + pause &&
           (rank != Rank::Reward || now > _arrivedAt + arrival);
}

// What it opens asks the server.
bool IsServerReady() {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    return !connection || (connection->IsAuthed() && !connection->IsBusy());
}

bool Queue::MayBeSaid(const Entry& entry, bool hasRest) {
    const Announcement& announcement = entry.announcement;
    const bool isAsked = !entry.isLasting || (entry.owner && entry.owner->IsActiveAndEnabled());
    return isAsked && (hasRest || !(entry.isLasting || announcement.isForHome)) &&
           (!announcement.isForHome || IScreens::Current()->IsAtHome()) && Announcements::Is(announcement.when) &&
           _measure.Allows(announcement.rank) && !KeepsHimFromPlaying(announcement.rank) &&
           (announcement.rank < Rank::Wish || IsServerReady());
}

// It may tell of more while it is said.
bool Queue::Say(std::size_t place) {
    const Announcement announcement = _entries[place].announcement;
    if (!_entries[place].isLasting)
        _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(place));
    if (!announcement.say())
        return false;
    _measure.Note(announcement.rank);
    return true;
}

void Queue::Update() {
    const bool hasRest = HasRest();
    std::erase_if(_entries, [](const Entry& entry) {
        return (entry.isLasting && !entry.owner) || (entry.announcement.isOver && entry.announcement.isOver());
    });
    if (_entries.empty())
        return;
    if (!Announcements::Is(Moment::Free)) {
        _stillSince = Engine::Time::Now();
        if (hasRest) // all are asked in a second again
            _restsFrom = _stillSince + 1;
        return;
    }
    for (std::size_t i = 0; i < _entries.size();) {
        const bool isLasting = _entries[i].isLasting;
        if (!MayBeSaid(_entries[i], hasRest)) {
            ++i;
        } else if (Say(i)) {
            _restsFrom = Engine::Time::Now() + 1;
            return;
        } else if (isLasting) {
            ++i;
        }
    }
    if (hasRest) // all were asked
        _restsFrom = Engine::Time::Now() + 1;
}

constinit const Engine::WorldLocal<Queue> queue;

} // namespace

void Announcements::Tell(Announcement announcement) {
    queue->Add({std::move(announcement), {}, false});
}

void Announcements::Tell(UI::DialogContent dialog, Announcement::Rank rank, Moment when) {
    if (IScreens::Current() && Popups().IsSaying(dialog.message))
        return;
    dialog.onUnread = [dialog, rank, when] {
        Tell(dialog, rank, when);
    };
    const std::string id = dialog.message;
    const Engine::Function<bool()> isOver = dialog.isOver;
    const auto say = [dialog = std::move(dialog)] {
        Popups().ShowDialogMessage(dialog);
        return true;
    };
    Tell({.id = id, .rank = rank, .when = when, .say = say, .isOver = isOver});
}

void Announcements::Watch(const Engine::Component& owner, Announcement announcement) {
    queue->Add({std::move(announcement), &owner, true});
}

void Announcements::LeaveAlone() {
    queue->LeaveAlone();
}

bool Announcements::Is(Moment moment) {
    const IScreens* screens = IScreens::Current();
    if (!screens || screens->IsBusy() || screens->Popups().IsAnyPopupVisible() || Engine::Input::IsTyping())
        return false;
    return moment == Moment::Free ||
           (ClientManager::Instance()->IsIdle() &&
            screens->CurrentScreenName() != "GameScreen" && // he is on his way out
            (moment == Moment::InMenu || (!IsMatchAhead() && (moment == Moment::Unhurried || !IsAwaited()))));
}

} // namespace Game
