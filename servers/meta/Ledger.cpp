#include "servers/meta/Ledger.h"

#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "engine/device/Storage.h"
#include "engine/json/FieldsJson.h"
#include "engine/world/World.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "servers/meta/data/BestZombieResult.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Waits.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <optional>
#include <set>
#include <span>
#include <string_view>
#include <utility>

using Engine::Json;

namespace {

// The file as it was before it was last written anew helps out where the present one is damaged.
constexpr std::string_view fileName = "accounts.jsonl", olderName = "accounts.older.jsonl",
                           damagedName = "accounts.damaged.jsonl", shortName = "accounts.short.jsonl";
// Pages that belong to nobody. The first names all others as of when the file was written anew. Each new id changes
// only the smallest.
constexpr std::string_view contents = "pages", serverPage = "server", idsPage = "ids", tablesPage = "tables";
constexpr std::string_view ofInboxes = "/inboxes";  // behind the id of whose they are
constexpr std::size_t longestTail = 8 << 20;        // bytes until the file is made shorter
constexpr std::chrono::seconds restAfterFailure(1); // until it tries again to write
constexpr std::chrono::minutes restAfterLongFile(1);

// --- What is kept of each. A new field of theirs that should outlive the server belongs here. ServedProgress and
// ServedCalendar are records of their own: what is listed with REFLECT below data/ is kept, too. Values that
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
    call("brought", clan.brought);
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

using PageText = std::pair<std::string, std::string>; // the id, and the page in JSON

constexpr std::size_t sumLength = 8;

// With a sum that proves it whole. It may be long, and is put together in one place.
std::string LineOf(std::span<const PageText> pages) {
    std::size_t size = sumLength + 3;
    for (const auto& [id, page] : pages)
        size += id.size() + page.size() + 4;
    std::string line;
    line.reserve(size);
    line.append(sumLength, '0').append(" ");
    for (const PageText& page : pages)
        line.append(&page == pages.data() ? "{\"" : ",\"").append(page.first).append("\":").append(page.second);
    line += '}';
    line.replace(0, sumLength, Engine::ToHex(Engine::Crc32(std::string_view(line).substr(sumLength + 1))));
    return line += '\n';
}

// Each in a line of its own, behind one that names them all.
std::string FileOf(std::span<const PageText> pages) {
    Json ids = Json::Array();
    for (const PageText& page : pages)
        ids.Add(page.first);
    const PageText names(contents, ids.ToText());
    std::string text = LineOf({&names, 1});
    for (const PageText& page : pages)
        text += LineOf({&page, 1});
    return text;
}

// The pages of a line, without a look into them.
std::vector<PageText> PagesOf(std::string_view line) {
    std::vector<PageText> pages;
    std::size_t start = 1;
    bool isInText = false;
    int depth = 0;
    for (std::size_t i = 0; i < line.size(); ++i) {
        const char letter = line[i];
        if (isInText) {
            i += letter == '\\';
            isInText = letter != '"';
            continue;
        }
        isInText = letter == '"';
        depth += letter == '{' || letter == '[';
        if ((letter == ',' && depth == 1) || (letter == '}' && depth == 1)) {
            const std::string_view page = line.substr(start, i - start);
            if (const std::size_t end = page.find("\":"); end != std::string_view::npos)
                pages.emplace_back(page.substr(1, end - 1), page.substr(end + 2));
            start = i + 1;
        }
        depth -= letter == '}' || letter == ']';
    }
    return pages;
}

// The newest good state of each page, in the order in which they first came.
class Pages {
public:
    // False when something in it can't be read. A last line without its end is no damage: the server was ended while it
    // wrote, and nobody has heard of it.
    bool Read(std::string_view name, std::size_t size = std::string_view::npos) {
        std::vector<std::uint8_t> bytes;
        if (!Engine::Storage::Read(name, bytes))
            return false;
        bool isWhole = true;
        const std::string_view all(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        for (std::string_view text = all.substr(0, size); !text.empty();) {
            const std::size_t end = text.find('\n');
            const bool isCutOff = end == std::string_view::npos;
            isWhole &= Add(text.substr(0, end)) || isCutOff;
            text.remove_prefix(isCutOff ? text.size() : end + 1);
        }
        return isWhole;
    }
    std::vector<PageText>& All() { return _pages; }
    const std::string* Find(const std::string& id) const {
        const auto place = _places.find(id);
        return place == _places.end() ? nullptr : &_pages[place->second].second;
    }
    void Set(const std::string& id, std::string page) {
        const auto [place, isNew] = _places.try_emplace(id, _pages.size());
        if (isNew)
            _pages.emplace_back(id, std::move(page));
        else
            _pages[place->second].second = std::move(page);
    }

private:
    // False for a line that isn't as it was written.
    bool Add(std::string_view line) {
        if (line.starts_with('{')) { // earlier versions wrote no sum
            const Json changed = Json::Parse(line);
            for (const auto& [id, page] : changed.Members())
                Set(id, page.ToText());
            return changed.IsObject();
        }
        const std::string_view sum = line.substr(0, sumLength);
        line.remove_prefix(std::min(line.size(), sumLength + 1));
        if (sum != Engine::ToHex(Engine::Crc32(line)))
            return false;
        for (auto& [id, page] : PagesOf(line))
            Set(id, std::move(page));
        return true;
    }

    std::vector<PageText> _pages;
    std::map<std::string, std::size_t> _places;
};

// What stands in the first bytes of the file, without what was written again or is gone. It reads everything, and waits
// for the disk. Returns the size of the short file; 0 where it can't be written.
std::size_t WriteShort(const std::string& folder, std::size_t size) {
    Engine::World world;
    const Engine::World::Scope scope(world);
    Engine::Storage::SetFolder(folder);
    Pages pages;
    if (!pages.Read(fileName, size)) // the next start sees to it
        return 0;
    std::erase_if(pages.All(), [](const PageText& page) { return page.first == contents || page.second == "null"; });
    const std::string text = FileOf(pages.All());
    return Engine::Storage::Write(shortName, text.data(), text.size()) ? text.size() : 0;
}

// Whatever the file has lost is as it was when that was last written anew. True when anything was.
bool Complete(Pages& pages, bool isWhole) {
    const std::string* named = pages.Find(std::string(contents));
    const Json ids = Json::Parse(named ? *named : "[]");
    const auto isLost = [&](const Json& id) {
        return !pages.Find(id.AsString());
    };
    if (isWhole && (named ? std::ranges::none_of(ids.Items(), isLost) : !Engine::Storage::Exists(olderName)))
        return false;
    Pages older;
    older.Read(olderName);
    for (const auto& [id, page] : older.All())
        if (!pages.Find(id) && (!named || std::ranges::count(ids.Items(), id, &Json::AsString) > 0))
            pages.Set(id, page);
    return true;
}

} // namespace

Ledger::Ledger(AccountServer& server) : _server(server) {
    Read();
    Keep();
    Engine::Storage::Remove(shortName); // of servers that were killed
}

Ledger::~Ledger() {
    if (_short.valid())
        TakeShort();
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
    std::vector<Json::Member> all;
    for (auto& [id, text] : pages.All())
        all.emplace_back(id, Json::Parse(std::exchange(text, {})));
    const auto find = [&](const std::string& id) {
        const auto found = std::ranges::find(all, id, &Json::Member::first);
        return found == all.end() ? nullptr : &found->second;
    };
    for (const auto& [id, page] : all)
        if (const Json* clan = page.Find("clan"); clan && clan->IsObject())
            Restore(page, *_server.Clans().emplace_back(std::make_unique<ServedClan>(_server)));
    for (const auto& [id, page] : all) {
        if (page.Find("account"))
            RestorePlayer(page, find(id + std::string(ofInboxes)));
        if (id == serverPage) {
            Restore(page["calendar"], _server.calendar);
            Restore(page["tournaments"], _server.tournaments);
            _wasDamaged |= page["wasDamaged"].AsBool();
        }
        const int number = std::atoi(id.substr(id.find_last_of('-') + 1).c_str()); // "player-27"
        _server._lastId = std::max({_server._lastId, number, static_cast<int>(page["lastId"].AsInt())});
    }
    if (const Json* tables = find(std::string(tablesPage))) // earlier versions had them in the calendar
        Restore(*tables, _server.calendar.tables);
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

// A match may end before all are looked at. Whom it changes has his turn again the next time, and so has his clan, as
// clans come last.
void Ledger::Begin() {
    for (const std::string_view id : {serverPage, idsPage, tablesPage})
        _due.emplace_back(id);
    for (const ServedPlayer& player : _server._players)
        if (!_isBegun || player.mayHaveChanged)
            _due.push_back(player.account.playerId);
    for (const auto& clan : _server.Clans())
        if (!_isBegun || std::ranges::any_of(_server._players, [&](const ServedPlayer& player) {
                return player.mayHaveChanged && player.clan == clan.get();
            }))
            _due.push_back(clan->clan.clanInfo.clanId);
}

// True for one that isn't as it was written last.
bool Ledger::IsNews(const std::string& id, Page page) {
    Page& known = _pages[id];
    if (_isBegun && known == page)
        return false;
    known = std::move(page);
    return true;
}

void Ledger::Add(const std::string& id, const Json& written) {
    std::string text = written.ToText();
    if (IsNews(id, {.rest = text}))
        _changes.emplace_back(id, std::move(text));
}

void Ledger::LookAt(const std::string& id) {
    if (id == serverPage)
        return LookAtServer();
    if (id == idsPage) {
        Json ids = Json::Object();
        ids.Set("lastId", _server._lastId);
        return Add(id, ids);
    }
    if (id == tablesPage) {
        if (std::exchange(_server.calendar.haveTablesChanged, false) || !_isBegun)
            Add(id, Written(_server.calendar.tables));
        return;
    }
    for (const auto& clan : _server.Clans())
        if (clan->clan.clanInfo.clanId == id)
            return Add(id, Written(*clan));
    for (ServedPlayer& player : _server._players)
        if (player.account.playerId == id)
            return LookAt(player);
}

void Ledger::LookAtServer() {
    const auto tables = std::exchange(_server.calendar.tables, {}); // which have a page of their own
    Json server = Json::Object();
    server.Set("calendar", Engine::ToJson(_server.calendar));
    server.Set("tournaments", Written(_server.tournaments));
    server.Set("wasDamaged", _wasDamaged);
    _server.calendar.tables = tables;
    Add(std::string(serverPage), server);
}

void Ledger::LookAt(ServedPlayer& player) {
    const std::string& id = player.account.playerId;
    player.mayHaveChanged = false;
    Json written = Written(player);
    written.Set("clanId", player.clan ? player.clan->clan.clanInfo.clanId : "");
    if (IsNews(id, {.account = AccountServer::Essence(player.account), .rest = written.ToText()})) {
        written.Set("at", _server.Now());
        written.Set("account", Engine::ToJson(player.account));
        _changes.emplace_back(id, written.ToText());
    }
    // The longest part, which hardly ever changes.
    if (std::exchange(player.wereInboxesOpened, false) || !_isBegun)
        Add(id + std::string(ofInboxes), Written(player.inboxes));
}

// Clans can end, and players go. Soon nothing of them is left in the file.
void Ledger::ForgetWhoHasGone() {
    std::set<std::string, std::less<>> there{std::string(serverPage), std::string(idsPage), std::string(tablesPage)};
    for (const auto& clan : _server.Clans())
        there.insert(clan->clan.clanInfo.clanId);
    for (const ServedPlayer& player : std::as_const(_server).Players())
        there.insert({player.account.playerId, player.account.playerId + std::string(ofInboxes)});
    std::erase_if(_pages, [&](const auto& page) {
        if (there.contains(page.first))
            return false;
        _changes.emplace_back(page.first, "null");
        _hasGone = true;
        return true;
    });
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

// The old file stays beside the new one, unless somebody in there is to be forgotten.
bool Ledger::WriteAnew() {
    const std::string text = FileOf(std::exchange(_changes, {}));
    if (!_hasGone)
        Engine::Storage::Link(fileName, olderName);
    if (!Engine::Storage::Write(fileName, text.data(), text.size()))
        return false;
    if (std::exchange(_hasGone, false))
        Engine::Storage::Remove(olderName);
    _size = text.size();
    _added = 0;
    return _isBegun = true;
}

// The line with the changes, piece by piece: until its end is there, it counts for nothing. False while there is more.
bool Ledger::AddChanges(Clock::time_point end) {
    constexpr std::size_t longestPiece = 256 << 10; // bytes
    if (!_changes.empty())
        _unwritten += LineOf(std::exchange(_changes, {}));
    while (_written < _unwritten.size()) {
        const std::size_t size = std::min(longestPiece, _unwritten.size() - _written);
        if (!Engine::Storage::Append(fileName, _unwritten.data() + _written, size))
            return true;
        _written += size;
        if (_written < _unwritten.size() && Clock::now() >= end)
            return false;
    }
    _size += _written;
    _added += _written;
    if (_short.valid())
        _sinceShort += _unwritten;
    _unwritten.clear();
    _written = 0;
    return _isKept = true;
}

// A thread writes the short file beside this one, which goes on growing meanwhile.
void Ledger::Shorten() {
    const auto isReady = [&] {
        return _short.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    };
    if (_short.valid()) {
        if (isReady())
            TakeShort();
    } else if ((_added > longestTail || _hasGone) && Clock::now() >= _staysLongUntil) {
        _forgets = std::exchange(_hasGone, false);
        _short = std::async(std::launch::async, WriteShort, Engine::Storage::Folder(), _size);
    }
}

// With what was added since. The long file stays beside it.
void Ledger::TakeShort() {
    const std::size_t size = _short.get();
    const std::string since = std::exchange(_sinceShort, {});
    bool isTaken = size > 0 && Engine::Storage::Append(shortName, since.data(), since.size());
    if (isTaken && !_forgets)
        Engine::Storage::Link(fileName, olderName);
    isTaken = isTaken && Engine::Storage::Rename(shortName, fileName);
    if (!isTaken) {
        Engine::Storage::Remove(shortName);
        _hasGone |= _forgets;
        _staysLongUntil = Clock::now() + restAfterLongFile;
        return;
    }
    if (_forgets)
        Engine::Storage::Remove(olderName);
    _size = size + since.size();
    _added = since.size();
}

bool Ledger::Keep() {
    constexpr std::chrono::hours ever(1);
    if (_isAtWork) // and more has changed since
        KeepPart(ever);
    KeepPart(ever);
    return _isKept;
}

bool Ledger::KeepPart(std::chrono::milliseconds longest) {
    const Clock::time_point end = Clock::now() + longest;
    if (!_isAtWork) {
        if (_wasDamaged)
            TellOfDamage();
        _isKept = false;
        if (_isOutOfReach || Clock::now() < _restsUntil)
            return true;
        Begin();
        _isAtWork = true;
    }
    while (!_due.empty()) {
        LookAt(_due.front());
        _due.pop_front();
        if (Clock::now() >= end)
            return false;
    }
    ForgetWhoHasGone();
    if (!_isBegun)
        _isKept = WriteAnew();
    else if (!AddChanges(end))
        return false;
    _isAtWork = false;
    if (_isKept)
        Shorten();
    else
        _restsUntil = Clock::now() + restAfterFailure;
    TellWhetherFull(!_isKept);
    return true;
}
