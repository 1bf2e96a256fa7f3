#include "servers/meta/Ledger.h"

#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "engine/device/Storage.h"
#include "engine/json/FieldsJson.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "servers/meta/BestZombieResult.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Waits.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <set>
#include <string_view>
#include <utility>

using Engine::Json;

namespace {

// The file as it was before it was last written anew helps out where the present one is damaged.
constexpr std::string_view fileName = "accounts.jsonl", olderName = "accounts.older.jsonl",
                           damagedName = "accounts.damaged.jsonl";
// Pages that belong to nobody. The first names all others as of when the file was written anew.
constexpr std::string_view contents = "pages", serverPage = "server";
constexpr std::string_view ofInboxes = "/inboxes";  // behind the id of whose they are
constexpr std::size_t longestTail = 8 << 20;        // bytes until the file is written anew
constexpr std::chrono::seconds restAfterFailure(1); // until it tries again to write

// --- What is kept of each. A new field of theirs that should outlive the server belongs here. ServedProgress and
// ServedCalendar are records of their own: what is listed with REFLECT in AccountServer.cpp is kept, too. Values that
// nobody has written yet keep what the class gives them.

// But the account, the clan and the inboxes.
template <class Call>
void ForEachKept(ServedPlayer& player, Call call) {
    call("devices", player.devices);
    call("publicId", player.publicId);
    call("friends", player.friends);
    call("inviters", player.inviters);
    call("abTestGroup", player.abTestGroup);
    call("email", player.email);
    call("links", player.links);
    call("promocodes", player.promocodes);
    call("watchedLevels", player.watchedLevels);
    call("lastLogin", player.lastLogin);
    call("deletesAt", player.deletesAt);
    call("doubles", player.doubles);
    call("membershipVersion", player.membershipVersion);
    call("clanInvites", player.clanInvites);
    call("leftClanAt", player.leftClanAt);
    call("clanCareer", player.clanCareer);
    call("saleParticipations", player.saleParticipations);
    call("saleGifts", player.saleGifts);
    call("bonusSteps", player.bonusSteps);
    call("competitions", player.competitions);
    call("finishedCompetitions", player.finishedCompetitions);
    call("bestZombieResult", player.bestZombieResult);
    call("missedResult", player.missedResult);
    call("progress", player.progress);
    call("isInhabitant", player.isInhabitant);
}

template <class Call>
void ForEachKept(ServedClan::Work::Earlier& earlier, Call call) {
    call("since", earlier.since);
    call("pointsPerDay", earlier.pointsPerDay);
    call("progress", earlier.progress);
}

template <class Call>
void ForEachKept(ServedClan::Work& work, Call call) {
    call("since", work.since);
    call("pointsPerDay", work.pointsPerDay);
    call("heroes", work.heroes);
    call("points", work.points);
    call("earlier", work.earlier);
}

template <class Call>
void ForEachKept(ServedClan::PastMissions& past, Call call) {
    call("until", past.until);
    call("missions", past.missions);
    call("work", past.work);
}

template <class Call>
void ForEachKept(ServedClan::Sale& sale, Call call) {
    call("id", sale.id);
    call("endTime", sale.endTime);
    call("participants", sale.participants);
    call("gifted", sale.gifted);
    call("paid", sale.paid);
}

template <class Call>
void ForEachKept(ServedClan& clan, Call call) {
    call("clan", clan.clan);
    call("work", clan.work);
    call("missionsUntil", clan.missionsUntil);
    call("pastMissions", clan.pastMissions);
    call("failedMissions", clan.failedMissions);
    call("sale", clan.sale);
    call("lastSale", clan.lastSale);
    call("saleRequesters", clan.saleRequesters);
    call("finishedSales", clan.finishedSales);
    call("runs", clan.runs);
    call("salesOfRuns", clan.salesOfRuns);
}

// --- Any of these values as JSON, and back

struct NoCall {
    void operator()(std::string_view, auto&) const {}
};
template <class T>
concept HasKeptParts = requires(T& value) { ForEachKept(value, NoCall()); };
template <class T>
concept IsMap = requires { typename T::mapped_type; };
template <class T>
concept IsSet = !IsMap<T> && requires { typename T::key_type; };
template <class T>
concept IsHolder = requires(T& value) { value.reset(); };

std::string KeyText(const std::string& key) {
    return key;
}
std::string KeyText(auto key) {
    return std::to_string(static_cast<int>(key));
}
template <class Key>
Key KeyOf(const std::string& text) {
    if constexpr (std::is_same_v<Key, std::string>)
        return text;
    else
        return static_cast<Key>(std::atoi(text.c_str()));
}

template <class T>
Json Written(T& value) {
    if constexpr (HasKeptParts<T>) {
        Json parts = Json::Object();
        ForEachKept(value, [&](std::string_view name, auto& part) { parts.Set(name, Written(part)); });
        return parts;
    } else if constexpr (IsMap<T>) {
        Json members = Json::Object();
        for (auto& [key, member] : value)
            members.Set(KeyText(key), Written(member));
        return members;
    } else if constexpr (IsSet<T>) {
        Json items = Json::Array();
        for (const auto& item : value)
            items.Add(item);
        return items;
    } else if constexpr (IsHolder<T>) {
        return value ? Written(*value) : Json();
    } else {
        return Engine::ToJson(value);
    }
}

template <class T>
void Fill(std::optional<T>& value) {
    value = T();
}
template <class T>
void Fill(std::shared_ptr<T>& value) {
    value = std::make_shared<T>();
}

template <class T>
void Restore(const Json& json, T& value) {
    if (json.IsNull()) // it wasn't there yet
        return;
    if constexpr (HasKeptParts<T>) {
        ForEachKept(value, [&](std::string_view name, auto& part) { Restore(json[name], part); });
    } else if constexpr (IsMap<T>) {
        for (const auto& [key, member] : json.Members())
            Restore(member, value[KeyOf<typename T::key_type>(key)]);
    } else if constexpr (IsSet<T>) {
        for (const Json& item : json.Items())
            if constexpr (std::is_same_v<typename T::key_type, std::string>)
                value.insert(item.AsString());
            else
                value.insert(static_cast<typename T::key_type>(item.AsInt()));
    } else if constexpr (IsHolder<T>) {
        Fill(value);
        Restore(json, *value);
    } else {
        Engine::FromJson(json, value);
    }
}

// With a sum that proves it whole.
std::string LineOf(const std::vector<Json::Member>& pages) {
    Json line = Json::Object();
    for (const auto& [id, page] : pages)
        line.Set(id, page);
    const std::string text = line.ToText();
    return Engine::ToHex(Engine::Crc32(text)) + " " + text + "\n";
}

// The newest good state of each page, in the order in which they first came.
class Pages {
public:
    // False when something in it can't be read. A last line without its end is no damage: the server was ended while it
    // wrote, and nobody has heard of it.
    bool Read(std::string_view name) {
        std::vector<std::uint8_t> bytes;
        if (!Engine::Storage::Read(name, bytes))
            return false;
        bool isWhole = true;
        for (std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size()); !text.empty();) {
            const std::size_t end = text.find('\n');
            const bool isCutOff = end == std::string_view::npos;
            isWhole &= Add(text.substr(0, end)) || isCutOff;
            text.remove_prefix(isCutOff ? text.size() : end + 1);
        }
        return isWhole;
    }
    const std::vector<Json::Member>& All() const { return _pages; }
    const Json* Find(const std::string& id) const {
        const auto place = _places.find(id);
        return place == _places.end() ? nullptr : &_pages[place->second].second;
    }
    void Set(const std::string& id, const Json& page) {
        const auto [place, isNew] = _places.try_emplace(id, _pages.size());
        if (isNew)
            _pages.emplace_back(id, page);
        else
            _pages[place->second].second = page;
    }

private:
    // False for a line that isn't as it was written.
    bool Add(std::string_view line) {
        constexpr std::size_t sumLength = 8;
        if (!line.starts_with('{')) { // earlier versions wrote no sum
            const std::string_view sum = line.substr(0, sumLength);
            line.remove_prefix(std::min(line.size(), sumLength + 1));
            if (sum != Engine::ToHex(Engine::Crc32(line)))
                return false;
        }
        const Json changed = Json::Parse(line);
        for (const auto& [id, page] : changed.Members())
            Set(id, page);
        return changed.IsObject();
    }

    std::vector<Json::Member> _pages;
    std::map<std::string, std::size_t> _places;
};

// Whatever the file has lost is as it was when that was last written anew. True when anything was.
bool Complete(Pages& pages, bool isWhole) {
    const Json* named = pages.Find(std::string(contents));
    const auto isLost = [&](const Json& id) {
        return !pages.Find(id.AsString());
    };
    if (isWhole && (named ? std::ranges::none_of(named->Items(), isLost) : !Engine::Storage::Exists(olderName)))
        return false;
    Pages older;
    older.Read(olderName);
    const std::vector<Json> ids = named ? named->Items() : std::vector<Json>();
    for (const auto& [id, page] : older.All())
        if (!pages.Find(id) && (!named || std::ranges::count(ids, id, &Json::AsString) > 0))
            pages.Set(id, page);
    return true;
}

} // namespace

Ledger::Ledger(AccountServer& server) : _server(server), _added(longestTail + 1) {
    Read();
    Keep();
}

void Ledger::Read() {
    const bool isThere = Engine::Storage::Exists(fileName);
    if (!isThere && !Engine::Storage::Exists(olderName))
        return;
    std::vector<std::uint8_t> bytes;
    _isOutOfReach = isThere && !Engine::Storage::Read(fileName, bytes);
    if (_isOutOfReach) {
        Engine::Log::Error("The accounts can't be read: you play with a new one, and what you earn isn't kept");
        return;
    }
    Pages pages;
    if (Complete(pages, pages.Read(fileName))) {
        _wasDamaged = true;
        Engine::Storage::Rename(fileName, damagedName);
        Engine::Log::Warning(
            "The accounts were damaged; some of what you earned may be lost. The old file is now {0}/{1}",
            Engine::Storage::Folder(), damagedName);
    }
    for (const auto& [id, page] : pages.All())
        if (const Json* clan = page.Find("clan"); clan && clan->IsObject())
            Restore(page, *_server.Clans().emplace_back(std::make_unique<ServedClan>(_server)));
    for (const auto& [id, page] : pages.All()) {
        if (page.Find("account"))
            RestorePlayer(page, pages.Find(id + std::string(ofInboxes)));
        if (id == serverPage) {
            Restore(page["calendar"], _server.calendar);
            Restore(page["tournaments"], _server.tournaments);
            _wasDamaged |= page["wasDamaged"].AsBool();
        }
        const int number = std::atoi(id.substr(id.find_last_of('-') + 1).c_str()); // "player-27"
        _server._lastId = std::max({_server._lastId, number, static_cast<int>(page["lastId"].AsInt())});
    }
    _server.ForgetTheLost();
}

void Ledger::RestorePlayer(const Json& page, const Json* inboxes) {
    ServedPlayer& player = _server.Players().emplace_back(_server);
    Restore(page, player);
    Restore(inboxes ? *inboxes : page["inboxes"], player.inboxes);
    if (const std::string& device = page["device"].AsString(); !device.empty()) // of an earlier version
        player.devices[AccountServer::DeviceWithoutSecret(device)] = 1;
    Restore(page["account"], player.account);
    // Answers have counted on since; a client that was there takes nothing older than what he has.
    player.account.version += 1'000'000;
    Waits::Pass(player, page["at"].AsDouble(), _server.Now());
    if (!player.isInhabitant)
        player.goneAt = _server.Now(); // and he may be on his way back
    for (const auto& clan : _server.Clans())
        if (clan->clan.clanInfo.clanId == page["clanId"].AsString())
            player.clan = clan.get();
}

// What changes by itself does so each second, and looks everybody up.
std::vector<Json::Member> Ledger::Changes(bool isWhole) {
    std::vector<Json::Member> changes;
    std::set<std::string> there;
    const auto add = [&](const std::string& id, Page page, Json written, auto complete) {
        page.rest = written.ToText();
        Page& known = _pages[id];
        if (!isWhole && known == page)
            return;
        known = std::move(page);
        complete(written);
        changes.emplace_back(id, std::move(written));
    };
    const auto asItIs = [](Json&) {
    };
    Json server = Json::Object();
    server.Set("lastId", _server._lastId);
    server.Set("calendar", Engine::ToJson(_server.calendar));
    server.Set("tournaments", Written(_server.tournaments));
    server.Set("wasDamaged", _wasDamaged);
    there.emplace(serverPage);
    add(std::string(serverPage), {}, std::move(server), asItIs);
    for (const auto& clan : _server.Clans()) {
        there.insert(clan->clan.clanInfo.clanId);
        const auto mayChangeIt = [&](const ServedPlayer& player) {
            return player.mayHaveChanged && player.clan == clan.get();
        };
        if (isWhole || std::ranges::any_of(_server._players, mayChangeIt))
            add(clan->clan.clanInfo.clanId, {}, Written(*clan), asItIs);
    }
    for (ServedPlayer& player : _server._players) {
        const std::string& id = player.account.playerId;
        there.insert({id, id + std::string(ofInboxes)});
        if (!std::exchange(player.mayHaveChanged, false) && !isWhole)
            continue;
        Json written = Written(player);
        written.Set("clanId", player.clan ? player.clan->clan.clanInfo.clanId : "");
        add(id, {.account = AccountServer::Essence(player.account)}, std::move(written), [&](Json& page) {
            page.Set("at", _server.Now());
            page.Set("account", Engine::ToJson(player.account));
        });
        // The longest part, which hardly ever changes.
        if (std::exchange(player.wereInboxesOpened, false) || isWhole)
            add(id + std::string(ofInboxes), {}, Written(player.inboxes), asItIs);
    }
    std::erase_if(_pages, [&](const auto& page) { // clans can end, and players go
        if (there.contains(page.first))
            return false;
        changes.emplace_back(page.first, Json());
        _added = longestTail + 1; // with the next time nothing of them is left in the file
        _hasGone = true;
        return true;
    });
    return changes;
}

// Whoever plays first finds it among his messages.
void Ledger::TellOfDamage() {
    const auto player = std::ranges::find_if(_server.Players(), &ServedPlayer::IsOnline);
    if (player == _server.Players().end())
        return;
    _wasDamaged = false;
    _server.SendMail(*player, Meta::InboxType::Note, {.id = "damaged-accounts"});
}

// Everybody who plays finds it among his messages as long as it is so, also who comes later.
void Ledger::TellWhetherFull(bool isFull) {
    static constexpr std::string_view note = "full-disk";
    const bool wasFull = std::exchange(_isFull, isFull);
    if (!isFull && !wasFull)
        return;
    if (!wasFull)
        Engine::Log::Error("What you earn isn't kept as long as {0}/{1} can't be written", Engine::Storage::Folder(),
                           fileName);
    for (const ServedPlayer& known : std::as_const(_server).Players()) {
        const auto notes = known.inboxes.find(Meta::InboxType::Note);
        const bool isTold =
            notes != known.inboxes.end() && std::ranges::count(notes->second, note, &Meta::InboxMessage::id) > 0;
        if (isTold == isFull || (isFull && !known.IsOnline()))
            continue;
        ServedPlayer& player = *_server.Find(known.account.playerId);
        if (isFull)
            _server.SendMail(player, Meta::InboxType::Note, {.id = std::string(note)});
        else
            std::erase_if(player.Inbox(Meta::InboxType::Note),
                          [](const Meta::InboxMessage& message) { return message.id == note; });
    }
}

// The old file stays beside it, unless somebody in there is to be forgotten.
bool Ledger::WriteAnew() {
    const std::vector<Json::Member> pages = Changes(true);
    Json ids = Json::Array();
    for (const auto& [id, page] : pages)
        ids.Add(id);
    std::string text = LineOf({{std::string(contents), std::move(ids)}});
    for (const Json::Member& page : pages)
        text += LineOf({page});
    if (!_hasGone)
        Engine::Storage::Link(fileName, olderName);
    if (!Engine::Storage::Write(fileName, text.data(), text.size()))
        return false;
    if (std::exchange(_hasGone, false))
        Engine::Storage::Remove(olderName);
    _added = 0;
    _unwritten.clear();
    return true;
}

bool Ledger::AddChanges() {
    if (const auto changes = Changes(false); !changes.empty())
        _unwritten += LineOf(changes);
    if (!_unwritten.empty() && !Engine::Storage::Append(fileName, _unwritten.data(), _unwritten.size()))
        return false;
    _added += std::exchange(_unwritten, {}).size();
    return true;
}

bool Ledger::Keep() {
    using Clock = std::chrono::steady_clock;
    if (_wasDamaged)
        TellOfDamage();
    if (_isOutOfReach || Clock::now() < _restsUntil)
        return false;
    const bool isKept = _added + _unwritten.size() > longestTail ? WriteAnew() : AddChanges();
    if (!isKept)
        _restsUntil = Clock::now() + restAfterFailure;
    TellWhetherFull(!isKept);
    return isKept;
}
