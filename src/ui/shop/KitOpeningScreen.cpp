/*
 * Shows the contents of a reward box as a row of cards, either after the player was given them or
 * before he buys the kit. A common base keeps the visual, the rewards and the action to go on
 * with, and makes sure that each showing is left once. The opening screen runs a routine that
 * opens the box, flies the cards through the middle, then offers doubling or putting on, and may
 * close by itself. The preview builds its cards from item lists, with chances or as piles. Data
 * has to be set before a screen is enabled, as enabling reads it.
 */
#include "ui/shop/KitOpeningScreen.h"

#include "account/AdsActions.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "meta/messages/EconomyMessages.h"
#include "session/ClientManager.h"
#include "shop/AdvertisingManager.h"
#include "shop/ItemsListExtensions.h"
#include "shop/RewardDoublerSettings.h"
#include "social/InboxMessage.h"
#include "ui/battle/results/Haste.h"
#include "ui/framework/Arrival.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/CharacterAbilitiesView.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitStage.h"
#include "ui/shop/RewardLook.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace Game::UI {

// The times and curves are filled in from the scene, so the values in the header are defaults. The
// two audio players may be absent, and are checked before each use.
REFLECT(AbstractKitScreen, AbstractScreen, FIELD(_continueButton), FIELD(_rewardsScroll), FIELD(_kitStage))
REFLECT(KitOpeningScreen::RaritySound, Engine::NoBase, FIELD(rarity), FIELD(clip))
REFLECT(KitOpeningScreen, AbstractKitScreen, FIELD(_skipAnimationButton), FIELD(_adsButton), FIELD(_adsText),
        FIELD(_equipButton), FIELD(_equipNoteLabel), FIELD(_equippedMark), FIELD(_openLight), FIELD(_occasionLabel),
        FIELD(_gearNote), FIELD(_kitOpenTime), FIELD(_rewardFlyInTime), FIELD(_rewardFlyInCurve),
        FIELD(_rewardStayTime), FIELD(_rewardFlyOutTime), FIELD(_rewardFlyOutCurve), FIELD(_rewardFlyBackTime),
        FIELD(_rewardFlyBackCurve), FIELD(_firstLookTime), FIELD(_stayTime), FIELD(_stayTimeForEach), FIELD(_timeLeft),
        FIELD(_kitOpenAudioPlayer, Engine::MayBeMissing), FIELD(_rewardsAudioPlayer, Engine::MayBeMissing),
        FIELD(_raritySounds))
REFLECT(KitRewardsPreviewScreen, AbstractKitScreen, FIELD(_titleLabel))

// A finish is seen on the weapon that comes with it, if one does.
static void PutFinishesOnTheirWeapon(std::vector<KitReward>& rewards) {
    // The first weapon among the rewards counts. Without one the finish is shown on the weapon
    // that SeenWeapon names. Finishes with a drop chance above zero keep their own weapon, as they
    // are possible prizes and don't come together with that weapon.
    const auto weapon = std::ranges::find(rewards, Meta::KitRewardType::Weapon, &KitReward::type);
    const Data::WeaponId id = weapon == rewards.end() ? CharacterAbilitiesView::SeenWeapon() : weapon->weaponId;
    for (KitReward& reward : rewards)
        if (reward.type == Meta::KitRewardType::WeaponSkin && reward.dropChance <= 0)
            reward.weaponId = id;
}

// The order matters: the finishes are changed in the stored copy, so the caller's rewards stay as
// they were.
void AbstractKitScreen::SetData(const KitOpeningVisual& visual, std::vector<KitReward> rewards,
                                const Engine::Action<>& callback) {
    _kitOpeningData = visual;
    _rewards = std::move(rewards);
    PutFinishesOnTheirWeapon(_rewards);
    _callback = callback;
}

// ShowBox empties the list and hides the button that leads on, while the preview's Enable fills
// the one and shows the other. The enable event therefore has to run before Enable, or the preview
// would stay empty.
void AbstractKitScreen::MandatoryInit() {
    _continueButton->onClick.Add(this, &AbstractKitScreen::Continue);
    OnEnableEvent.Add(this, [this](const EnableSate&) { ShowBox(); });
    OnDisableEvent.Add(this, &AbstractKitScreen::HideBox);
    OnUpdateEvent.Add(this, [this] { _rewardsScroll->UpdateContent(); });
    OnDataChangedEvent.Add(this, [this] { Renew(); });
}

void AbstractKitScreen::ShowBox() {
    // Allows Continue again for this showing. The cards of the last box are taken out here, so
    // that they aren't seen before the new ones are set.
    _continueClicked = false;
    _kitStage->Show(_kitOpeningData);
    _rewardsScroll->SetData(std::vector<ScrollRecord>());
    _rewardsScroll->ResetPosition();
    _continueButton->SetObjectActive(false);
}

void AbstractKitScreen::HideBox() {
    _kitStage->Hide();
    _rewardsScroll->Cleanup();
}

void AbstractKitScreen::ShowRewards() const {
    _rewardsScroll->SetData(_rewards);
}

void AbstractKitScreen::Continue() {
    // A press, the back button, the end of the waiting time and Renew can all lead here. The first
    // one wins, so the action runs once for each showing.
    if (std::exchange(_continueClicked, true))
        return;
    UIManager& manager = *UIManager::Instance();
    if (_callback)
        _callback();
    else
        manager.GoBack(false, true);
    // If neither the action nor the way back has led to another screen, the player would be stuck
    // here with a button that no longer answers.
    if (manager.CurrentScreen() == this)
        GoToStartInstead();
}

namespace {

struct UnseenKits {
    UnseenKits() {
        // The kits belong to the account that got them, so the list and the count in the inbox are
        // dropped together.
        Account::OnPlayerIdChanged().Add([this] { // somebody else plays here now
            open.clear();
            InboxMessage::LeaveNotSeenRewards();
        });
    }

    std::vector<Engine::Action<>> open; // the last one is there, or was when the player had to go
};

constinit const Engine::WorldLocal<UnseenKits> unseenKits;

} // namespace

// Each entry goes with one BeginNotSeenRewards. Open takes the entry from the back and calls
// EndNotSeenRewards, so the two must stay in pairs.
void KitOpeningScreen::AwaitLook(const Engine::Action<>& open) {
    unseenKits->open.push_back(open);
    InboxMessage::BeginNotSeenRewards();
}

bool KitOpeningScreen::TryToShowMissed() {
    std::vector<Engine::Action<>>& kits = unseenKits->open;
    if (kits.empty())
        return false;
    // Brings the oldest kit to the back, where Open removes it once it has been looked at. From A,
    // B, C it makes B, C, A and opens A. If the player is taken away before that, A stays in the
    // list, and the next call opens B, so that one kit can't hold up the others.
    std::ranges::rotate(kits, kits.begin() + 1);
    kits.back()();
    return true;
}

void KitOpeningScreen::SetData(const KitOpeningVisual& visual, const std::vector<KitReward>& rewards,
                               const Engine::Action<>& callback, const RewardDoublerSettings* doubler) {
    // The rewards are combined first, so everything later, from the number of flights to the
    // waiting time, counts the combined cards. The doubler is kept as a pointer and has to live as
    // long as the screen may use it.
    AbstractKitScreen::SetData(visual, GetCombinedRewards(rewards), callback);
    _rewardDoublerSettings = doubler;
    _isDoublingLost = false;
}

void KitOpeningScreen::Init() {
    _skipAnimationButton->onClick.Add(this, &KitOpeningScreen::Skip);
    _adsButton->onClick.Add(this, [this] { Double(); });
    _equipButton->onClick.Add(this, &KitOpeningScreen::Equip);
    // This comes on top of the Continue that the base has added. When the time runs out the
    // routine calls Continue directly, so that alone doesn't count as haste.
    _continueButton->onClick.Add(&Haste::Begin);
}

// After the second box of a match nothing else opens by itself.
static void CountBox() {
    static constinit const Engine::WorldLocal<std::pair<int, int>> boxes; // of the match with that number
    const ClientManager& session = *ClientManager::Instance();
    if (session.State() != ClientManager::ClientState::WatchingGameResult)
        return;
    // The number of finished matches tells one match from the next. When it changes, the count
    // starts again from zero: the first box makes it 1, and the second makes it 2, which is where
    // LeaveAlone is called.
    if (std::exchange(boxes->first, session.FinishedMatchesCount) != session.FinishedMatchesCount)
        boxes->second = 0;
    if (++boxes->second > 1)
        Announcements::LeaveAlone();
}

// The flag and the offers are reset before the routine starts, as Open may call Skip itself, and
// clearing the flag after that would undo it.
void KitOpeningScreen::Enable(const EnableSate& state) {
    CountBox();
    _isAnimationSkipped = false;
    _occasionLabel->SetText(KitOpeningData().occasion);
    _openLight->Hide(Fade::None);
    _gearNote->SetActive(false);
    HideOffers();
    _opening = StartRoutine(Open());
}

// Without this the routine would go on and call Continue for a screen that has been left. If it is
// stopped before the first look is over, the kit stays among the unseen ones.
void KitOpeningScreen::Disable() {
    _opening.Stop();
}

// Between a skip and the moment the continue button appears a press does nothing, so a second
// quick press doesn't lead past cards that were not seen yet.
void KitOpeningScreen::OnBackButtonClicked() {
    if (_continueButton->IsActiveSelf())
        Continue();
    else if (!_isAnimationSkipped)
        Skip();
}

void KitOpeningScreen::Skip() {
    Haste::Begin();
    // The stage gets the time that was left, and the timer becomes zero, which ends the loop in
    // Open. The flag ends the waits between the flights. A second call passes zero to the stage.
    _kitStage->Skip(std::exchange(_kitTimer, 0.0f));
    _isAnimationSkipped = true;
}

// Asks for the flag in each frame, so a skip ends it with the next one. With zero seconds it
// returns without waiting.
Engine::Routine KitOpeningScreen::Wait(float seconds) const {
    for (float left = seconds; left > 0 && !_isAnimationSkipped; left -= Engine::Time::DeltaTime())
        co_await Engine::NextFrame();
}

Engine::Routine KitOpeningScreen::Open() {
    // Read once at the start. A skip during this box begins the haste too, but shortens the
    // waiting time from the next box on.
    const bool isHurried = Haste::IsOn() && GoesOnAlone();
    _skipAnimationButton->SetObjectActive(!isHurried);
    _kitStage->Open();
    if (_kitOpenAudioPlayer)
        _kitOpenAudioPlayer->Play();
    // Has to be set before Skip, which hands this time on to the stage and clears it. A hurried
    // box so passes on the whole opening time and goes straight to its cards.
    _kitTimer = _kitOpenTime;
    if (isHurried)
        Skip();
    for (; _kitTimer > 0; _kitTimer -= Engine::Time::DeltaTime())
        co_await Engine::NextFrame();
    _openLight->Show(FadeUnless(_isAnimationSkipped));

    ShowRewards();
    // Dragging is off while the offsets move the cards, and comes back when they are sent to their
    // places in the row.
    _rewardsScroll->SetIsScrollRectEnabled(false);
    co_await FlyIn();
    // Offset zero is a card's own place in the row. After a skip the cards go there at once.
    // Otherwise they share one flight that grows with their number: three cards take 0.5 * 3 = 1.5
    // seconds with the default. Nothing waits for its end, so the buttons may come while the cards
    // are still moving.
    const int count = static_cast<int>(Rewards().size());
    for (int i = 0; i < count; ++i)
        if (_isAnimationSkipped)
            _rewardsScroll->SetOffset(i, 0);
        else
            _rewardsScroll->SetOffset(i, 0, _rewardFlyBackTime * static_cast<float>(count), _rewardFlyBackCurve);
    _rewardsScroll->SetIsScrollRectEnabled(true);
    // Whoever presses in that moment still means the box, and hasn't seen what was in it.
    co_await Engine::Seconds(_firstLookTime);
    // From here on the kit counts as seen, even if the player is taken away now. The back is where
    // AwaitLook and TryToShowMissed put the kit they are about. The list may be empty, for example
    // when the account has changed meanwhile.
    if (!unseenKits->open.empty()) {
        unseenKits->open.pop_back();
        InboxMessage::EndNotSeenRewards();
    }
    _skipAnimationButton->SetObjectActive(false);
    _continueButton->SetObjectActive(true);
    _gearNote->SetActive(std::ranges::any_of(Rewards(), &IsGear, &KitReward::type));
    ShowOffers();
    _timeLeft->SetObjectActive(GoesOnAlone());
    // With something to double or to put on, or outside of a match's result, the screen stays
    // until the player presses.
    if (!GoesOnAlone())
        co_return;
    // Whoever moves the cards, or looks closer at one, gets the time anew; a press in haste means that he wants on.
    const float time =
        (_stayTime + _stayTimeForEach * static_cast<float>(Rewards().size())) * (isHurried ? _hurriedShare : 1);
    const Engine::RectTransform& cards = *_rewardsScroll->ScrollRect().content;
    // Compares the place of the cards with that of the frame before, so it has to be called in
    // each frame. It stands first in the condition below for that reason, as a popup would
    // otherwise keep it from being called.
    auto isMoving = [&, place = cards.AnchoredPosition()]() mutable {
        const bool isElsewhere = std::exchange(place, cards.AnchoredPosition()) != cards.AnchoredPosition();
        return !isHurried && (isElsewhere || Engine::Input::GetMouseButton(0) || !Engine::Input::Touches().empty());
    };
    // With three cards and the default values this is 4 + 0.7 * 3 = 6.1 seconds, or 3.66 for a
    // hurried box. A popup holds the time at its full length even in haste.
    for (float left = time; left > 0; left -= Engine::Time::DeltaTime()) {
        if (isMoving() || Popups().IsAnyPopupVisible())
            left = time;
        _timeLeft->SetFillAmount(left / time);
        co_await Engine::NextFrame();
    }
    // Leaving the screen stops this routine, so nothing may follow here.
    Continue();
}

// The rarer, the grander.
void KitOpeningScreen::PlayFor(const KitReward& reward) const {
    // A rarity without a clip of its own stays silent, as does a screen without the player.
    const auto sound = std::ranges::find(_raritySounds, RewardLook::Of(reward).rarity, &RaritySound::rarity);
    if (!_rewardsAudioPlayer || sound == _raritySounds.end())
        return;
    _rewardsAudioPlayer->SetupClips({sound->clip});
    _rewardsAudioPlayer->Play();
}

Engine::Routine KitOpeningScreen::FlyIn() {
    // Each card lies a whole view behind the one before it, and the first one's offset moves them all.
    const int count = static_cast<int>(Rewards().size());
    // In a view of 1000 with cards of 200 and a padding of 20, apart is 1220. Together with a card
    // and its padding that makes 1440 from the start of one card to the next, so there is never
    // more than one in view.
    const float view = _rewardsScroll->Viewport().Size().x, card = _rewardsScroll->ItemSize().x;
    const float apart = view + card + _rewardsScroll->Padding();
    for (int i = 0; i < count; ++i)
        _rewardsScroll->SetOffset(i, apart);
    // Puts the cards out of view at once, before the first one begins to fly in.
    _rewardsScroll->UpdateContent();
    // The offset of the first card at which the current one begins just at the right edge of the
    // view.
    float atTheEdge = view - _rewardsScroll->StretchContentValue() / 2 - _rewardsScroll->Margin();
    for (int i = 0; i < count; ++i) {
        // Half a view and half a card back from the edge is the middle: in a view of 1000 a card
        // of 200 then begins at 1000 - 600 = 400.
        _rewardsScroll->SetOffset(0, atTheEdge - (view + card) / 2, _rewardFlyInTime, _rewardFlyInCurve);
        _kitStage->PlayEffect();
        PlayFor(Rewards()[i]);
        co_await Wait(_rewardFlyInTime + _rewardStayTime);
        // The last card stays in the middle, and Open moves the whole row back from there. After a
        // skip the remaining cards get neither effect nor sound.
        if (_isAnimationSkipped || i + 1 == count)
            co_return;
        // One step of 1440 in the example takes the current card out on the left and brings the
        // next one to the right edge, so one movement serves both.
        atTheEdge -= apart + card + _rewardsScroll->Padding();
        _rewardsScroll->SetOffset(0, atTheEdge, _rewardFlyOutTime, _rewardFlyOutCurve);
        co_await Wait(_rewardFlyOutTime);
        if (_isAnimationSkipped)
            co_return;
    }
}

// Nobody has to press for each prize of a match, unless it gives him a choice.
bool KitOpeningScreen::GoesOnAlone() const {
    // An empty box waits for a press. The answer is worked out anew at each call and changes with
    // the offers, for example when doubling is refused.
    return !Rewards().empty() && !CanDouble() && LoadoutEditing::ChooseToPutOn(Rewards()).empty() &&
           ClientManager::Instance()->State() == ClientManager::ClientState::WatchingGameResult;
}

bool KitOpeningScreen::CanDouble() const {
    std::vector<Meta::KitRewardType> types;
    for (const KitReward& reward : Rewards())
        types.push_back(reward.type);
    // Having settings comes before asking them. Some doublers are not for players with an active
    // club pass.
    return AdvertisingManager::IsEnabled() && _rewardDoublerSettings &&
           _rewardDoublerSettings->ContainsAnyKitRewardType(types) &&
           (_rewardDoublerSettings->AllowedOnActiveClubPass() || !Account::Instance().IsClubPassActive());
}

void KitOpeningScreen::HideOffers() {
    // With an empty list OnDataChanged shows neither the button nor the mark, so a change of the
    // account during the opening doesn't bring them up early.
    _equippable.clear();
    _adsText->SetData({}, {});
    _equipButton->SetObjectActive(false);
    _equippedMark->SetActive(false);
}

void KitOpeningScreen::ShowOffers() {
    const bool canDouble = CanDouble();
    const std::vector<KitReward> chosen = LoadoutEditing::ChooseToPutOn(Rewards());
    // Doubling goes first, and putting on is held back while it is possible. The note and the
    // place of the buttons still follow what was chosen. After a refusal this runs again and then
    // offers to put things on.
    _equippable = canDouble ? std::vector<KitReward>() : chosen;
    _adsText->SetData(canDouble ? Utils::StringUtils::ToUpper(_rewardDoublerSettings->Localization()) : std::string(),
                      {});
    _equipButton->SetObjectActive(!_equippable.empty());
    // The button says what it puts on, as not all that is in a box can be, and who gets it.
    const HeroData* hero = LoadoutEditing::WhoGets(chosen);
    // Two things for one hero become "first, second (hero)". Without a hero the brackets are left
    // out, and the names come from the look of the reward.
    std::string note;
    for (const KitReward& thing : chosen) {
        const HeroSkinData* skin = hero ? HeroSkinIdExtensions::GetData(thing.heroSkinId) : nullptr;
        note += (note.empty() ? "" : ", ") + (skin ? TextsManager::GetText(skin->name) : RewardLook::Of(thing).name);
    }
    if (hero)
        note = Engine::Format("{0} ({1})", note, TextsManager::GetText(hero->name));
    _equipNoteLabel->SetText(note);
    // Side by side, or the one in the middle.
    Engine::RectTransform& goOn = *_continueButton->GetComponent<Engine::RectTransform>();
    const Engine::RectTransform& ads = *_adsButton->GetComponent<Engine::RectTransform>();
    // The mirror image of the ad button: if that one lies at -160, this one goes to 160. Its
    // height stays.
    goOn.SetAnchoredPosition({canDouble || !chosen.empty() ? -ads.AnchoredPosition().x : 0, goOn.AnchoredPosition().y});
}

void KitOpeningScreen::Equip() {
    LoadoutEditing::PutOn(_equippable);
}

// The button stays until the server has put on all of it.
void KitOpeningScreen::OnDataChanged() {
    // The list isn't shortened as things are put on. That way an empty one means that nothing was
    // offered, and a full one with nothing left means that all is done.
    const bool isLeft = std::ranges::any_of(_equippable, &LoadoutEditing::CanPutOn);
    _equipButton->SetObjectActive(isLeft);
    _equippedMark->SetActive(!isLeft && !_equippable.empty());
}

void KitOpeningScreen::Double() {
    using Request = Meta::ClaimAdDoubledRewardRequest;
    const auto ask = [this](const auto& done, const auto& failed) {
        // The answer comes later, so both actions are copied. No refusal at this point means that
        // no answer came at all, and the claim is remembered as lost.
        AdsActions::Instance().ClaimAdDoubledRewards(done, [=, this](const Request::Response* refusal) {
            const bool wasLost = std::exchange(_isDoublingLost, !refusal);
            if (refusal) {
                _rewardDoublerSettings = nullptr;
                ShowOffers();
            }
            // A refusal after a lost answer may mean that the first claim went through. The player
            // is then not told that the reward isn't available.
            if (refusal && !wasLost)
                return Say("ad_reward_error_not_available")();
            failed(refusal); // he may have it all the same, and hears so when he asks again
        });
    };
    // The visual and the key are taken now, as the screen may hold another box, or no doubler any
    // more, when the answer comes.
    const auto take = [visual = KitOpeningData(),
                       source = _rewardDoublerSettings->AnalyticsKey()](const Request::Response& response) {
        Utils::Analitycs::RewardAnalytics::LogRewards(response.rewards, source);
        UIManager::Instance()->ActivateKitOpeningScreen(visual, KitRewardExtensions::Convert(response.rewards), {});
    };
    // For a lost claim the advertisement has already been watched, so the claim is repeated
    // without a new one.
    if (_isDoublingLost)
        AdvertisingManager::ClaimAgain<Request>(ask, take);
    else
        AdvertisingManager::ShowRewardedAd<Request>(_rewardDoublerSettings->AnalyticsKey(), ask, take);
}

namespace {

void AddWithChances(const std::vector<Item>& items, float baseChance, std::vector<KitReward>& rewards) {
    float total = 0;
    for (const Item& item : items)
        total += item.IsUseless() ? 0 : item.weight;
    for (const Item& item : items) {
        if (item.IsUseless())
            continue;
        const float chance = item.weight * baseChance / total;
        const ItemsList* inner =
            item.type == Meta::KitRewardType::ItemsList ? KitItemsListIdExtensions::GetData(item.itemsList) : nullptr;
        if (inner) {
            AddWithChances(inner->items, chance, rewards);
        } else {
            rewards.push_back(ItemConvertor::ConvertItemToKitReward(item));
            rewards.back().dropChance = chance * 100;
        }
    }
}

// In the order of the list, but shards of which only the kind is known lie behind the rest, each for itself.
std::vector<KitReward> PilesOf(const std::vector<Item>& items) {
    using enum Meta::KitRewardType;
    std::vector<KitReward> piles, apart;
    for (const Item& item : items) {
        const KitReward reward = ItemConvertor::ConvertItemToKitReward(item);
        if (item.type == WeaponSkinShards || item.type == HeroSkinShards || item.type == AvatarShards ||
            item.type == HeroRarityShards)
            apart.push_back(reward);
        else
            AddToPile(piles, reward);
    }
    // Below zero counts as no chance: the card shows chances above zero.
    for (KitReward& reward : apart)
        reward.dropChance = -1;
    piles.insert(piles.end(), apart.begin(), apart.end());
    return piles;
}

// For what the player has already something else comes.
bool GivesAll(const ItemsList& list, bool withNested) {
    // A result count of zero or less sets no limit. Two out of five items don't give all, five out
    // of five do.
    if ((list.resultCount > 0 && list.resultCount < std::ssize(list.items)) ||
        std::ranges::any_of(list.items, &Item::IsUseless))
        return false;
    // Where inner lists are shown as single cards, what they would give doesn't matter for the
    // title.
    return !withNested || std::ranges::all_of(list.items, [](const Item& item) {
        const ItemsList* inner =
            item.type == Meta::KitRewardType::ItemsList ? KitItemsListIdExtensions::GetData(item.itemsList) : nullptr;
        return !inner || GivesAll(*inner, true);
    });
}

} // namespace

// Must be called before SetData, which takes the source and clears it. A later SetData without a
// new source so isn't tied to an old list.
void KitRewardsPreviewScreen::SetSource(Data::KitItemsListId list, bool withNested) {
    _nextSource = {list, withNested};
}

std::vector<Item> KitRewardsPreviewScreen::WithNested(const std::vector<Item>& items) {
    std::vector<Item> all;
    for (const Item* item : ItemsList::GetAllNestedItems(items))
        all.push_back(*item);
    return all;
}

void KitRewardsPreviewScreen::SetData(const KitOpeningVisual& visual, const std::vector<Item>& items,
                                      const Engine::Action<>& callback, bool useDropChances) {
    _source = std::exchange(_nextSource, {});
    _useDropChances = useDropChances;
    const ItemsList* list = KitItemsListIdExtensions::GetData(_source.list);
    _givesAll = list && !useDropChances && GivesAll(*list, _source.withNested);
    std::vector<KitReward> rewards;
    if (useDropChances)
        AddWithChances(items, 1, rewards);
    else
        rewards = PilesOf(items);
    AbstractKitScreen::SetData(visual, std::move(rewards), callback);
}

void KitRewardsPreviewScreen::Enable(const EnableSate& state) {
    // A single card is certain to come, even where the list itself doesn't promise all.
    _titleLabel->SetText(_givesAll || Rewards().size() == 1 ? "kit_preview_sure_title" : "kit_preview_title");
    ShowRewards();
    _continueButton->SetObjectActive(true);
}

void KitRewardsPreviewScreen::Renew() {
    if (!_source.list.IsValidValue())
        return;
    if (const ItemsList* list = KitItemsListIdExtensions::GetData(_source.list)) {
        // SetData takes its source from here, so without this line the screen would follow changes
        // just once.
        _nextSource = _source;
        // The visual and the action are copied, as SetData writes to the very members they come
        // from. Inner lists are not unfolded when chances are shown, because AddWithChances goes
        // into them itself.
        SetData(KitOpeningVisual(KitOpeningData()),
                _source.withNested && !_useDropChances ? WithNested(list->items) : list->items,
                Engine::Action<>(Callback()), _useDropChances);
        // The screen is already open, so the new cards and the title have to be set by hand.
        if (!Rewards().empty())
            return Enable({});
    }
    Continue(); // there is nothing in it any more
}

} // namespace Game::UI
