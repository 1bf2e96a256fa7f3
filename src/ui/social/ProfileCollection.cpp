/*
 * Builds the profile tab from two lists: cards for the categories, and rows of tiles for the card
 * that is open. On a change ProfileScreenTab makes the cards anew, finds the open one among them,
 * collects its tiles and packs them into rows, which the item views then draw. _openCard is an
 * index into _cards, so the two have to change together. The views are filled again with other
 * data, which is why they set or clear each part every time. Account, clan, season and alerts are
 * read afresh at each rebuild and not kept here.
 */
#include "ui/social/ProfileCollection.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/CountryCodes.h"
#include "content/battle/PatchData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/look/UIConfig.h"
#include "core/text/Named.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/base/Log.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/ServerTime.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/ProgressionConfigs.h"
#include "progression/SeasonConfig.h"
#include "shop/ItemsListExtensions.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/ChangeAvatarPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(ProfileTileView, Engine::Component, FIELD(_group), FIELD(_button), FIELD(_picture), FIELD(_asset),
        FIELD(_contentView), FIELD(_edge), FIELD(_nameLabel), FIELD(_valueLabel), FIELD(_chosenMark), FIELD(_alert))
REFLECT(ProfileScrollItemView, AbstractInfiniteScrollItemView, FIELD(_tiles), FIELD(_countryViews))
REFLECT(ProfileCategoryScrollItemView::ItemData, Engine::NoBase, FIELD(type), FIELD(icon), FIELD(name), FIELD(unitName),
        FIELD(items), FIELD(weaponImages))
REFLECT(ProfileCategoryScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel), FIELD(_icon),
        FIELD(_countLabel), FIELD(_unitLabel), FIELD(_alert), FIELD(_openMark), FIELD(_glowEffectGroup))
REFLECT(ProfileScreenTab, AbstractScreenTab, FIELD(_categories), FIELD(_cardsContent), FIELD(_tilesContent))

namespace {

// Used in two ways: for the whole of an empty place, and for just the picture of something not yet
// gained.
constexpr float fadedAlpha = 0.5f;
// A request for one glow of the season card, shared by the cards of a world. EnableGlowEffect sets
// it and UpdateView uses it up.
constinit const Engine::WorldLocal<bool> isGlowEffectEnabled;

// Also one that he can unlock now.
bool IsAvailable(const AvatarData& avatar) {
    // The number on the avatars card, the order of the tiles and their fading all rest on this
    // test, so they agree with each other.
    return Clan::Instance().LendsAvatar(avatar.AvatarId()) || Account::Instance().IsAvatarUseless(avatar.AvatarId());
}

// How long the season still runs, or what it has brought.
std::string SeasonText() {
    // Empty for a season without an end, the time left while it is on, and the final rating with
    // the number of rewards after it.
    const SeasonConfig& season = SeasonConfig::Instance();
    if (!season.HasEnd())
        return {};
    // The seconds are kept from going below 0, in case the end has passed while the season still
    // counts as active.
    if (season.IsSeasonActive())
        return TextsManager::GetTextFormat(
            "profile_season_until_the_end_timer_format",
            Utils::TimeFormatter::Format(std::max(0, Meta::ServerTime::GetRemainingSeconds(season.seasonEndDate))));
    const int rating = Account::Instance().Rating();
    const std::string color = UIConfig::GetHexColor(UIConfig::Instance().hardCurrencyColor);
    // The colour is handed over twice, once for each place in the format that takes it.
    return TextsManager::GetTextFormat("profile_season_card_final_info",
                                       UIConfig::FormatValueWithCurrencyDelimiter(rating),
                                       season.GetRewardsCount(rating), color, color);
}

// Turns a season's reward into the kind that the reward views can draw. The order matters: a
// reward can be a skin and an avatar at once, and is then shown as the skin. Whatever matches none
// of the tests is taken for a weapon skin.
KitReward Shown(const SeasonConfig::SeasonReward& reward) {
    KitReward shown;
    if (reward.IsOperatorSkin()) {
        shown.type = Meta::KitRewardType::HeroSkin;
        shown.heroSkinId = reward.operatorSkinId;
    } else if (reward.IsAvatar()) {
        shown.type = Meta::KitRewardType::Avatar;
        shown.avatarId = reward.avatarId;
    } else if (reward.IsOperatorEmotion()) {
        shown.type = Meta::KitRewardType::Emotion;
        shown.heroEmotionId = reward.emotionId;
    } else if (reward.IsHat()) {
        shown.type = Meta::KitRewardType::Hat;
        shown.hatId = reward.hatId;
    } else {
        shown.type = Meta::KitRewardType::WeaponSkin;
        shown.skinId = reward.weaponSkinId;
    }
    return shown;
}

// As long as the season is on, who has it already will get something else.
std::optional<KitReward> ShownInstead(const KitReward& reward) {
    // Gives nothing unless the season is on, the reward would be useless to him and the list has
    // something in it. The null test comes before the list is read.
    const ItemsList* instead = ItemsListExtensions::InsteadOfWhatHeHas();
    if (!SeasonConfig::Instance().IsSeasonActive() || !ItemConvertor::ConvertKitRewardToItem(reward).IsUseless() ||
        !instead || instead->items.empty())
        return {};
    // Only the first item of the list stands for the replacement.
    return ItemConvertor::ConvertItemToKitReward(instead->items.front());
}

// A closer look at what can be worn; avatars and quellicons have none.
void LookCloser(const SeasonConfig::SeasonReward& reward) {
    PopupMessageManager& popups = PopupMessages();
    if (reward.IsOperatorEmotion())
        popups.TryToShowHeroEmotionPopup(reward.emotionId);
    else if (reward.IsHat())
        popups.TryToShowHatPopup(reward.hatId);
    else if (reward.IsOperatorSkin())
        popups.TryToShowHeroSkinPopup(reward.operatorSkinId);
    else if (reward.IsWeaponSkin())
        EquipmentRendererPopup::Open({{.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = reward.weaponSkinId}});
}

std::vector<ProfileTile> SeasonRewards() {
    std::vector<ProfileTile> tiles;
    for (const SeasonConfig::SeasonReward& reward : SeasonConfig::Instance().endOfSeasonRewards) {
        // Decided once for each reward, as the look, the name and the click all depend on whether
        // it is replaced.
        const std::optional<KitReward> instead = ShownInstead(Shown(reward));
        const KitReward shown = instead.value_or(Shown(reward));
        RewardLook look = RewardLook::Of(shown);
        // The look was made from the skin alone, so the avatar that comes with it has to be added
        // to the name. A replacement keeps its own name.
        if (!instead && reward.IsOperatorSkin() && reward.IsAvatar())
            look.name = TextsManager::GetTextFormat("profile_season_reward_operator_skin_and_avatar_format", look.name,
                                                    UIConfig::GetHexColor(look.color));
        // Reaching the rating exactly is enough: 3000 secures a reward that requires 3000. A
        // secured one is marked, the others are faded.
        const bool isSecured = Account::Instance().Rating() >= reward.requiredRating;
        // The model is given only where the look has no picture of its own. The handler keeps a
        // reference into endOfSeasonRewards, so that list must stay in place as long as the tiles
        // are used. For a replaced reward the click does nothing, since a closer look would show
        // the wrong thing.
        tiles.push_back(
            {.picture = look.icon,
             .asset = look.picture,
             .model = look.HasPicture() ? std::nullopt : std::optional(shown),
             .name = instead ? look.value : look.FullName(),
             .value = TextsManager::GetTextFormat("profile_season_required_rating_for_reward",
                                                  UIConfig::FormatValueWithCurrencyDelimiter(reward.requiredRating)),
             .color = look.color,
             .isFaded = !isSecured,
             .isChosen = isSecured,
             .onClick = [&reward, isSame = !instead] {
                 if (isSame)
                     LookCloser(reward);
             }});
    }
    return tiles;
}

} // namespace

void ProfileTileView::Awake() {
    // _onClick is read when the button is pressed, so one subscription serves whatever tile is set
    // at that time. SetData disables the button while there is no handler, which keeps an empty
    // one from being called.
    _button->onClick.Add(this, [this] { _onClick(); });
}

// Null stands for a spot without a tile: the group is hidden and the rest is left as it was until
// new data or Cleanup.
void ProfileTileView::SetData(const ProfileTile* tile) {
    _group->SetObjectActive(tile);
    if (!tile)
        return;
    // An empty place is drawn faint and lets presses through to what lies behind it.
    _group->alpha = tile->isPlace ? fadedAlpha : 1;
    _group->blocksRaycasts = !tile->isPlace;
    _onClick = tile->onClick;
    _button->SetInteractable(static_cast<bool>(_onClick));
    _picture->Show(tile->picture);
    _picture->SetColor({1, 1, 1, tile->isFaded ? fadedAlpha : 1});
    // A ready picture goes before an asset to be loaded. Without the unloading a view used again
    // would keep the image of its former tile.
    if (tile->asset.RuntimeKeyIsValid() && !tile->picture)
        _asset->Load(tile->asset);
    else
        _asset->Unload();
    // The loaded image fades just as the picture does.
    _asset->SetColor(_picture->GetColor());
    // As with the asset, a model left from the former tile has to go when this one has none.
    if (tile->model)
        _contentView->Init(*tile->model, VisualDataType::Reward, UsageContext::UI_RewardView);
    else
        _contentView->Cleanup();
    _edge->SetColor(tile->color);
    _nameLabel->SetText(tile->name);
    _valueLabel->SetText(tile->value);
    _chosenMark->SetActive(tile->isChosen);
    _alert->SetActive(tile->hasAlert);
}

// Releases the loaded image and the model; labels and colours are simply overwritten by the next
// SetData.
void ProfileTileView::Cleanup() {
    _asset->Unload();
    _contentView->Cleanup();
}

void ProfileScrollItemView::Cleanup() {
    for (const auto* views : {&_tiles, &_countryViews})
        for (ProfileTileView* tile : *views)
            tile->Cleanup();
}

void ProfileScrollItemView::OnDataSet(const ProfileTileRow* row) {
    // A row of countries has to fit its views; an empty or too long one is logged and not drawn.
    // Rows() must therefore not put more tiles into it than there are country views.
    if (row->isOfCountries && (row->tiles.empty() || row->tiles.size() > _countryViews.size()))
        return Engine::Log::Error("Invalid number of countries for one element");
    // Each view gets its tile or null, so nothing of a former row remains. With 3 tiles and 8
    // views, the views from index 3 to 7 are hidden.
    const auto show = [row](const std::vector<ProfileTileView*>& views, bool isShown) {
        for (std::size_t i = 0; i < views.size(); ++i)
            views[i]->SetData(isShown && i < row->tiles.size() ? &row->tiles[i] : nullptr);
    };
    // Both sets are gone through for either kind of row: the one that isn't wanted gets only nulls
    // and disappears.
    show(_tiles, !row->isOfCountries);
    show(_countryViews, row->isOfCountries);
}

void ProfileCategoryScrollItemView::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void ProfileCategoryScrollItemView::EnableGlowEffect() {
    *isGlowEffectEnabled = true;
}

void ProfileCategoryScrollItemView::Glow() {
    // Put on at once and then hidden in the usual way, so that it flashes up and goes.
    _glowEffectGroup->Show(Fade::None);
    _glowEffectGroup->Hide();
}

// Only the season card changes without new data, as its remaining time runs down.
void ProfileCategoryScrollItemView::UpdateView() {
    if (!_isSeason)
        return;
    _unitLabel->SetText(SeasonText());
    // The exchange stands last on purpose: the request is used up only when the canvas is on and
    // the UI isn't busy. Otherwise it waits for a later update.
    if (CanvasEnabled() && !UIManager::Instance()->IsBusy() && std::exchange(*isGlowEffectEnabled, false))
        Glow();
}

// Starts with the icon, name and unit that the card brings along; each type then replaces what it
// knows better. The labels are written together at the end, so a reused view keeps nothing of its
// former card.
void ProfileCategoryScrollItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const ItemData& card = *record.As<const ItemData>();
    // Remembered because UpdateView has no record to ask.
    _isSeason = card.type == Type::Season;
    Account& account = Account::Instance();
    Engine::Sprite* icon = card.icon;
    std::string count, name = TextsManager::GetText(card.name), unit = TextsManager::GetText(card.unitName);
    bool hasAlert = false;
    switch (card.type) {
    case Type::GameProgress: {
        // Won matches in whole percent: 3 of 4 give 75. Without a match it is 0 and nothing is
        // divided.
        const int matches = account.MatchesCount();
        count = Percent(Engine::Format(
            "{0:0}", matches > 0 ? 100.0f * static_cast<float>(account.WinsCount()) / static_cast<float>(matches) : 0));
        break;
    }
    case Type::Valor:
        icon = PlayerProgressionConfig::Instance().GetDivisionIconSet(account.Rating()).Icon();
        count = UIConfig::FormatValueWithCurrencyDelimiter(account.Rating());
        break;
    case Type::Domination:
        // Without weapon images there is no best weapon to choose, and the card's own icon stays.
        if (!card.weaponImages.empty())
            icon = ProfileInfoTab::ProfileInfoBestWeaponData::Best(card.weaponImages).weaponClassSprite;
        // No deaths count as one, so KillsPerDeath is never handed a zero.
        count =
            TextsManager::Format("{0:0.00}", KillsPerDeath(account.TotalKills(), std::max(account.TotalDeaths(), 1)));
        break;
    case Type::Avatars:
        if (const auto* avatar = AvatarIdExtensions::GetDataOrDefault(account.AvatarCurrent()))
            icon = avatar->Icon();
        // The same number as that of the unfaded tiles in Avatars(), which leaves out only locked
        // ones.
        count = std::to_string(std::ranges::count_if(AvatarsDataCollection::Instance().GetItems(),
                                                     [](const AvatarData* avatar) { return IsAvailable(*avatar); }));
        hasAlert = AlertManager::HasAlertsOfType(AvatarAlert::StaticType);
        // This glow follows directly from the account and doesn't touch the season's request.
        if (account.WasAvatarJustChanged())
            Glow();
        break;
    case Type::PatchGroups:
        // Cards() sets badges for each card of this type, so it isn't tested here.
        icon = card.badges->icon;
        count = UIConfig::FormatValueWithCurrencyDelimiter(account.GetPatchesCountInGroup(card.badges->PatchGroupId()));
        hasAlert = account.HasNewPatches(card.badges->PatchGroupId());
        // Has to come before unit is replaced: the name takes in the group's own unit, and the
        // label below the number then says that they are owned.
        name = Named(unit, name); // the number isn't that of what they are for
        unit = TextsManager::GetText("profile_unit_owned");
        break;
    case Type::PlayerName: {
        count = ClansConfig::FixString(account.Name());
        const int price = AccountLimitationsConfig::Instance().GetChangeNamePrice(account.ChangeNamePenalty());
        // The price appears once the name has been changed at least one time; until then the
        // card's own text stays.
        if (account.NameChanges() > 0)
            unit = TextsManager::GetTextFormat("profile_unit_name_8", UIConfig::FormatHardCurrency(price));
        break;
    }
    case Type::Country:
        // Who has no country yet gets the flag of the NoCountry entry. A code that isn't found
        // leaves the card's icon.
        if (const auto* country = CountryCodes::Instance().FindByCode(
                account.CountryCode().empty() ? CountryCodes::NoCountry : account.CountryCode()))
            icon = country->flagSprite;
        count = CountryCodes::Instance().GetName(account.CountryCode());
        break;
    case Type::Season:
        count = std::to_string(SeasonConfig::Instance().GetRewardsCount(account.Rating()));
        // The same text that UpdateView keeps fresh afterwards.
        unit = SeasonText();
        break;
    case Type::PublicId:
        count = account.PublicId();
        break;
    }
    _nameLabel->SetText(name);
    _icon->Show(icon);
    _countLabel->SetText(count);
    _unitLabel->SetText(unit);
    _alert->SetActive(hasAlert);
}

void ProfileScreenTab::Init(AbstractScreen& parentScreen) {
    _cardsContent->onClick.Add(this, [this](int index, int) { OnCardClick(index); });
}

void ProfileScreenTab::Enable(const EnableSate& state) {
    // The lists are filled first, so that there is something to scroll to.
    HandleDataChanged();
    // Who comes back finds both lists where he left them.
    if (state.isReturn)
        return;
    _cardsContent->ScrollTo(_openCard, true, true, true);
    _tilesContent->ResetPosition();
}

void ProfileScreenTab::Disable() {
    // Leaving the tab counts as having seen the new avatars, just as leaving their card does.
    ForgetNewAvatars();
    _cardsContent->Cleanup();
    _tilesContent->Cleanup();
}

void ProfileScreenTab::UpdateTab() {
    _cardsContent->UpdateContent();
    _tilesContent->UpdateContent();
    // Done at each update, because scrolling gives the views other indices. The cast requires that
    // this list holds nothing but category cards.
    for (InfiniteScrollContent::ItemView* view : _cardsContent->Items())
        static_cast<ProfileCategoryScrollItemView*>(view)->SetOpen(view->DataIndex == _openCard);
}

void ProfileScreenTab::OnAlertsChanged() {
    HandleDataChanged();
}

void ProfileScreenTab::OnDataChanged() {
    // Nothing is built while the tab is off; Enable asks for the data again.
    if (!Enabled())
        return;
    // The index of the open card can shift when cards come or go: if one is added at 2, the card
    // at 5 is now at 6. So it is looked for by what it is. The type alone wouldn't do, as all
    // groups of badges share one. If it is gone, the first card opens.
    const std::vector<Card> before = std::exchange(_cards, Cards());
    if (!before.empty()) {
        const Card& open = before[_openCard];
        const auto same = std::ranges::find_if(
            _cards, [&](const Card& card) { return card.type == open.type && card.badges == open.badges; });
        _openCard = same == _cards.end() ? 0 : static_cast<int>(same - _cards.begin());
    }
    _cardsContent->SetData(_cards, false);
    // Comes after _openCard was corrected, and needs at least one card to be there.
    _tilesContent->SetData(Rows(_cards[_openCard]), false);
}

// Cuts the tiles into rows in the order in which they come. 20 avatars give rows of 8, 8 and 4,
// and the last is filled up to 8 with empty places.
std::vector<ProfileTileRow> ProfileScreenTab::Rows(const Card& card) const {
    using Type = ProfileCategoryScrollItemView::Type;
    const std::size_t tilesInRow = card.type == Type::Country ? 3 : 8;
    std::vector<ProfileTileRow> rows;
    for (const ProfileTile& tile : TilesOf(card)) {
        // A row is begun only when a tile is waiting for it, so there are no empty rows, not even
        // after exactly 8 tiles.
        if (rows.empty() || rows.back().tiles.size() == tilesInRow)
            rows.push_back({.isOfCountries = card.type == Type::Country});
        rows.back().tiles.push_back(tile);
    }
    // The test for emptiness is needed as there would be no last row to fill. A full one isn't
    // changed.
    if (card.type == Type::Avatars && !rows.empty())
        rows.back().tiles.resize(tilesInRow, {.isPlace = true});
    return rows;
}

// Each group of badges has a card of its own, in the place of all.
std::vector<ProfileScreenTab::Card> ProfileScreenTab::Cards() const {
    using Type = ProfileCategoryScrollItemView::Type;
    std::vector<Card> cards;
    for (const Card& category : _categories) {
        // Without a public id there is nothing to show or copy, so the card is left out until the
        // account has one.
        if (category.type == Type::PublicId && Account::Instance().PublicId().empty())
            continue;
        if (category.type != Type::PatchGroups) {
            cards.push_back(category);
            continue;
        }
        // Hidden groups get no card. The icon isn't set here, since the view takes it from the
        // group.
        for (const PatchGroupData* group : PatchGroupsDataCollection::Instance().GetItems())
            if (!group->hidden)
                cards.push_back(
                    {.type = Type::PatchGroups, .name = group->name, .unitName = group->unit, .badges = group});
    }
    return cards;
}

void ProfileScreenTab::OnCardClick(int index) {
    using Type = ProfileCategoryScrollItemView::Type;
    // Asked before _openCard changes: it is about the card being left. Pressing the open avatars
    // card again clears the marks too.
    if (_cards[_openCard].type == Type::Avatars)
        ForgetNewAvatars();
    // Set before the rebuild, which picks the tiles by it.
    _openCard = index;
    HandleDataChanged();
    // The position belonged to the tiles of the card before.
    _tilesContent->ResetPosition();
    const Type type = _cards[index].type;
    // These two cards also do something when pressed: one asks for a new name, the other copies
    // the id.
    if (type == Type::PlayerName)
        PopupMessages().ShowChangeNameDialogMessage();
    if (type == Type::PublicId)
        ProfileInfoTab::CopyPublicId();
}

void ProfileScreenTab::ForgetNewAvatars() {
    AlertManager::DeactivateAlerts<AvatarAlert>();
}

// Avatars, countries and the season have builders of their own. Other cards gather up to three
// kinds of tiles in this order: divisions, figures, badges.
std::vector<ProfileTile> ProfileScreenTab::TilesOf(const Card& card) const {
    using Type = ProfileCategoryScrollItemView::Type;
    std::vector<ProfileTile> tiles;
    if (card.type == Type::Avatars)
        return Avatars();
    if (card.type == Type::Country)
        return Countries();
    if (card.type == Type::Season)
        return SeasonRewards();
    // The upper rating belongs to the next division, hence the 1 taken off: from 1000 to below
    // 2000 ends at 1999. A cup is open above. The current division is known by its address, so the
    // loop must go by reference; a copy would never match.
    if (card.type == Type::Valor)
        for (const auto& division : PlayerProgressionConfig::Instance().divisionSets)
            tiles.push_back(
                {.picture = division.Icon(),
                 .name = TextsManager::GetText(division.name),
                 .value = Engine::Format(
                     "{0} - {1}", UIConfig::FormatValueWithCurrencyDelimiter(division.lowerRatingLevel),
                     division.isCup ? "…" : UIConfig::FormatValueWithCurrencyDelimiter(division.upperRatingLevel - 1)),
                 .isChosen = &division ==
                             &PlayerProgressionConfig::Instance().GetDivisionIconSet(Account::Instance().Rating())});
    // The figures are put on the card in advance; only their text is made here.
    for (const ProfileFigure& figure : card.items)
        tiles.push_back({.name = TextsManager::GetText(figure.localizationKey), .value = figure.Text()});
    if (!card.badges)
        return tiles;
    std::vector<PatchData*> badges = PatchesDataCollection::Instance().GetItems(card.badges->PatchGroupId());
    // Badges of one counter stand together. The id settles the order within it, which the sort
    // alone wouldn't keep.
    std::ranges::sort(badges, {}, [](const PatchData* badge) { return std::pair(badge->counterId, badge->id); });
    for (const PatchData* badge : badges) {
        const int count = Account::Instance().GetPatchesCount(badge->PatchId());
        // A badge he has none of is faded but can still be pressed, to read what it is for.
        // Explain returns something to call, hence the second brackets.
        tiles.push_back({.picture = badge->PatchIcon(),
                         .name = TextsManager::GetText(badge->name),
                         .value = UIConfig::FormatValueWithCurrencyDelimiter(count),
                         .isFaded = count == 0,
                         .hasAlert = Account::Instance().IsNewPatch(badge->PatchId()),
                         .onClick = [badge] {
                             Explain(badge->description)();
                         }});
    }
    return tiles;
}

// What the player can wear comes first, then what he is near to.
std::vector<ProfileTile> ProfileScreenTab::Avatars() {
    const Account& account = Account::Instance();
    std::vector<const AvatarData*> avatars;
    // Some avatars stay secret while locked; they turn up once they are available.
    for (const AvatarData* avatar : AvatarsDataCollection::Instance().GetItems())
        if (!avatar->hideIfLocked || IsAvailable(*avatar))
            avatars.push_back(avatar);
    // Smaller tuples come first, so false puts the available ones ahead and the minus signs turn
    // rarity and shards around. Among locked ones of the same rarity, 30 shards (-30) stand before
    // 10 (-10). For available ones shards count as 0, and the id decides.
    std::ranges::sort(avatars, {}, [&](const AvatarData* avatar) {
        const bool isLocked = !IsAvailable(*avatar);
        return std::tuple(isLocked, -static_cast<int>(avatar->rarity),
                          isLocked ? -account.GetAvatarShards(avatar->AvatarId()) : 0, avatar->id);
    });
    std::vector<ProfileTile> tiles;
    for (const AvatarData* avatar : avatars) {
        const bool isLocked = !IsAvailable(*avatar);
        const UIConfig::RarityColorSet& look = UIConfig::Instance().GetRarityColorSet(avatar->rarity);
        std::string value;
        // Locked ones show the shards collected out of those required, as in 30/50 with the sign
        // after it. One lent by the clan says so, and others have no text. A lent one is never
        // locked, so the order of the tests hides nothing.
        if (isLocked)
            value = Engine::Format("{0}/{1}{2}", account.GetAvatarShards(avatar->AvatarId()), avatar->requiredShards,
                                   UIConfig::Instance().gearCurrencySign);
        else if (Clan::Instance().LendsAvatar(avatar->AvatarId()))
            value =
                TextsManager::GetText(UIConfig::Instance().GetRarityColorSet(Meta::ItemRarity::Clan).localizationKey);
        tiles.push_back({.picture = avatar->Icon(),
                         .value = value,
                         .color = look.color,
                         .isFaded = isLocked,
                         .isChosen = avatar->AvatarId() == account.AvatarCurrent(),
                         .hasAlert = AlertManager::HasAlert<AvatarAlert>(avatar->AvatarId()),
                         .onClick = [avatar] {
                             ChangeAvatarPopup::Choose(*avatar);
                         }});
    }
    return tiles;
}

std::vector<ProfileTile> ProfileScreenTab::Countries() {
    std::vector<ProfileTile> tiles;
    // The player's own code goes in, and the entry that comes back as local is the one marked.
    for (const CountryData& country : CountryCodes::Instance().GetCountryData(Account::Instance().CountryCode()))
        tiles.push_back({.picture = country.flag,
                         .name = country.name,
                         .isChosen = country.isLocal,
                         .onClick = [code = country.countryCode] {
                             ProfileInfoTab::ChangeCountry(code);
                         }});
    return tiles;
}

} // namespace Game::UI
