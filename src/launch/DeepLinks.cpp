/*
 * Turns links into something the game does. ReadQuery splits a link into its parameters, and
 * TryResolve finds its kind, checks its time window on the server's clock, carries it out and
 * reports the outcome to analytics. FollowLinks takes the link from the start and those that come
 * later and hands them to the announcements, which run TryResolve. A shared set of links under way
 * keeps a second tap from doing the same again.
 */
#include "launch/DeepLinks.h"

#include "config/ids/IdExtensions.h"
#include "core/frame/RoutinesHelper.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/device/PlatformBridge.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "meta/ServerTime.h"
#include "platform/AndroidQuellbrimHelper.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/PassProducts.h"
#include "shop/products/ProductPlacement.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanSaleData.h"

#include <chrono>
#include <cstdio>
#include <set>

namespace Game::DeepLinks {

namespace {

struct Link {
    DeepLinkType type = DeepLinkType::Undefined;
    const char* key; // what it can't do without
};
// TryResolve takes the last entry that matches, so the order decides for a link without linkType:
// one with both promocode and offerProductId counts as an Offer.
constexpr Link links[] = {{DeepLinkType::Promotion, "promocode"},
                          {DeepLinkType::Referral, "referralUserId"},
                          {DeepLinkType::Offer, "offerProductId"}};

void ReportLink(const Link& link, std::string_view status, const std::string& value = {}) {
    auto event = Utils::AnalyticsEvent::Create("DeepLinkReceived");
    event.AddParams({{"linkType", Engine::EnumName(link.type)}, {"deepLinkProcessorStatus", status}});
    if (!value.empty())
        event.AddParams({{link.key, value}});
    event.Send();
}

bool CanBuy(const ProductPlacement& product) {
    if (dynamic_cast<const ClubPassKit*>(&product))
        return product.Enabled(); // prolongs what he has
    const auto* clanSaleKit = dynamic_cast<const ClanSaleKit*>(&product);
    const bool isForClans = clanSaleKit || dynamic_cast<const EliteClanPass*>(&product);
    if (!product.IsForSale() || (isForClans && Clan::Instance().IsEmpty()))
        return false;
    const ClanSaleData* sale = clanSaleKit ? clanSaleKit->ActiveClanSaleData() : nullptr;
    // A kit for a clan sale also needs an active sale that lists it and can be bought from; other
    // products pass at once.
    return !clanSaleKit || (sale && sale->GetSale(product.ProductPlacementId()) && sale->CanPurchase());
}

// The result is the status for analytics. Ids are compared as text, so "07" doesn't find product
// 7.
std::string_view ShowOffer(const std::string& productId) {
    for (const ProductPlacement* product : ProductPlacementCollection::Instance().GetItems())
        if (std::to_string(product->id) == productId) {
            if (!CanBuy(*product))
                return "productDisabled";
            return product->ShowAsOffer(PurchaseContext::DeepLinkOffer, AbstractOffer::ContextType::StartScreen)
                       ? "success"
                       : "failedToShow";
        }
    return "productNotFound";
}

int HexDigit(char letter) {
    return letter >= '0' && letter <= '9'   ? letter - '0'
           : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10
           : letter >= 'A' && letter <= 'F' ? letter - 'A' + 10
                                            : -1;
}

std::string Unescape(std::string_view text) {
    std::string plain;
    // An escape needs two hex digits after the sign: "%41" becomes 4 * 16 + 1 = 65, an "A", while
    // a broken "%4" stays as it is.
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == '%' && i + 2 < text.size() && HexDigit(text[i + 1]) >= 0 && HexDigit(text[i + 2]) >= 0) {
            plain += static_cast<char>(HexDigit(text[i + 1]) * 16 + HexDigit(text[i + 2]));
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    return plain;
}

} // namespace

Query ReadQuery(std::string_view link) {
    Query query;
    std::size_t at = link.find('?');
    // at stands on the '?' first and then on each '&'. In "a?x=1&y=2" it is 1, then 5, which
    // yields x=1 and y=2; without a '?' the query stays empty.
    while (at != std::string_view::npos) {
        const std::string_view rest = link.substr(at + 1);
        const std::string_view pair = rest.substr(0, rest.find('&'));
        // Split before unescaping, so that an escaped '&' or '=' stays part of its value. A part
        // without '=' is skipped, and a repeated name keeps its last value.
        if (const std::size_t sign = pair.find('='); sign != std::string_view::npos)
            query[Unescape(pair.substr(0, sign))] = Unescape(pair.substr(sign + 1));
        at = link.find('&', at + 1);
    }
    return query;
}

std::optional<std::int64_t> ReadTime(std::string_view text) {
    const std::string copy(text);
    int day = 0, month = 0, year = 0, hour = 0, minute = 0, end = 0;
    // %n isn't counted among the 5 but stores how far the text was read, so anything left over
    // makes the time invalid.
    if (std::sscanf(copy.c_str(), "%2d.%2d.%4d %2d:%2d%n", &day, &month, &year, &hour, &minute, &end) != 5 ||
        static_cast<std::size_t>(end) != copy.size() || year < 1000 || hour > 23 || minute > 59 || hour < 0 ||
        minute < 0)
        return {};
    using namespace std::chrono;
    const year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                              std::chrono::day(static_cast<unsigned>(day))};
    // Refuses days that the calendar lacks, such as 30.2.
    if (!date.ok())
        return {};
    // 5.3.2022 7:05 falls on day 19056: 19056 * 86400 + 7 * 3600 + 5 * 60 = 1646463900.
    return duration_cast<seconds>(sys_days(date).time_since_epoch()).count() + hour * 3600 + minute * 60;
}

bool TryResolve(const Query& query) {
    const Link* link = nullptr;
    const auto type = query.find("linkType");
    for (const Link& known : links)
        if (type == query.end() ? query.contains(known.key) : type->second == Engine::EnumName(known.type))
            link = &known;
    if (!link) {
        Engine::Log::Error("A link has nothing to say.");
        return false;
    }
    const auto value = query.find(link->key);
    if (value == query.end()) {
        Engine::Log::Error("Query parameter {0} does not find", link->key);
        ReportLink(*link, "notValid");
        return false;
    }
    std::int64_t times[2] = {0, 0};
    for (const int i : {0, 1})
        if (const auto given = query.find(i == 0 ? "startTime" : "endTime"); given != query.end()) {
            const auto time = ReadTime(given->second);
            if (!time) {
                Engine::Log::Error("Failed parse {0}: <{1}>", given->first, given->second);
                ReportLink(*link, "notValid");
                return false;
            }
            times[i] = *time;
        }
    // Both ends belong to the window: a link still holds in the very second of its startTime and
    // of its endTime. A time of 0 leaves that end open.
    const std::int64_t now = Meta::ServerTime::UtcNowTimestamp();
    if (times[0] != 0 && now < times[0]) {
        UI::Say("deeplink_inactive_link")();
        ReportLink(*link, "inactive");
        return false;
    }
    if (times[1] != 0 && now > times[1]) {
        UI::Say("deeplink_outdated_link")();
        ReportLink(*link, "outdated");
        return false;
    }
    // ShowOffer runs while the arguments are evaluated, so the offer is tried first and its status
    // is then reported.
    ReportLink(*link, link->type == DeepLinkType::Offer ? ShowOffer(value->second) : "success", value->second);
    if (link->type == DeepLinkType::Promotion)
        PromoCodeActivator::ActivateCode(value->second);
    return true;
}

namespace {

// Those that are on their way. Whoever taps one twice means it once.
const Engine::WorldLocal<std::set<std::string>> followed;

Engine::Routine Forget(std::string link) {
    constexpr double secondTap = 3; // seconds
    co_await Engine::Seconds(secondTap);
    followed->erase(link);
}

void Follow(const std::string& link, const Query& query) {
    // The link stays in the set until it has been resolved and 3 more seconds have passed, however
    // long the announcement waits.
    Announcements::Tell({.rank = Announcement::Rank::Wish, .say = [=] {
                             TryResolve(query);
                             Utils::RoutinesHelper::Instance()->StartRoutine(Forget(link));
                             return true;
                         }});
}

} // namespace

void FollowLinks() {
    const auto follow = [](const std::string& link) {
        // A link without parameters is dropped before it gets into the set; one that is already
        // there isn't followed again.
        if (const Query query = ReadQuery(link); !query.empty() && followed->insert(link).second)
            Follow(link, query);
    };
    follow(Utils::AndroidQuellbrimHelper::GetIntentData());
    // Added before the handler is set, so that whatever it sends finds a listener.
    Engine::PlatformBridge::OnMessage().Add([follow](const std::string& name, const Engine::Json& link) {
        if (name == "OnDeepLink")
            follow(link.AsString());
    });
    Utils::AndroidQuellbrimHelper::SetDeeplinksHandler();
}

} // namespace Game::DeepLinks
