/*
 * Turns accounts and clans into the small records that lists show, and reads display values back
 * out of them. The getters for a player first compare ids: for the player himself they ask the
 * live account, for others they take what the card carries. The clan getters have no such switch
 * and work from the preview alone. Looks such as colours, flags and icons are resolved from ids at
 * the time of the call.
 */
#include "social/AccountInfoExtensions.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "progression/PlayerProgressionConfig.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClansConfig.h"

namespace Game {

namespace {

// Of the avatar that the player has now.
Data::AvatarFrameDataId CurrentFrame() {
    // Levels and grades are kept by frame, so avatars that share a frame share both. Without a
    // record for the avatar an empty frame id is passed on.
    const AvatarData* avatar = AvatarIdExtensions::GetData(Account::Instance().AvatarCurrent());
    return avatar ? avatar->frameId : Data::AvatarFrameDataId();
}

} // namespace

Meta::AccountInfo AccountInfoExtensions::Own() {
    const Account& account = Account::Instance();
    const Clan& clan = Clan::Instance();
    Meta::AccountInfo info;
    info.playerId = account.PlayerId();
    // Outside a clan, tag and colour keep their defaults.
    if (!clan.IsEmpty()) {
        info.tag = clan.ClanInfo().tag;
        info.tagColor = clan.ClanInfo().tagColor;
    }
    info.name = account.Name();
    info.experience = static_cast<std::uint32_t>(account.Experience());
    // The rating is cut to 16 bits: 65535 still fits, 65536 would become 0.
    info.rating = static_cast<std::uint16_t>(account.Rating());
    info.countryCode = account.CountryCode();
    info.avatarId = account.AvatarCurrent();
    info.hasZombieModePass = account.ZombieModePassesCount() > 0;
    return info;
}

// The id alone decides, so an outdated card of the player is still recognised as his.
bool AccountInfoExtensions::IsLocal(const Meta::AccountInfo& info) {
    return info.playerId == Account::Instance().PlayerId();
}

std::string AccountInfoExtensions::Name(const Meta::AccountInfo& info) {
    return IsLocal(info)
               ? Account::Instance().FormattedName()
               : ClansConfig::FormatName(info.name, info.tag, ClansConfig::Instance().GetTagColor(info.tagColor));
}

// Cards carry experience rather than a level, so the level follows from the local progression
// config.
int AccountInfoExtensions::Level(const Meta::AccountInfo& info) {
    return PlayerProgressionConfig::Instance().GetLevel(IsLocal(info) ? Account::Instance().Experience()
                                                                      : static_cast<int>(info.experience));
}

const CountryCodes::LocalizationData* AccountInfoExtensions::LocalizationData(const Meta::AccountInfo& info) {
    return CountryCodes::Instance().FindByCode(IsLocal(info) ? Account::Instance().CountryCode() : info.countryCode);
}

Data::AvatarId AccountInfoExtensions::AvatarId(const Meta::AccountInfo& info) {
    return IsLocal(info) ? Account::Instance().AvatarCurrent() : info.avatarId;
}

int AccountInfoExtensions::AvatarFrameLevel(const Meta::AccountInfo& info) {
    return IsLocal(info) ? Account::Instance().GetAvatarFrameLevel(CurrentFrame()) : info.avatarFrameLevel;
}

int AccountInfoExtensions::AvatarFrameGrade(const Meta::AccountInfo& info) {
    return IsLocal(info) ? Account::Instance().GetAvatarFrameGrade(CurrentFrame()) : info.avatarFrameGrade;
}

int AccountInfoExtensions::Rating(const Meta::AccountInfo& info) {
    return IsLocal(info) ? Account::Instance().Rating() : info.rating;
}

// The member list is reduced to its size, so it has to be filled in beforehand: 30 entries give
// 30, an unfilled list gives 0.
Meta::ClanPreviewInfo ClanPreviewInfoExtensions::Of(const Meta::ClanInfo& info) {
    Meta::ClanPreviewInfo preview;
    preview.clanId = info.clanId;
    preview.country = info.country;
    preview.name = info.name;
    preview.tag = info.tag;
    preview.tagColor = info.tagColor;
    preview.iconId = info.iconId;
    preview.entryPolicy = info.entryPolicy;
    preview.minRating = info.minRating;
    preview.clanPoints = info.clanPoints;
    preview.membersCount = static_cast<std::uint16_t>(info.members.size());
    preview.capacity = info.capacity;
    return preview;
}

bool ClanPreviewInfoExtensions::IsLocal(const Meta::ClanPreviewInfo& info) {
    const Clan& clan = Clan::Instance();
    // The empty test comes first, so that a player without a clan matches no preview, whatever id
    // it has.
    return !clan.IsEmpty() && clan.ClanInfo().clanId == info.clanId;
}

std::string ClanPreviewInfoExtensions::GetFormattedName(const Meta::ClanPreviewInfo& info) {
    return ClansConfig::FormatClanName(info.name, info.tag, ClansConfig::Instance().GetTagColor(info.tagColor));
}

Engine::Sprite* ClanPreviewInfoExtensions::GetFlagSprite(const Meta::ClanPreviewInfo& info) {
    // An unknown country gives null, which callers have to expect.
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(info.country);
    return country ? country->flagSprite : nullptr;
}

Engine::Sprite* ClanPreviewInfoExtensions::GetIconSprite(const Meta::ClanPreviewInfo& info) {
    // An unknown icon falls back to the default one; null is left for when that is lacking too.
    const ClanIconData* icon = ClanIconIdExtensions::GetDataOrDefault(info.iconId);
    return icon ? icon->Sprite() : nullptr;
}

} // namespace Game
