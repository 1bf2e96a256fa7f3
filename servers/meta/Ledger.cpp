#include "servers/meta/Ledger.h"

#include "engine/base/Log.h"
#include "engine/device/Storage.h"
#include "engine/json/FieldsJson.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Waits.h"
#include "servers/meta/Zombies.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <set>
#include <string_view>
#include <utility>

using Engine::Json;

namespace {

constexpr std::string_view fileName = "accounts.jsonl", damagedName = "accounts.damaged.jsonl";
constexpr std::string_view serverPage = "server";
constexpr std::size_t longestTail = 8 << 20; // bytes until the file is written anew
constexpr double patience = 30;              // seconds until it tries again to write

// --- What is kept of each. A new field of theirs that should outlive the server belongs here.

// But the account and the clan.
template <class Call>
void ForEachKept(ServedPlayer& player, Call call) {
    call("device", player.deviceId);
    call("publicId", player.publicId);
    call("friends", player.friends);
    call("inviters", player.inviters);
    call("inboxes", player.inboxes);
    call("abTestGroup", player.abTestGroup);
    call("email", player.email);
    call("links", player.links);
    call("promocodes", player.promocodes);
    call("watchedLevels", player.watchedLevels);
    call("lastLogin", player.lastLogin);
    call("deletesAt", player.deletesAt);
    call("lastRewards", player.lastRewards);
    call("membershipVersion", player.membershipVersion);
    call("clanInvites", player.clanInvites);
    call("leftClanAt", player.leftClanAt);
    call("clanCareer", player.clanCareer);
    call("saleParticipations", player.saleParticipations);
    call("saleGifts", player.saleGifts);
    call("competitions", player.competitions);
    call("finishedCompetitions", player.finishedCompetitions);
    call("bestZombieResult", player.bestZombieResult);
    call("progress", player.progress);
    call("isInhabitant", player.isInhabitant);
}

template <class Call>
void ForEachKept(ServedClan::Work& work, Call call) {
    call("since", work.since);
    call("pointsPerDay", work.pointsPerDay);
    call("heroes", work.heroes);
    call("points", work.points);
}

template <class Call>
void ForEachKept(ServedClan::Sale& sale, Call call) {
    call("id", sale.id);
    call("endTime", sale.endTime);
    call("participants", sale.participants);
    call("gifted", sale.gifted);
}

template <class Call>
void ForEachKept(ServedClan& clan, Call call) {
    call("clan", clan.clan);
    call("work", clan.work);
    call("missionsUntil", clan.missionsUntil);
    call("sale", clan.sale);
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

std::string LineOf(const std::vector<Json::Member>& pages) {
    Json line = Json::Object();
    for (const auto& [id, page] : pages)
        line.Set(id, page);
    return line.ToText() + "\n";
}

// The newest page of each, in the order in which they first came.
class Pages {
public:
    // False for a line that can't be read.
    bool Add(std::string_view line) {
        const Json changed = Json::Parse(line);
        for (const auto& [id, page] : changed.Members()) {
            const auto [place, isNew] = _places.try_emplace(id, _pages.size());
            if (isNew)
                _pages.emplace_back(id, page);
            else
                _pages[place->second].second = page;
        }
        return changed.IsObject();
    }
    const std::vector<Json::Member>& All() const { return _pages; }

private:
    std::vector<Json::Member> _pages;
    std::map<std::string, std::size_t> _places;
};

} // namespace

Ledger::Ledger(AccountServer& server) : _server(server), _added(longestTail + 1) {
    Read();
    Keep();
}

void Ledger::Read() {
    std::vector<std::uint8_t> bytes;
    if (!Engine::Storage::Read(fileName, bytes)) {
        _isOutOfReach = Engine::Storage::Exists(fileName);
        if (_isOutOfReach)
            Engine::Log::Error("The accounts can't be read: you play with a new one, and what you earn isn't kept");
        return;
    }
    Pages pages;
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        const bool isCutOff = end == std::string_view::npos; // by the end of the server
        _wasDamaged |= !pages.Add(text.substr(0, end)) && !isCutOff;
        text.remove_prefix(isCutOff ? text.size() : end + 1);
    }
    if (_wasDamaged) {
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
            RestorePlayer(page);
        if (id == serverPage)
            Restore(page["calendar"], _server.calendar);
        if (id == serverPage)
            Restore(page["tournaments"], _server.tournaments);
        const int number = std::atoi(id.substr(id.find_last_of('-') + 1).c_str()); // "player-27"
        _server._lastId = std::max({_server._lastId, number, static_cast<int>(page["lastId"].AsInt())});
    }
    if (_wasDamaged)
        ForgetTheLost();
}

void Ledger::RestorePlayer(const Json& page) {
    ServedPlayer& player = _server.Players().emplace_back(_server);
    Restore(page, player);
    Restore(page["account"], player.account);
    // Answers have counted on since; a client that was there takes nothing older than what he has.
    player.account.version += 1'000'000;
    Waits::Pass(player, page["at"].AsDouble(), _server.Now());
    for (const auto& clan : _server.Clans())
        if (clan->clan.clanInfo.clanId == page["clanId"].AsString())
            player.clan = clan.get();
}

// Friends and members of clans whose own pages couldn't be read.
void Ledger::ForgetTheLost() {
    const auto isLost = [this](const std::string& id) {
        return !_server.Find(id);
    };
    for (ServedPlayer& player : _server.Players()) {
        std::erase_if(player.friends, isLost);
        std::erase_if(player.inviters, isLost);
        if (player.clan && !player.clan->Member(player.account.playerId))
            player.clan = nullptr;
    }
    std::erase_if(_server.Clans(), [&](const auto& clan) {
        std::vector<Meta::ClanMember>& members = clan->clan.clanInfo.members;
        std::erase_if(members, [&](const Meta::ClanMember& member) {
            const ServedPlayer* player = _server.Find(member.info.playerId);
            return !player || player->clan != clan.get();
        });
        if (!members.empty() && std::ranges::count(members, Meta::ClanMemberRole::Leader, &Meta::ClanMember::role) == 0)
            members.front().role = Meta::ClanMemberRole::Leader;
        return members.empty();
    });
}

std::vector<Json::Member> Ledger::Changes(bool isWhole) {
    std::vector<Json::Member> changes;
    std::set<std::string> there;
    const auto add = [&](const std::string& id, Page page, Json written, auto complete) {
        there.insert(id);
        page.rest = written.ToText();
        Page& known = _pages[id];
        if (!isWhole && known == page)
            return;
        known = std::move(page);
        complete(written);
        changes.emplace_back(id, std::move(written));
    };
    Json server = Json::Object();
    server.Set("lastId", _server._lastId);
    server.Set("calendar", Engine::ToJson(_server.calendar));
    server.Set("tournaments", Written(_server.tournaments));
    add(std::string(serverPage), {}, std::move(server), [](Json&) {});
    for (const auto& clan : _server.Clans())
        add(clan->clan.clanInfo.clanId, {}, Written(*clan), [](Json&) {});
    for (ServedPlayer& player : _server.Players()) {
        Json written = Written(player);
        written.Set("clanId", player.clan ? player.clan->clan.clanInfo.clanId : "");
        add(player.account.playerId, {.account = AccountServer::Essence(player.account)}, std::move(written),
            [&](Json& page) {
                page.Set("at", _server.Now());
                page.Set("account", Engine::ToJson(player.account));
            });
    }
    std::erase_if(_pages, [&](const auto& page) { // clans can end, and players go
        if (there.contains(page.first))
            return false;
        changes.emplace_back(page.first, Json());
        _added = longestTail + 1; // with the next time nothing of them is left in the file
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

bool Ledger::Keep() {
    if (_wasDamaged)
        TellOfDamage();
    if (_isOutOfReach || _server.Now() < _restsUntil)
        return false;
    const bool isWhole = _added > longestTail;
    std::string text;
    if (isWhole)
        for (const Json::Member& page : Changes(true))
            text += LineOf({page});
    else if (const auto changes = Changes(false); !changes.empty())
        text = LineOf(changes);
    else
        return true;
    if (isWhole ? Engine::Storage::Write(fileName, text.data(), text.size())
                : Engine::Storage::Append(fileName, text.data(), text.size())) {
        _added = isWhole ? 0 : _added + text.size();
        return true;
    }
    Engine::Log::Error("What you earn isn't kept as long as that file can't be written");
    _added = longestTail + 1; // what was lost is in the whole file
    _restsUntil = _server.Now() + patience;
    return false;
}
