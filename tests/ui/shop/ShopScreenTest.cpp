/*
 * Walks a player through the shop's menus and checks three sides of each step: what he reads,
 * which requests the server counted and what the account holds. Most tests open a page with
 * OpenShop, press buttons by their path and read Screen, Popup, Dialog or Texts. The server's
 * record is changed through Served() and shown to the client with Tell(); where a test leaves
 * Tell() out, the client acts on old knowledge. A purchase ends on the screen that opens the box,
 * which has to be seen before the next page is used. The last fixtures run the same menus without
 * a server.
 */
#include "ui/shop/ShopScreen.h"
#include "account/Account.h"
#include "account/KitReward.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/KitOpeningVisual.h"
#include "content/look/UIConfig.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/audio/Ears.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/device/Preferences.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/EventAlerts.h"
#include "progression/EventData.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Goods.h"
#include "session/ClientManager.h"
#include "shop/VipShopData.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Kits.h"
#include "shop/products/ProductPlacement.h"
#include "shop/products/StarterKit.h"
#include "social/FriendRequests.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/Films.h"
#include "ui/ServedMenus.h"
#include "ui/loadout/EquipmentScreen.h"
#include "ui/loadout/IntelsThumbView.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/OperatorsScreen.h"
#include "ui/loadout/TalentsScreen.h"
#include "ui/loadout/WeaponsScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/ContextOffers.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/KitContentItems.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/RewardLook.h"
#include "ui/shop/RewardPopupMessage.h"
#include "ui/shop/ShopCard.h"
#include "ui/social/InboxScreen.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/info/CurrencyInfoLabel.h"
#include "ui/widgets/input/CustomInputField.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"

#include <set>

using namespace Game;
using testing::AllOf, testing::Contains, testing::HasSubstr, testing::IsEmpty, testing::IsSupersetOf, testing::Not,
    testing::StartsWith;

namespace {

// Two views of one player meet here: account is what the client believes, Served() is what the
// server has recorded. A check on account shows that an answer arrived; a check on Served() shows
// what was really booked.
struct ShopScreenTest : ServedMenus {
    // As a button elsewhere leads there.
    void OpenShop(UI::ShopTab tab, int product = -1) {
        UIManager::Instance()->ActivateShopScreen(tab, product, true);
        Settle();
        // A failed ASSERT leaves just this helper, not the test that called it, so the steps after
        // it still run and may fail as well. The open dialog is printed because it often tells why
        // the shop didn't come.
        ASSERT_EQ(Screen(), "ShopScreen") << Dialog();
    }
    // Of cash; who gets it comes next.
    void ChooseGift() {
        // Ends with the list of addressees open and nobody chosen. Whoever is to be on that list
        // from the start must be known to the server before this is called.
        OpenShop(UI::ShopTab::EventKits, 73);
        Click("LanternGifts/Buy");
        Click("400 cash/Buy");
    }
    // What he has once it is doubled.
    std::int64_t TakeFreeCash() {
        // Needs a reward that can be claimed at once and leads straight to the box. It leaves that
        // box open, so that the button which doubles the reward can be pressed next.
        OpenShop(UI::ShopTab::Sales);
        const std::int64_t before = account.SoftCurrency();
        Click("PeriodicReward/Buy");
        Click("KitOpeningScreen/Skip");
        world.Run(0.5);
        // The gain is added once more: after + (after - before). With 1,000 before and 1,200 after
        // the claim it returns 1,400, the balance to expect once the reward has been paid twice.
        return 2 * account.SoftCurrency() - before;
    }
    // Sees the box open, and goes on.
    void TakeRewards(std::string_view back = "ShopScreen") {
        // The box must already be open. If it isn't, SeeRewards doesn't run, and the dialog that
        // stands there instead is printed. The screen to return to is the one from which the
        // purchase began, hence the parameter.
        ASSERT_EQ(Screen(), "KitOpeningScreen") << Dialog();
        SeeRewards();
        EXPECT_EQ(Screen(), back);
    }

    // Bound to the one account of the process, so it shows each change as soon as the client has
    // taken it in, without being fetched again.
    Account& account = Account::Instance();
};

// Ids of product placements. The same number serves to open the shop at a card, to look up its
// configuration and, as a PPID, to count purchases.
constexpr int dockersCrate = 11, captainsCrate = 12;

int PriceOfCrate() {
    // Read from the configuration at each call, so the expected balances follow the price that is
    // configured. The result of GetItem is used at once: the id has to exist and has to be a Kit.
    return ProductPlacementCollection::Instance().GetItem<Kit>(dockersCrate)->SalePrice().Value();
}

TEST_F(ShopScreenTest, AKitIsLookedIntoBoughtAndOpened) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    EXPECT_THAT(Texts("DockersCrate"), Contains("Dockers’ Crate"));
    Click("DockersCrate/Info");
    EXPECT_EQ(Screen(), "KitRewardsPreviewScreen");
    EXPECT_THAT(Texts("Rewards"), Contains("Neon Rain"));
    // Kept so that the same preview can be entered a second time by its node alone. Both ways in
    // must lead back to the shop, or the card's button further down couldn't be pressed.
    const Data::UINavigationNodeId preview = UIManager::Instance()->CurrentState().navigationNodeId;
    Click("KitRewardsPreviewScreen/Continue");
    UIManager::Instance()->ActivateUINode(preview); // by a link
    Settle();
    Click("KitRewardsPreviewScreen/Continue");

    // Taken before the question is answered. The price must be gone as soon as it is confirmed,
    // before the box has been looked at.
    const std::int64_t gold = account.HardCurrency();
    Click("DockersCrate/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("DOCKERS"));
    Click("Body/Confirm");
    EXPECT_EQ(account.HardCurrency(), gold - PriceOfCrate());
    TakeRewards();
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 1);
}

TEST_F(ShopScreenTest, TheTillRingsOnceItIsPaidAndRareThingsSoundGrand) {
    Ears ears;
    // Forgets what was heard before and listens after each step, so the counts belong to this
    // stretch of time alone. Listening once at the end would tell just what can be heard in that
    // moment.
    const auto listen = [&](double seconds) {
        ears.heard.clear();
        for (double left = seconds; left > 0; left -= Engine::World::FixedDeltaTime) {
            world.Step();
            ears.Listen();
        }
    };
    // Opened directly rather than with OpenShop, which would let the page settle before anybody
    // listens. A sound made on arrival would then go unnoticed.
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, dockersCrate, true);
    listen(1);
    EXPECT_FALSE(ears.heard.contains("Tab")) << "nobody has turned a page";
    Click("DockersCrate/Buy");
    ears.Listen();
    // The press alone makes no sound of buying; that waits for the success which the next line
    // reports. No request to the server is needed for it, as the step is called directly.
    EXPECT_FALSE(ears.Hears("Buy"));
    UI::OperationSteps::Succeed(UI::DialogStake::Price, {});
    ears.Listen();
    EXPECT_TRUE(ears.Hears("Buy"));

    // Two rewards of different rank are put into one box, so that each has to bring its own sound.
    // With two alike, a single sound for the whole box couldn't be told from the right one.
    Meta::KitReward gold, skin;
    gold.type = Meta::KitRewardType::HardCurrency;
    gold.amount = 4;
    skin.type = Meta::KitRewardType::HeroSkin;
    skin.heroSkinId = Data::HeroSkinId(12); // a legendary one
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {KitReward(gold), KitReward(skin)}, {});
    listen(6);
    // Exactly one of each: a sound that was started again in a later step would be counted twice.
    // The sum below can only be zero if none of the three other ranks was heard.
    EXPECT_EQ(ears.heard["RewardCommon"], 1);
    EXPECT_EQ(ears.heard["RewardLegendary"], 1);
    EXPECT_EQ(ears.heard["RewardEpic"] + ears.heard["RewardRare"] + ears.heard["RewardUncommon"], 0);
}

TEST_F(ShopScreenTest, QuickPressesBuyOnce) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    const std::int64_t gold = account.HardCurrency();
    // Three presses in a row on the card and three on the confirmation. One price, one request
    // and, once the box is closed, no second question must be what remains of them.
    Click("DockersCrate/Buy", 3);
    Click("Body/Confirm", 3);
    EXPECT_EQ(account.HardCurrency(), gold - PriceOfCrate());
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 1);
    TakeRewards();
    EXPECT_EQ(Dialog(), "");
}

TEST_F(ShopScreenTest, WhoDoesNotSkipSeesEachThingByItself) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    Click("DockersCrate/Buy");
    Click("Body/Confirm");
    ASSERT_EQ(Screen(), "KitOpeningScreen");
    // Each distinct state of the list is kept once, however many samples show it. About 40 samples
    // are taken in 8 seconds; more than five different ones mean that the things came one by one.
    // If all appeared together, the set would stay small.
    std::set<std::vector<std::string>> seen;
    for (double time = 0; time < 8; time += 0.2) {
        world.Run(0.2);
        seen.insert(Texts("Rewards"));
        Shoot();
    }
    EXPECT_GT(seen.size(), 5) << "one after the other";
    Click("KitOpeningScreen/Continue");
    EXPECT_EQ(Screen(), "ShopScreen");
}

TEST_F(ShopScreenTest, TheBackKeyShowsAllThatIsInABoxAndThenLeadsBack) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    Click("DockersCrate/Buy");
    Click("Body/Confirm");
    ASSERT_EQ(Screen(), "KitOpeningScreen");
    // The first press reveals what is in the box. The second follows at once and must not close
    // it, since nobody could have read anything yet. After half a second the third press is taken
    // as meant and leads back.
    Press(Engine::Key::Escape);
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "KitOpeningScreen") << "who presses in a hurry sees it, too";
    EXPECT_THAT(Texts("Rewards"), Not(IsEmpty()));
    world.Run(0.5);
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "ShopScreen");
}

TEST_F(ShopScreenTest, WhoLostTheConnectionDoesNotStayBeforeTheBox) {
    UIManager::Instance()->ActivateInboxMessagesScreen(); // it needs the server
    Settle();
    // Laid over a screen that can't live without the server. When the box is closed after the line
    // broke, the way back to the inbox is barred, and the start screen has to take its place.
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {}, {});
    Settle();
    LoseConnection(*this);
    Click("KitOpeningScreen/Continue");
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(ShopScreenTest, AWeaponShowsItsNumbersBesideItsPrice) {
    OpenShop(UI::ShopTab::Sales, 9150);
    EXPECT_THAT(Texts("Lamplighter"), Contains("Range"));
    KitReward weapon;
    weapon.type = Meta::KitRewardType::Weapon;
    weapon.weaponId = Data::WeaponId(49);
    // The loadout's colour is the measure for two others, that of the bare reward and that of the
    // card's border. The same weapon must not change its colour between the shop and the loadout.
    const Engine::Color color = UI::LoadoutLook::Of(*WeaponIdExtensions::GetData(weapon.weaponId)).color;
    EXPECT_EQ(UI::RewardLook::Of(weapon).color, color) << "as it comes";
    EXPECT_EQ(ProductPlacementCollection::Instance().GetItem<Kit>(9150)->BorderColor(), color) << "on its card";
    Click("Lamplighter/Buy");
    Click("Body/Confirm");
    TakeRewards();
    // Read from the weapon's own account data rather than from the box, so it shows that the
    // weapon can be used and wasn't merely pictured.
    EXPECT_TRUE(WeaponIdExtensions::GetData(Data::WeaponId(49))->ActualAccountData().isUnlocked);
}

TEST_F(ShopScreenTest, QuestionsShowThingsAndThenAProduct) {
    Open<UI::WeaponsScreen>();
    Click("WeaponsScreen/Upgrade");
    Press(Engine::Key::Escape);
    OpenShop(UI::ShopTab::Sales, 9150);
    EXPECT_THAT(Texts("Lamplighter"), Contains(HasSubstr("1,200"))) << "written as all figures are";
    Click("Lamplighter/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("LAMPLIGHTER"));
    Press(Engine::Key::Escape);
    OpenShop(UI::ShopTab::EventCurrency);
    Click("LanternsForGold/Buy");
    EXPECT_THAT(Texts("Body/Thing"), Not(Contains(HasSubstr("100")))) << "the small picture would cut it in two";
    // Goes through the configured products without opening their pages, so a product that isn't on
    // sale at the moment is checked as well. A new one without any picture fails here by its name.
    for (ProductPlacement* product : ProductPlacementCollection::Instance().GetItems<ProductPlacement>()) {
        const UI::ShopCard card = UI::ShopCard::Of(*product, UI::VisualDataType::Reward);
        // One source of a picture is enough: a thing, a portrait, a picture that can be loaded or
        // the content itself.
        EXPECT_TRUE(card.thing || card.portrait || card.picture.RuntimeKeyIsValid() || !card.content.elements.empty())
            << product->name << " has no picture";
        // Read it as a condition: a card that is enabled and shows a profit needs a badge. Those
        // that show none, or are switched off, pass without one.
        EXPECT_TRUE(card.saleBadge || !card.sale.showProfit || !product->Enabled())
            << product->name << " doesn't say how much it saves";
    }
    // Stands last so that it covers the whole walk: the questions, the pictures and each card that
    // was built. An error logged on the way fails the test even where nothing could be seen of it.
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(ShopScreenTest, ATauntIsSeenBeforeItIsEarned) {
    OpenShop(UI::ShopTab::EventKits);
    // The look is opened from inside the card's content, not by its buy button, and needs neither
    // a purchase nor the progress that the card asks for.
    Click("LanternThanks/Content/Look");
    EXPECT_EQ(Popup(), "OperatorPopup");
}

TEST_F(ShopScreenTest, OfSomeThingsThePlayerChoosesHowMany) {
    OpenShop(UI::ShopTab::Sales, captainsCrate);
    Click("CaptainsCrate/Buy");
    EXPECT_THAT(Texts("Choices"), Contains("5 × CAPTAIN’S CRATE"));
    // Pressing the open tab again folds the choices away, so the card has to be pressed once more
    // before an amount can be picked.
    Click("Tabs/Offers");
    EXPECT_THAT(Texts("Choices"), IsEmpty()) << "the tab that is open leads back to all its cards";
    Click("CaptainsCrate/Buy");
    Click("5 × CAPTAIN’S CRATE/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("5"));
    Click("Body/Confirm");
    TakeRewards();
    // An amount out of several travels in a request of its own kind. Counting BuyKitRequest, as
    // for the single crate, would find nothing here.
    EXPECT_EQ(server.Count<Meta::BuyKitSetRequest>(), 1);
}

TEST_F(ShopScreenTest, WhoGoesOnNeedNotWaitForACardThatUnfolds) {
    OpenShop(UI::ShopTab::Sales, captainsCrate);
    Click("CaptainsCrate/Buy");
    Click("CaptainsCrate/Buy"); // and the mouse is still there
    // The mouse still rests on the button, so this third press unfolds the choices again. Down and
    // up get one step each to be noticed, and nothing settles in between: the card must still be
    // moving when Escape comes.
    for (const bool isDown : {true, false}) {
        Engine::Input::TellMouseButton(0, isDown);
        world.Step();
    }
    world.Run(0.2);
    // Makes sure that the interface is really busy. If the unfolding were already over, the Escape
    // below would prove nothing about being in a hurry.
    ASSERT_TRUE(UIManager::Instance()->IsBusy());
    for (const bool isDown : {true, false}) {
        Engine::Input::TellKey(Engine::Key::Escape, isDown);
        world.Step();
    }
    Settle();
    EXPECT_THAT(Texts("Choices"), IsEmpty());
}

TEST_F(ShopScreenTest, TheHintBesideThemLeavesRoomForLargeBalances) {
    // Balances with many digits make the labels wide, which is the hard case for the hint beside
    // them. They are told before any screen opens, so the first layout has to cope with them
    // already.
    Served().softCurrency = Served().hardCurrency = 1'234'567;
    Served().eventCurrency = 12'345;
    Served().vipShops.front().vipCurrency = 1'234;
    Tell();
    // Turns one side of a rectangle into a place in the world, so that elements under different
    // parents can be compared. With rect.x at -50 and a width of 100, side 0 gives -50 and side 1
    // gives 50, before the transform is applied.
    const auto edgeOf = [](const Engine::Transform& place, float side) { // 0: the left one
        const Engine::Rect rect = place.GetComponent<Engine::RectTransform>()->GetRect();
        return place.TransformPoint({rect.x + side * rect.width, 0, 0}).x;
    };
    // Looks up the current screen at each call, so the same check serves the shop and the
    // equipment screen. Both need children named Balances and ForBots.
    const auto expectRoom = [&] {
        const Engine::Transform& screen = UIManager::Instance()->CurrentScreen()->GetTransform();
        for (const auto* balance :
             screen.Find("Balances")->GetSceneObject().GetComponentsInChildren<UI::CurrencyInfoLabel>())
            EXPECT_GE(edgeOf(balance->GetTransform(), 0), edgeOf(*screen.Find("ForBots"), 1)) << Screen();
    };
    OpenShop(UI::ShopTab::Sales);
    expectRoom();
    Open<UI::EquipmentScreen>();
    expectRoom();
}

TEST_F(ShopScreenTest, ChoicesStayBesideTheirCardWhereverItGoes) {
    OpenShop(UI::ShopTab::Sales, captainsCrate);
    Click("CaptainsCrate/Buy");
    // Moves the list while the choices are unfolded. They have to go along with their card; if
    // they stayed, their texts would come to lie over those of other cards.
    Click("Cards/NewsBefore");
    EXPECT_THAT(TouchingTexts(), IsEmpty());

    OpenShop(UI::ShopTab::Shards, 2);
    Click("HeroShards/Buy");
    const std::size_t before = Texts("Cards").size();
    Goods::Of(Served().heroes, Data::HeroId(4)).level = 50; // so there are no shards for him any more
    Tell();
    // Shows that cards really left the list. Without this the check below would pass just as well
    // if nothing had moved at all.
    ASSERT_LT(Texts("Cards").size(), before);
    EXPECT_THAT(TouchingTexts(), IsEmpty());

    // A card before it goes, as its reward was claimed on another device.
    OpenShop(UI::ShopTab::Sales, captainsCrate);
    Click("CaptainsCrate/Buy");
    // The reward's card stands before the crate, so its going and its return both shift the crate.
    // The choices must stay open through both, and still fold when their own card is pressed.
    Served().claimedPeriodicRewards = 20;
    Served().secondsUntilPeriodicReward = 5000;
    Tell();
    EXPECT_THAT(TouchingTexts(), IsEmpty());
    EXPECT_THAT(Texts("Choices"), Contains("5 × CAPTAIN’S CRATE"));
    Served().claimedPeriodicRewards = 0; // and comes again
    Served().secondsUntilPeriodicReward = 0;
    Tell();
    EXPECT_THAT(Texts("Choices"), Contains("5 × CAPTAIN’S CRATE"));
    Click("CaptainsCrate/Buy");
    EXPECT_THAT(Texts("Choices"), IsEmpty());
}

TEST_F(ShopScreenTest, OneCardAfterTheOtherShowsWhatItHas) {
    OpenShop(UI::ShopTab::EventKits, 74);
    Click("LanternGifts/Buy");
    // The amount is followed by its word. A figure that runs straight into a closing tag, as in
    // 400<, would leave the player guessing what he gets.
    EXPECT_THAT(Texts("Choices"), Contains(AllOf(HasSubstr("400 cash"), Not(HasSubstr("400<")))));
    // One list of choices is open at a time: this press replaces what the first card unfolded, and
    // the next press on the same card folds it for good.
    Click("LanternStall/Buy");
    EXPECT_THAT(Texts("Choices"), AllOf(Contains(HasSubstr("3 lanterns")), Not(Contains(HasSubstr("400 cash")))));
    Click("LanternStall/Buy");
    EXPECT_THAT(Texts("Choices"), IsEmpty());
}

TEST_F(ShopScreenTest, AStarterKitIsFilledByThePlayer) {
    // The grade 77 is a mark that nothing else on the page carries. If the popup mixed the
    // player's own frames with those on offer, that number would give it away further down.
    Served().avatarFrames = {{.id = Data::AvatarFrameDataId(1), .level = 3, .grade = 77}};
    Tell();
    OpenShop(UI::ShopTab::Sales, 14);
    EXPECT_THAT(Texts("NewWeapon"), Contains(AllOf(HasSubstr("2,400"), HasSubstr(">50<")))) << "no further weapons";
    auto& kit = *ProductPlacementCollection::Instance().GetItem<StarterKit>(14);
    const auto card = UI::ShopCard::Of(kit, UI::VisualDataType::Kit).content.elements;
    // Finds the first element of the given type by comparing one member. The assertion after it
    // has to come before the iterator is read, as a card without a weapon would yield end().
    const auto pictured = std::ranges::find(card, UI::VisualElementType::Weapon, &UI::VisualData::Element::type);
    ASSERT_NE(pictured, card.end());
    // Picture and popup draw on the same choice: the finish on the card must be the one that
    // ShownContent names, or the player would open the kit and find another.
    EXPECT_EQ(pictured->weaponSkinId, kit.ShownContent().weaponSkin->WeaponSkinId());
    Click("NewWeapon/Buy");
    EXPECT_THAT(Texts("StarterKitPopup"), Contains(HasSubstr("alone is sold for cash"))) << "what the gold is for";
    EXPECT_THAT(Texts("StarterKitPopup"), Not(Contains("77"))) << "his own frame isn't on offer";
    Click("Weapon/Info");
    ASSERT_FALSE(Texts("Right/Weapon/Name").empty());
    EXPECT_THAT(Texts("EquipmentPopup"), IsSupersetOf({Texts("Right/Weapon/Name").front(), Texts("Use").front()}));
    world.Run(1);
    const auto& closeLook = Engine::Scenes::FindObjects<UI::EquipmentRendererPopup>().at(0)->GetSceneObject();
    // The cast isn't checked at run time. It relies on this popup showing its weapon through a
    // render texture; the assertion below covers an absent picture and one that hasn't been drawn
    // yet.
    const auto* picture =
        static_cast<const Engine::RenderTexture*>(closeLook.GetComponentInChildren<Engine::RawImage>()->GetTexture());
    ASSERT_TRUE(picture && picture->Drawn());
    EXPECT_TRUE(std::ranges::any_of(picture->Drawn()->solids, [](const auto& solid) { return solid.surface; }))
        << "in the finish that comes with it";
    Click("EquipmentPopup/Body/Close");
    // Taken once and kept. The kit's own list changes as weapons are received, but places in this
    // copy go on meaning the same weapons until the end of the test.
    const auto weapons = kit.GetWeaponsByGrade();
    const std::string last = weapons.back()->GetFullFormattedName(false);
    // Turns the pages until the best weapon shows, at most one press less than there are weapons:
    // with five, four presses. The bound ends the loop even if the name never comes, and the next
    // check then fails.
    for (std::size_t i = 1; i < weapons.size() && Texts("Right/Weapon/Name").front() != last; ++i)
        Click("Weapon/Next");
    EXPECT_THAT(Texts("Right/Weapon/Use"), Contains(HasSubstr("hold fire"))) << last;
    // Another weapon of the list arrives while the last is chosen. It needs at least three
    // weapons, since with two this would be the chosen one itself and the choice couldn't stay.
    Goods::Weapon(Served(), weapons.at(1)->WeaponId()).level = 1;
    Tell();
    EXPECT_EQ(Texts("Right/Weapon/Name").front(), last) << "he has got another one elsewhere";
    // Changes the live record first and then lets the configuration move, which makes the open
    // popup read it again. The price must follow, while the weapon that the player picked stays
    // picked.
    Engine::FromJson(Engine::Json::Parse(R"({ "_salePrice": { "_value": 150 } })"), kit);
    MoveConfiguration(); // newer configuration sells it for less
    EXPECT_THAT(Texts("StarterKitPopup"), AllOf(Contains(HasSubstr("150")), Contains(last)));
    Click("StarterKitPopup/Buy");
    EXPECT_THAT(Dialog(), HasSubstr(Utils::StringUtils::ToUpper(last)));
    // Views that are switched off still exist in the scene and may hold no data, so both are asked
    // before the reward is read. Weapon and finish must match in the same card; two separate ones
    // wouldn't show the weapon as it is bought.
    const auto isPictured = [&](const UI::KitRewardScrollItemView* card) {
        return card->CanvasEnabled() && card->Data() && card->Data()->weaponId == weapons.back()->WeaponId() &&
               card->Data()->skinId == kit.WeaponSkinId();
    };
    EXPECT_TRUE(std::ranges::any_of(Engine::Scenes::FindObjects<UI::KitRewardScrollItemView>(), isPictured))
        << "beside the question";
    Click("Body/Confirm");
    EXPECT_EQ(server.Count<Meta::BuyCustomKitRequest>(), 1);
    // Gives the weapon on which the finish is being shown, or an empty id as long as no such card
    // is visible. The empty id differs from the wanted one, so RunUntil simply goes on waiting.
    const auto finishedWeapon = [] {
        for (const auto* card : Engine::Scenes::FindObjects<UI::KitRewardScrollItemView>())
            if (card->CanvasEnabled() && card->Data()->type == Meta::KitRewardType::WeaponSkin)
                return card->Data()->weaponId;
        return Data::WeaponId();
    };
    EXPECT_TRUE(RunUntil([&] { return finishedWeapon() == weapons.back()->WeaponId(); }, 20)) << "it is seen on that";

    // One press puts on the weapon as it is seen. His picture stays his choice.
    const Data::AvatarId before = account.AvatarCurrent();
    Click("KitOpeningScreen/Skip");
    world.Run(0.5); // he looks at it
    Click("KitOpeningScreen/Equip");
    // Buying alone puts nothing on. After Equip the active preset carries the weapon, with a
    // finish selected for it, while the avatar from the same kit is left for the player to choose.
    EXPECT_EQ(account.GetPreset(account.ActivePreset()).primaryWeaponId, weapons.back()->WeaponId());
    EXPECT_TRUE(account.GetSelectedWeaponSkin(weapons.back()->WeaponId()).IsValidValue());
    EXPECT_EQ(account.AvatarCurrent(), before);
    Click("KitOpeningScreen/Continue");

    // The next kit has one weapon less to choose from.
    OpenShop(UI::ShopTab::Sales, 14);
    Click("NewWeapon/Buy");
    EXPECT_EQ(Popup(), "StarterKitPopup");
    EXPECT_THAT(Texts("Right/Weapon/Name"), Not(Contains(last)));
}

TEST_F(ShopScreenTest, SpentGoldBringsCurrencyOfTheVipShop) {
    // 13 pieces of gold have been spent and not yet turned into the shop's currency. That is
    // enough for a claim at the rate below, with a rest.
    Served().vipShops = {{.id = Data::VipShopId(1), .spendingCurrency = 13}};
    Tell();
    UIManager::Instance()->ActivateVipShopScreen(VipShopData::CurrentInstance(), 1);
    Settle();
    ASSERT_EQ(Screen(), "VipShopScreen") << Dialog();
    Click("VipShopScreen/ShopInfo");
    EXPECT_EQ(Screen(), "VipShopInfoScreen");
    EXPECT_THAT(Texts("Pages"), IsSupersetOf({HasSubstr("5"), HasSubstr("For every")}));
    // Raises the rate while its explanation is open. The page has to be written anew, as the
    // player would otherwise read a rate that no longer holds.
    Engine::FromJson(Engine::Json::Parse(R"({ "_spendingCurrencyToVipConversion": { "_value": 6 } })"),
                     VipShopData::CurrentInstance());
    MoveConfiguration();
    EXPECT_THAT(Texts("Pages"), Contains("6")) << "which newer configuration asks for";
    Press(Engine::Key::Escape);
    Click("Diamonds/Claim");
    SeeRewards();
    // 13 spent at 6 for each piece give 2, with 1 left over. Parts of a piece aren't paid out, and
    // the card goes back to telling how to earn more.
    EXPECT_EQ(account.VipCurrency(), 2);
    EXPECT_THAT(Texts("Diamonds"), Contains(HasSubstr("Spend")));
}

// The platform's, which lets him wait or is paid at once.
struct Store : Engine::SystemServices {
    // Installs itself as the platform's services and hands its ownership over. The reference has
    // to be taken before the move, as the pointer is empty afterwards; it holds for as long as
    // these services stay in use.
    static Store& Begin() {
        auto own = std::make_unique<Store>();
        Store& store = *own;
        Engine::SystemServices::Use(std::move(own));
        return store;
    }
    std::string ProductPrice(const std::string&) const override { return "4.99 €"; }
    // Keeps the answer before it gives one, so a test can answer later, answer twice or answer
    // again after the purchase is over. With isPaid set, the payment is reported before this call
    // returns.
    void BuyProduct(const std::string&, const Engine::Action<Engine::PurchaseAnswer>& answer) override {
        tell = answer;
        if (isPaid)
            answer(Engine::PurchaseAnswer::Paid);
    }

    // False lets a purchase hang until the test calls tell, like a player who is still typing his
    // password.
    bool isPaid = false;
    // Holds the latest purchase only. A test that wants to answer an earlier one after another has
    // begun must copy this first.
    Engine::Action<Engine::PurchaseAnswer> tell;
};

TEST_F(ShopScreenTest, GoldIsPaidInThePlatformsStore) {
    const std::int64_t gold = account.HardCurrency();
    OpenShop(UI::ShopTab::HardCurrency);
    EXPECT_THAT(Texts(), Not(Contains("First purchase"))) << "nothing costs real money without a store";
    // Sold for the game's own cash, so it works before any store is there. It is also the one
    // BuyKitRequest that the count further down still finds.
    Click("GoldForCash/Buy");
    Click("Body/Confirm");
    TakeRewards();
    EXPECT_EQ(account.HardCurrency(), gold + 20);

    Store& store = Store::Begin();
    world.Run(1); // the prices come while he looks at the page
    Settle();
    EXPECT_THAT(Texts("Gold120"), Contains("4.99 €"));
    EXPECT_THAT(Texts("Gold120"), Contains(HasSubstr("+4 "))) << "of the VIP shop's currency";
    Click("Gold120/Buy");
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 1) << "the gold for cash";
    // Frees the page for another try. Nothing has been paid, so no request may have gone out and
    // no gold may have come.
    store.tell(Engine::PurchaseAnswer::Canceled);
    store.isPaid = true;
    Click("Gold120/Buy");
    Press(Engine::Key::Escape); // at once all of it
    EXPECT_THAT(Texts("KitOpeningScreen"), Contains("First purchase bonus"));
    Click("KitOpeningScreen/Continue");
    // 20 for cash, 120 from the pack and 200 for the first purchase make 340. The attempt that was
    // cancelled adds nothing, and it doesn't use up the bonus.
    EXPECT_EQ(account.HardCurrency(), gold + 140 + 200) << "with the first purchase's bonus";
    EXPECT_EQ(account.VipCurrency(), 4);

    OpenShop(UI::ShopTab::Sales, 16);
    Click("CheaperTogether/Buy");
    Click("ComboPopup/Both/Buy");
    TakeRewards();
    // Both packs bought together bring 600 and 750, on top of the 340 from before. The bonus isn't
    // paid a second time.
    EXPECT_EQ(account.HardCurrency(), gold + 340 + 600 + 750);

    OpenShop(UI::ShopTab::HardCurrency);
    // Drop loses the request itself: the store has the money and the server knows nothing of it.
    // The client has to ask again once it is connected, or the payment would be lost.
    server.Drop<Meta::BuyKitRequest>();
    Click("Gold120/Buy");
    server.Disconnect(*player);
    // A higher count of payments could be mistaken for a sign that this one has arrived. It
    // hasn't, so the pack must still be delivered.
    ++Served().realPurchasesCount; // he pays for something else on another device
    EXPECT_TRUE(RunUntil([] { return Dialog().starts_with("You have paid"); }, 30));
    EXPECT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }, 30));
    Settle();
    TakeRewards();
    EXPECT_EQ(account.HardCurrency(), gold + 340 + 600 + 750 + 120);

    OpenShop(UI::ShopTab::HardCurrency);
    server.Drop<Meta::BuyKitRequest>();
    Click("Gold120/Buy");
    server.Disconnect(*player);
    ++Served().realPurchasesCount;
    player->goneAt = 1; // long ago, so that it is he who comes back
    // A fresh start of the game that gets nothing but the server and the storage folder. What was
    // paid and not delivered must therefore be found without any memory of the session before.
    LaterStart later(server, Engine::Storage::Folder());
    // Two packs of 120 were paid while the line was broken, the first within the session and this
    // one across a restart: 240 in all. The server's record is asked, as the old session no longer
    // counts.
    EXPECT_TRUE(later.RunUntil([&] { return Served().hardCurrency == gold + 340 + 600 + 750 + 240; }, 30))
        << "also when the game was closed";
    EXPECT_TRUE(later.RunUntil([] { return Screen() == "KitOpeningScreen"; })) << "and he sees what he got";
}

TEST_F(ShopScreenTest, WhoHasPaidReadsWhatBecomesOfIt) {
    Store::Begin().isPaid = true;
    OpenShop(UI::ShopTab::HardCurrency);
    // The money is already with the store when the server says no. Trying again wouldn't help, so
    // the player is sent to the support rather than asked for another payment.
    server.Refuse<Meta::BuyKitRequest>(Meta::BuyResult::PossibleDataMismatch); // the price changed while he paid
    Click("Gold120/Buy");
    EXPECT_TRUE(RunUntil([] { return Dialog().ends_with("Please write to support."); }));
    Click("Ok");

    // Stall lets the server do its work and holds back the answer. The pack is booked, so the
    // message says that the payment went through, and no box follows.
    server.Stall<Meta::BuyKitRequest>(); // it is his, and only the answer is lost
    Click("Gold120/Buy");
    server.Disconnect(*player);
    EXPECT_TRUE(RunUntil([] { return Dialog() == "Your payment went through"; }, 30)) << Dialog();
    Click("Ok");
    EXPECT_EQ(Dialog(), "") << "nothing is still to arrive";

    // With Drop nothing was booked. The message therefore says that he has paid, and the box comes
    // later, even if he has closed the message in the meantime.
    server.Drop<Meta::BuyKitRequest>();
    Click("Gold120/Buy");
    server.Disconnect(*player);
    EXPECT_TRUE(RunUntil([] { return Dialog().starts_with("You have paid"); }));
    Settle();
    Click("Ok"); // and goes on meanwhile
    EXPECT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }, 30));
    TakeRewards();

    // The answer is lost again, and this time the session ends with it. The next start has to find
    // out by itself that the pack was booked, and say so instead of asking for it a second time.
    server.Stall<Meta::BuyKitRequest>();
    Click("Gold120/Buy");
    server.Disconnect(*player);
    player->goneAt = 1;
    LaterStart later(server, Engine::Storage::Folder());
    EXPECT_TRUE(later.RunUntil([] { return Dialog() == "Your payment went through"; })) << "and the game was closed";
}

TEST_F(ShopScreenTest, WhatIsPaidForAfterAllComesOnceAndInterruptsNothing) {
    const std::int64_t gold = account.HardCurrency();
    Store& store = Store::Begin();
    OpenShop(UI::ShopTab::HardCurrency);
    Click("Gold120/Buy");
    // Ends the waiting on the page, though the store may still change its mind: the same answer is
    // used again below, after the purchase looked finished.
    store.tell(Engine::PurchaseAnswer::Canceled); // until his parents allow it
    Click("GoldForCash/Buy");
    const std::string question = Dialog();
    // The store reports the payment twice, and it must count once: 120 and the bonus of 200 make
    // 320, where a second booking would bring more.
    for (int i = 0; i < 2; ++i)
        store.tell(Engine::PurchaseAnswer::Paid);
    Settle();
    // The question about something else stays exactly as it was. The box for the late payment
    // waits until that question has been closed.
    EXPECT_EQ(Dialog(), question);
    Press(Engine::Key::Escape);
    EXPECT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }));
    EXPECT_EQ(account.HardCurrency(), gold + 120 + 200);
}

TEST_F(ShopScreenTest, WhoeverMayPayForAPackAfterAllGetsItAlsoOnceHeHasBoth) {
    const std::int64_t gold = account.HardCurrency();
    Store& store = Store::Begin();
    OpenShop(UI::ShopTab::Sales, 16);
    Click("CheaperTogether/Buy");
    Click("ComboPopup/First/Buy");
    // Copied, because buying both packs overwrites store.tell. Without the copy, the later
    // permission would go to the wrong purchase.
    const auto allow = store.tell;
    allow(Engine::PurchaseAnswer::Canceled); // until his parents do
    store.isPaid = true;
    Click("ComboPopup/Both/Buy");
    TakeRewards();
    const std::int64_t both = account.HardCurrency();
    EXPECT_GT(both, gold);
    // The permission for the first pack comes when he already owns it from the combined purchase.
    // As it is paid for, it has to bring gold once more instead of being thrown away as a
    // duplicate.
    allow(Engine::PurchaseAnswer::Paid);
    EXPECT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }));
    EXPECT_GT(account.HardCurrency(), both);
}

TEST_F(ShopScreenTest, WhoSubscribesReadsThatHeHasPaidUntilTheServerHearsOfIt) {
    constexpr int clubPass = 22;
    Store::Begin().isPaid = true;
    OpenShop(UI::ShopTab::Sales, clubPass);
    Click("ClubPass/Buy");
    // The store's word alone doesn't make him a member. The message stays until the server's
    // record says Active, and then closes by itself without a press.
    EXPECT_THAT(Dialog(), StartsWith("You have paid"));
    Served().premiumStatus = Meta::Account::PremiumStatus::Active;
    Tell();
    EXPECT_EQ(Dialog(), "");
    OpenShop(UI::ShopTab::Sales, clubPass);
    EXPECT_THAT(Texts("ClubPass"), Contains("You have it.")) << "and no other can be added";
}

TEST_F(ShopScreenTest, WhatTheStoreSaysDuringAMatchIsReadAfterIt) {
    Store& store = Store::Begin();
    // Both kinds of answer have to wait, the refusal as well as the payment. The purchase is
    // started before the match and answered in the middle of it.
    for (const auto answer : {Engine::PurchaseAnswer::Unavailable, Engine::PurchaseAnswer::Paid}) {
        OpenShop(UI::ShopTab::Sales);
        OpenShop(UI::ShopTab::HardCurrency);
        Click("Gold120/Buy");
        UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG); // as his squad's, while he pays
        ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && !UIManager::Instance()->IsBusy(); }, 20));
        store.tell(answer);
        world.Run(1);
        // Screen and popup are joined into one string, which equals the bare name of the screen
        // only if no popup is open.
        EXPECT_EQ(Screen() + Popup(), "GameScreen") << "what he presses belongs to the match";
        ClientManager::Instance()->LeaveMatch();
        // What was held back differs: a refusal is read as a message, while a payment opens its
        // box. Neither may get lost because the match came between.
        if (answer == Engine::PurchaseAnswer::Unavailable) {
            EXPECT_TRUE(RunUntil([] { return Dialog().starts_with("Nothing can be bought"); }, 20));
            Click("Ok");
        } else {
            EXPECT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }, 20));
        }
    }
}

// Fetched on another device a moment ago.
TEST_F(ShopScreenTest, WhoHasItsRewardAlreadyIsNotToldThatHisLineBroke) {
    OpenShop(UI::ShopTab::Sales);
    // The client isn't told, so its card still offers the reward and the request goes out. The
    // server's refusal must be read as what it is and not as a broken connection.
    Served().secondsUntilPeriodicReward = 100;
    Click("PeriodicReward/Buy");
    EXPECT_EQ(Dialog(), "You have this reward already. The next one isn’t ready yet.");
}

TEST_F(ShopScreenTest, WhoHasSpentItElsewhereIsNotToldThatNothingIsSoldAnyMore) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    Click("DockersCrate/Buy");
    // One piece short of the price, and without Tell() the client doesn't know it. Its own check
    // lets the purchase pass, so the message has to come from the server's answer.
    Served().hardCurrency = PriceOfCrate() - 1;
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
}

TEST_F(ShopScreenTest, WhoseLineBreaksOverADoubledRewardHearsThatItIsHis) {
    LetConfigurationRest(); // with the next one, the login takes longer
    Films& films = Films::Begin();
    const std::int64_t doubled = TakeFreeCash();
    // The server pays the double reward and just the answer is lost. Whatever the player reads
    // next, asking again must not pay a third time.
    server.Stall<Meta::ClaimAdDoubledRewardRequest>();
    Click("KitOpeningScreen/Ads");
    server.Disconnect(*player);
    ASSERT_TRUE(RunUntil([] { return Dialog().ends_with("Ask for it again?"); })) << Dialog();
    // The new login brings the balance that the lost answer would have brought, while the question
    // whether to ask again is still open.
    ASSERT_TRUE(RunUntil([&] { return account.SoftCurrency() == doubled; }, 20)) << "with the next login";
    Click("Body/Cancel");
    // No film can be had from now on. He must learn that the reward is his without watching one,
    // and the offer to double it has to vanish.
    films.wanted = Engine::AdvertisementAnswer::Unavailable;
    Click("KitOpeningScreen/Ads");
    EXPECT_EQ(Dialog(), "You have this reward already.") << "and no second film has to tell him";
    Click("Body/Ok");
    EXPECT_THAT(Texts("KitOpeningScreen"), Not(Contains("WATCH AND DOUBLE")));
}

TEST_F(ShopScreenTest, AdvertisementsPayWhereThereAreAny) {
    OpenShop(UI::ShopTab::Sales);
    EXPECT_THAT(Texts("Pages"), Not(Contains("Surprise crate")));
    Films& films = Films::Begin();
    // One short of the five that the crate asks for, which is why its screen reads 4 / 5 below and
    // why a single film completes it.
    Served().randomAdsKitCounter = 4;
    Served().instantRewardAvailable = true;
    Tell();

    // What the player got may come twice.
    const std::int64_t doubled = TakeFreeCash();
    Click("KitOpeningScreen/Ads");
    TakeRewards();
    EXPECT_EQ(account.SoftCurrency(), doubled);
    EXPECT_LT(films.sounds, -60) << "an advertisement has its own sound";
    EXPECT_THAT(Texts("Pages"), Contains("Dockers’ Crate")) << "the list stays where it was";
    OpenShop(UI::ShopTab::Sales, 19);
    EXPECT_THAT(Texts("PeriodicReward"), Contains(HasSubstr("h"))) << "until the next one";
    Click("PeriodicReward/Info");
    EXPECT_THAT(Dialog(), HasSubstr("are yours in"));
    Click("DialogMessage/Body/Close");

    // A film that is left early counts for nothing: no request goes out and the counter stays at
    // four. The next try is watched to its end, brings its reward and turns the button into a
    // claim.
    films.wanted = Engine::AdvertisementAnswer::Canceled;
    account.AdsViewsInfo().BecameAdsLoverToday = true;
    Tell();
    EXPECT_TRUE(UI::ShopScreenTab::HasNews(UI::ShopTab::Shards));
    OpenShop(UI::ShopTab::Shards, 25);
    Click("SurpriseCrate/Info");
    EXPECT_EQ(Screen(), "RandomKitScreen");
    EXPECT_THAT(Texts("RandomKitScreen"), Contains("4 / 5"));
    Click("RandomKitScreen/Continue");
    Click("SurpriseCrate/Buy");
    EXPECT_EQ(server.Count<Meta::RegisterRandomAdsKitViewRequest>(), 0) << "who leaves early gets nothing";
    films.wanted = Engine::AdvertisementAnswer::Watched;
    const std::int64_t before = account.SoftCurrency();
    Click("SurpriseCrate/Buy");
    TakeRewards();
    EXPECT_GT(account.SoftCurrency(), before);
    EXPECT_THAT(Texts("SurpriseCrate"), Contains("Claim"));
    // The client isn't told and still shows the claim. The server's no must come out as a reward
    // that he has already, without a new film.
    Served().randomAdsKitCounter = 0; // on another device
    Click("SurpriseCrate/Buy");
    EXPECT_EQ(Dialog(), "You have this reward already.");
    Click("Body/Ok");
    // Full again, and told this time. Claiming it sets the counter back to zero, so the next crate
    // begins from the start.
    Served().randomAdsKitCounter = 5;
    Tell();
    Click("SurpriseCrate/Buy");
    TakeRewards();
    EXPECT_EQ(account.RandomAdsKitCounter(), 0);

    server.AddClan(*player, "Crabs", "CRB");
    Served().instantRewardIsDoubled = true;
    Tell();
    OpenShop(UI::ShopTab::Sales, 24);
    // The reward is booked and its answer held back. Asking again therefore finds it already
    // given, which the player reads as his own and not as a failure.
    server.Stall<Meta::ClaimInstantAdsRewardRequest>();
    Click("InstantAd/Buy");
    server.Disconnect(*player);
    world.Run(10);
    EXPECT_THAT(Dialog(), HasSubstr("Ask for it again?"));
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "You have this reward already.");
    Click("Body/Ok");
    Served().instantRewardAvailable = true;
    Tell();
    Click("InstantAd/Buy");
    TakeRewards();
    EXPECT_THAT(TouchingTexts(), IsEmpty()) << "the first one of the day pays twice, which takes many words";
}

TEST_F(ShopScreenTest, TheDivisionPaysMoreWithTheClubPass) {
    // With two rewards claimed, the next one opens a popup of its own instead of leading straight
    // to the box as the first one does.
    Served().claimedPeriodicRewards = 2;
    Tell();
    OpenShop(UI::ShopTab::Sales);
    const std::int64_t cash = account.SoftCurrency();
    EXPECT_TRUE(UI::AlertManager::HasAlert<UI::PeriodicRewardAlert>());
    Click("PeriodicReward/Buy");
    EXPECT_THAT(Texts("PeriodicRewardPopup"), Contains(HasSubstr("With the premium pass")));
    Click("PeriodicRewardPopup/Body/Club");
    EXPECT_EQ(Popup(), "OfferPopup");
    // Declining the pass leads back to the shop with the reward still unclaimed, so the popup can
    // be opened a second time and the usual amount taken.
    Click("OfferPopup/No");
    Click("PeriodicReward/Buy");
    Click("PeriodicRewardPopup/Body/Claim");
    TakeRewards();
    EXPECT_EQ(account.SoftCurrency(), cash + 200);
    EXPECT_FALSE(UI::AlertManager::HasAlert<UI::PeriodicRewardAlert>());

    // Ready once more, so that the popup can be open at the moment when the server reports a new
    // waiting time. It has nothing left to give then and closes.
    Served().secondsUntilPeriodicReward = 0;
    Tell();
    OpenShop(UI::ShopTab::Sales);
    Click("PeriodicReward/Buy");
    ASSERT_EQ(Popup(), "PeriodicRewardPopup");
    Served().secondsUntilPeriodicReward = 5000;
    Tell();
    EXPECT_EQ(Popup(), "") << "he has claimed it on another device";
}

TEST_F(ShopScreenTest, WhoHasTheClubPassSeesHowLongItLasts) {
    constexpr int clubPassKit = 23;
    // The second purchase adds its days to the first: from just under 30 to just under 60. If it
    // began anew, the card would read 29 days twice.
    for (const char* left : {"29d 23h", "59d 23h"}) {
        OpenShop(UI::ShopTab::Sales, clubPassKit);
        Click("ClubPassKit/Buy");
        Click("Body/Confirm");
        TakeRewards();
        EXPECT_THAT(Texts("ClubPassKit"), AllOf(Contains(HasSubstr("You have it")), Contains(left)));
    }
    // Ends two seconds from now. Nothing more is told after that, so the card has to notice the
    // end by its own clock.
    Served().subscriptionExpireTime = static_cast<std::uint32_t>(server.Now()) + 2;
    Tell();
    const auto isTold = [] {
        // Value turns a matcher into a plain bool, which is what RunUntil can wait for. An EXPECT
        // in its place would fail on the first look.
        return testing::Value(Texts("ClubPassKit"), Not(Contains(HasSubstr("You have it"))));
    };
    EXPECT_TRUE(RunUntil(isTold, 10)) << "and that it has ended";
}

TEST_F(ShopScreenTest, ARewardThatWasWaitedForCanBeClaimedAtOnce) {
    Served().secondsUntilPeriodicReward = 10;
    Tell();
    OpenShop(UI::ShopTab::Sales);
    const auto isFirst = [] {
        return testing::Value(Texts("Pages"), Contains("Your reward"));
    };
    // Checks that the reward isn't on top while it has to be waited for. Ten seconds later it must
    // be, though the server has sent nothing: the page counts down by itself.
    EXPECT_FALSE(isFirst());
    EXPECT_TRUE(RunUntil(isFirst, 15));
}

TEST_F(ShopScreenTest, AFullPiggyBankIsBought) {
    // The timestamp is the bank's end, and this one lies far enough ahead not to matter. The value
    // is kept because the bank is set to it again after it has run out.
    const Meta::Account::PiggyBank full{.id = Data::PiggyBankId(18), .progress = 9000, .timestamp = 2'000'000'000};
    Served().activePiggyBank = full;
    Tell();
    OpenShop(UI::ShopTab::Sales, 18);
    Click("PiggyBank/Info");
    EXPECT_THAT(Texts("PiggyBankPopup"), Contains("9,000/9,000"));
    Served().activePiggyBank->progress = 0; // emptied on another device
    Tell();
    EXPECT_THAT(Texts("PiggyBankPopup"), Contains("0/9,000"));
    Served().activePiggyBank->progress = 9000;
    Tell();
    Press(Engine::Key::Return);
    Click("PiggyBank/Buy");
    // The end is moved to one second from now and two seconds pass while the question is open.
    // Confirming must then fail with a reason, and a bank with a later end can be bought as
    // before.
    Served().activePiggyBank->timestamp = static_cast<std::uint32_t>(server.Now()) + 1;
    Advance(2); // its days are over while he is asked
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This is no longer on sale.");
    Click("OK");
    Served().activePiggyBank = full;
    Tell();
    const std::int64_t cash = account.SoftCurrency();
    Click("PiggyBank/Buy");
    EXPECT_THAT(Texts("Body"), Contains(HasSubstr("9,000"))) << "what he pays for";
    Click("Body/Confirm");
    // The account has the money at the press, before the box is skipped. At least the savings must
    // have come, which leaves room for anything else the purchase may bring.
    EXPECT_GE(account.SoftCurrency(), cash + 9000);
    Click("KitOpeningScreen/Skip");
    EXPECT_THAT(Texts("Rewards"), Contains(HasSubstr("9,000")));
}

TEST_F(ShopScreenTest, APiggyBankThatHasBecomeSmallerIsFull) {
    Served().activePiggyBank = {.id = Data::PiggyBankId(18), .progress = 7000};
    auto& bank = *ProductPlacementCollection::Instance().GetItem<PiggyBankData>(18);
    // The capacity falls below what is already saved. The display is held at the new limit, so
    // 7,000 of 6,000 reads as 6,000/6,000, and the bank counts as full.
    Engine::FromJson(Engine::Json::Parse(R"({ "_capacity": 6000 })"), bank);
    Advance(1);
    OpenShop(UI::ShopTab::Sales, 18);
    Click("PiggyBank/Info");
    EXPECT_THAT(Texts("PiggyBankPopup"), Contains("6,000/6,000"));
}

TEST_F(ShopScreenTest, WhoseLineBrokeFindsWhatThePiggyBankHeldInHisInbox) {
    LetConfigurationRest(); // or he asks for something else before the line breaks
    Served().activePiggyBank = {.id = Data::PiggyBankId(18), .progress = 9000, .timestamp = 2'000'000'000};
    Tell();
    OpenShop(UI::ShopTab::Sales, 18);
    // The bank is emptied and paid while the answer stays behind. Its contents go to the inbox, as
    // the box that would have shown them never opens.
    server.Stall<Meta::BuyPiggyBankRequest>();
    Click("PiggyBank/Buy");
    Click("Body/Confirm");
    server.Disconnect(*player);
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    // Exactly one message, and checked first, since front() may not be called on an empty inbox.
    // Two would mean that the savings were sent twice.
    ASSERT_EQ(inbox.size(), 1u);
    EXPECT_EQ(inbox.front().rewards.at(0).amount, 9000u);
}

TEST_F(ShopScreenTest, AMatchFillsThePiggyBank) {
    Meta::MatchDoneEvent match;
    match.ratingMatchRewards.patchRewards = {{Data::PatchId(1), 3}};
    // Sets the savings, tells them and waits only until the result screen is there. It doesn't
    // settle, so the caller can still see the bank before it begins to fill.
    const auto finishWith = [&](std::uint16_t savings) {
        Served().activePiggyBank = {.id = Data::PiggyBankId(18), .progress = savings, .timestamp = 2'000'000'000};
        Tell();
        UIManager::Instance()->ActivateFakeGameResultScreen(match);
        ASSERT_TRUE(RunUntil([] { return Screen() == "FakeGameResultScreen"; }));
    };
    // Leaves 8,990 behind as the amount that was last seen. The second match starts its filling
    // from there: it reads 8,990 first and offers the purchase once 9,000 are reached.
    finishWith(8990);
    Settle();
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    finishWith(9000);
    EXPECT_THAT(Texts("PiggyBank"), Contains("8,990/9,000")) << "as it was before";
    Settle();
    UIManager::Instance()->PopupMessages().CloseAll(true); // an event introduces itself
    ASSERT_TRUE(RunUntil([] { return Texts("PiggyBank/Buy").size() > 0; }, 10));
    Click("PiggyBank/Buy/Button");
    Click("Body/Confirm");
    EXPECT_EQ(Served().activePiggyBank->progress, 0);
    TakeRewards("FakeGameResultScreen");
    EXPECT_THAT(Texts("PiggyBank"), Contains("0/9,000")) << "the next one begins to fill";
    EXPECT_THAT(Texts("PiggyBank/Buy"), IsEmpty());
    const Engine::Transform& screen = UIManager::Instance()->CurrentScreen()->GetTransform();
    // A button that is invisible could still catch presses meant for what lies behind it, so its
    // group must let them through.
    EXPECT_FALSE(Engine::CanvasGroup::Above(*screen.Find("Rewards/PiggyBank/Buy/Button")).blocksRaycasts);
    EXPECT_FALSE(screen.Find("Rewards/PiggyBank/Timer")->GetSceneObject().IsActiveSelf())
        << "it waits until it is full";
}

TEST_F(ShopScreenTest, APiggyBankThatWasFullYesterdayDoesNotFillAgain) {
    const auto end = static_cast<std::uint32_t>(server.Now()) + 86'400;
    Served().activePiggyBank = {.id = Data::PiggyBankId(18), .progress = 9000, .timestamp = end};
    Tell();
    // The preference names the bank by its end, the same value that the bank carries. A different
    // end would make it another bank, whose filling is worth showing. Preferences hold an int,
    // hence the cast.
    Engine::Preferences::SetInt("PiggyBankSeenFull", static_cast<int>(end));
    Meta::MatchDoneEvent match;
    match.ratingMatchRewards.patchRewards = {{Data::PatchId(1), 3}};
    UIManager::Instance()->ActivateFakeGameResultScreen(match);
    ASSERT_TRUE(RunUntil([] { return Screen() == "FakeGameResultScreen"; }));
    // Looked for as soon as the screen is there. If the bank were filling again, the button
    // wouldn't be there yet.
    EXPECT_THAT(Texts("PiggyBank/Buy"), Not(IsEmpty()));

    // The time that is left keeps clear of what stands beside it.
    const Engine::Transform& bank = *UIManager::Instance()->CurrentScreen()->GetTransform().Find("Rewards/PiggyBank");
    const auto* time = bank.Find("Timer/Value")->GetComponent<Engine::UIText>();
    const auto* text = bank.Find("Text/Label")->GetComponent<Engine::RectTransform>();
    // Words for days and hours differ in length, so each language is laid out and measured by
    // itself. A translation that is too long fails here with its own text.
    for (const Meta::Language language : TextsManager::Languages()) {
        LocalSettings::Instance().SetLanguage(language);
        Settle();
        // Finds the right edge of what is really drawn, which may be less than the width of the
        // label. Pieces are measured in pixels and divided by the scale: x 60 and width 20 at 2
        // pixels per unit end at 40.
        float right = 0;
        for (const auto& [letter, uv, color] : time->CachedTextGenerator().Pieces())
            right = std::max(right, (letter.x + letter.width) / time->PixelsPerUnit());
        EXPECT_LT(time->GetTransform().TransformPoint({right, 0, 0}).x,
                  text->GetTransform().TransformPoint({text->GetRect().x, 0, 0}).x)
            << time->GetText();
    }
}

TEST_F(ShopScreenTest, WhoBuysThePiggyBankInTheShopFindsItEmptyAfterHisMatch) {
    const auto end = static_cast<std::uint32_t>(server.Now()) + 86'400;
    Served().activePiggyBank = {.id = Data::PiggyBankId(18), .progress = 9000, .timestamp = end};
    // Without gold the confirmation can't pay. It leads to the shop instead, with the result
    // screen waiting behind it for his return.
    Served().hardCurrency = 0;
    Tell();
    Engine::Preferences::SetInt("PiggyBankSeenFull", static_cast<int>(end));
    UIManager::Instance()->ActivateFakeGameResultScreen({});
    ASSERT_TRUE(RunUntil([] { return Screen() == "FakeGameResultScreen"; }));
    Settle();
    Click("PiggyBank/Buy/Button");
    Click("Body/Confirm"); // to where gold is sold
    ASSERT_EQ(Screen(), "ShopScreen");
    // Progress isn't given and is therefore zero, as after a purchase in the shop. The result
    // screen he returns to must show this and not what it showed when he left it.
    Served().activePiggyBank = {.id = Data::PiggyBankId(18)};
    Tell();
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "FakeGameResultScreen");
    EXPECT_THAT(Texts("PiggyBank"), Contains("0/9,000"));
}

TEST_F(ShopScreenTest, WhoseLineBreaksOverAGiftHearsThatHeMayHavePaid) {
    player->friends.push_back(server.AddPlayer("Anna").account.playerId);
    ChooseGift();
    Click("Anna");
    // Find gives a const record, and the const is cast away to change the price in the live
    // configuration. This is the gift of 400 cash that ChooseGift has picked, so the open list
    // must show the new price.
    auto& gift =
        const_cast<GoodsSetData::Goods&>(*ProductPlacementCollection::Instance().GetItem<GoodsSetData>(73)->Find(2));
    gift.price = Price(Meta::Currency::Hard, 13);
    MoveConfiguration();
    EXPECT_THAT(Texts("AddresseesPopup/Body/Send"), Contains(HasSubstr("13"))) << "as newer configuration says";
    Click("Body/Send");
    // Set after the gift was chosen and before it is confirmed, so that just the payment is
    // caught. Without an answer nobody can say whether it was booked, and the message warns him
    // before he pays twice.
    server.Stall<Meta::GiftGoodsRequest>();
    Click("Body/Confirm");
    server.Disconnect(*player);
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("before you pay again"));
}

TEST_F(ShopScreenTest, AGiftGoesToFriendsOfThePlayersChoice) {
    ServedPlayer &anna = server.AddPlayer("Anna"), &bert = server.AddPlayer("Bert"), &carl = server.AddPlayer("Carl");
    for (ServedPlayer* friendly : {&anna, &bert, &carl})
        player->friends.push_back(friendly->account.playerId);
    ChooseGift();
    // He is in no clan, so this list is empty and has to say so. The choice of friends begins
    // after that, on the other page.
    Click("ClanMembers");
    EXPECT_THAT(Texts("AddresseesPopup"), Contains("Nobody here"));
    Click("AddresseesPopup/Body/Friends");
    for (const char* name : {"Anna", "Bert", "Carl"})
        Click(name);
    EXPECT_THAT(Texts("AddresseesPopup"), Not(Contains(HasSubstr("Has ")))) << "how many lanterns: it is cash";
    // Bert is chosen and then removed. The price must fall with him and his inbox must stay empty,
    // although his name was pressed before.
    FriendRequests::Instance().RemoveFriend(bert.account.playerId); // costs nothing any more
    Settle();
    const std::int64_t gold = account.HardCurrency();
    Click("Body/Send");
    const auto isPictured = [](const UI::KitRewardScrollItemView* card) {
        return card->CanvasEnabled() && card->Data() && card->Data()->type == Meta::KitRewardType::SoftCurrency;
    };
    EXPECT_TRUE(std::ranges::any_of(Engine::Scenes::FindObjects<UI::KitRewardScrollItemView>(), isPictured))
        << "beside the question, rather than lanterns";
    Click("Body/Confirm");
    // Two gifts at 10 each. If the removed friend were still counted, it would be 30.
    EXPECT_EQ(account.HardCurrency(), gold - 20);
    EXPECT_EQ(anna.Inbox(Meta::InboxType::Gift).size(), 1);
    EXPECT_THAT(bert.Inbox(Meta::InboxType::Gift), IsEmpty());
    EXPECT_EQ(carl.Inbox(Meta::InboxType::Gift).size(), 1);
    EXPECT_THAT(Dialog(), HasSubstr("on its way"));
    Press(Engine::Key::Return);
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, WhoeverCanGetAGiftIsListedOnceTheLineIsBack) {
    server.JoinClan(server.AddPlayer("Anna"), server.AddClan(*player, "Owls", "OWL"));
    ChooseGift();
    // The clan is asked for without a line, so the list comes up empty at first. It isn't opened
    // again below: it has to fill by itself once the server answers.
    LoseConnection(*this);
    Click("ClanMembers");
    Press(Engine::Key::Escape); // it was told why nobody is there
    server.StopInterfering();
    EXPECT_TRUE(RunUntil([] { return testing::Value(Texts("AddresseesPopup"), Contains(HasSubstr("Anna"))); }, 60));
}

TEST_F(ShopScreenTest, WhoseLineBreaksOverThoseWhoCanGetAGiftChoosesAnew) {
    server.JoinClan(server.AddPlayer("Anna"), server.AddClan(*player, "Owls", "OWL"));
    ChooseGift();
    // Waits until the client's knowledge of the clan has aged enough to be asked for anew.
    // Otherwise the list would be filled from memory, and the stalled request would never be sent.
    world.Run(ClansConfig::Instance().clanUpdateInterval); // what he knows of his clan is old by then
    server.Stall<Meta::GetMyClanRequest>();
    Click("ClanMembers");
    server.Disconnect(*player);
    // The list closes instead of staying there without names. Choosing the same gift again must
    // then find Anna, as the line is back.
    ASSERT_TRUE(RunUntil([] { return Popup().empty(); }, 20)) << "an empty list stays: " << Popup();
    Click("400 cash/Buy");
    Click("ClanMembers");
    EXPECT_THAT(Texts("AddresseesPopup"), Contains(HasSubstr("Anna")));
}

TEST_F(ShopScreenTest, AGiftThatIsChosenWhileItsEventBeginsAnewTellsTheNewEnd) {
    ChooseGift();
    // One second past the end of the event. The popup stays open over the change, and its time
    // left is counted in days again, which belongs to the event that has just begun.
    Advance(EventData::CurrentEndTimestamp() - server.Now() + 1);
    ASSERT_EQ(Popup(), "AddresseesPopup");
    EXPECT_THAT(Texts("AddresseesPopup/Body/Event"), Contains(HasSubstr("d ")));
}

TEST_F(ShopScreenTest, WhomThePlayerLooksForIsOnTopOfTheList) {
    // Thirty friends, from Anna10 to Anna39, make a list long enough to scroll. Ten of them,
    // Anna10 to Anna19, match what is typed below.
    for (int i = 10; i < 40; ++i)
        player->friends.push_back(server.AddPlayer("Anna" + std::to_string(i)).account.playerId);
    ChooseGift();
    const auto lists = Engine::Scenes::FindObjects<UI::InfiniteScrollContent>();
    // Several endless lists may be in the scene; the one with thirty entries is that of the
    // friends.
    const auto friends = std::ranges::find_if(lists, [](const auto* list) { return list->Data().size() == 30; });
    ASSERT_NE(friends, lists.end());
    (*friends)->ScrollRect().SetNormalizedPosition(0, Engine::Axis::Vertical);
    Settle();
    // The list must really be scrolled away from its top. If it weren't, finding it at zero after
    // the search would say nothing.
    ASSERT_GT((*friends)->GetRectTransform().AnchoredPosition().y, 0);
    // Small letters and a blank at the end, as a hurried player types them. Both have to be
    // overlooked for the ten names to match.
    Engine::Scenes::FindObject<UI::CustomInputField>()->SetText("anna1 ");
    Settle();
    EXPECT_EQ((*friends)->Data().size(), 10u);
    EXPECT_EQ((*friends)->GetRectTransform().AnchoredPosition().y, 0);
}

TEST_F(ShopScreenTest, WhoLeavesTheClanMeanwhileGetsNoGift) {
    ServedPlayer &anna = server.AddPlayer("Anna"), &bert = server.AddPlayer("Bert");
    server.AddClan(*player, "Owls", "");
    for (ServedPlayer* member : {&anna, &bert})
        server.JoinClan(*member, *player->clan);
    ChooseGift();
    Click("ClanMembers");
    Click("Anna");
    Click("Bert");
    // Bert leaves after he was chosen. He must vanish from the open list and from the bill: one
    // gift of 10 is paid, for Anna alone.
    ClanRequests::Instance().KickClanMember(bert.account.playerId);
    Settle();
    EXPECT_THAT(Texts("AddresseesPopup"), Not(Contains(HasSubstr("Bert"))));
    const std::int64_t gold = account.HardCurrency();
    Click("Body/Send");
    Click("Body/Confirm");
    EXPECT_EQ(account.HardCurrency(), gold - 10);
    EXPECT_EQ(anna.Inbox(Meta::InboxType::Gift).size(), 1);
}

TEST_F(ShopScreenTest, WhoIsNoFriendAnyMoreIsMissingFromTheNextList) {
    for (const char* name : {"Anna", "Bert"})
        player->friends.push_back(server.AddPlayer(name).account.playerId);
    ChooseGift();
    Click("Anna");
    Click("Bert");
    // Taken off on the server without telling the client, so Bert can still be chosen and paid
    // for. Only the server's refusal reveals it, and the next list has to be without him.
    player->friends.pop_back();
    Click("Body/Send");
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This player is no longer on your list of friends.");
    Click("OK");
    // Holds back what the list waits for. Meanwhile it must not claim that he has no friends,
    // since an empty list that is still loading looks the same as a truly empty one.
    server.Stall<Meta::GetPlayersEventCurrencyRequest>();
    Click("400 cash/Buy");
    EXPECT_THAT(Texts("AddresseesPopup"), Not(Contains(HasSubstr("no friends")))) << "they are still on their way";
    server.StopInterfering();
    Settle();
    EXPECT_THAT(Texts("AddresseesPopup"), AllOf(Contains("Anna"), Not(Contains("Bert"))));
    Press(Engine::Key::Escape);
    // A free gift is sent without a question about its price, so the refusal follows right after
    // Send.
    Click("3 lanterns/Buy"); // a free one
    Click("Anna");
    player->friends.clear();
    Click("Body/Send");
    EXPECT_EQ(Dialog(), "This player is no longer on your list of friends.");
}

TEST_F(ShopScreenTest, AGiftThatNewerConfigurationLacksIsNoFriendsFault) {
    player->friends.push_back(server.AddPlayer("Anna").account.playerId);
    ChooseGift();
    Click("Anna");
    Click("Body/Send");
    // The order matters: the product is taken out, the patch is made from what remains, and the
    // list is put back. The client thus still has the gift on screen while the server hands out a
    // configuration without it.
    auto& products = ProductPlacementCollection::Instance().elements;
    const auto all = products;
    std::erase_if(products, [](const auto* product) { return product->id == 73; });
    const std::vector<std::uint8_t> newest = DataUpdateManager::dataPatch().Create();
    products = all;
    ASSERT_TRUE(server.Configure({.sha1 = "newest", .data = newest}));
    Settle();
    Click("Body/Confirm");
    EXPECT_TRUE(RunUntil([] { return Dialog() == "This is no longer on sale."; })) << Dialog();
}

TEST_F(ShopScreenTest, FriendsWithTagsInTheirNamesAreFoundByThem) {
    for (const char* name : {"<b>Anna", "Bert"})
        player->friends.push_back(server.AddPlayer(name).account.playerId);
    ChooseGift();
    Click("AddresseesPopup/Body/Search/Field");
    // Capital B against a small one in the name: the search ignores case but keeps the bracket, so
    // Bert doesn't match.
    Engine::Input::TellText("<B");
    Settle();
    // A space without width follows the bracket, so the name is drawn as text and not read as a
    // tag. The search has to work on the name as it was typed, without that character.
    EXPECT_THAT(Texts("AddresseesPopup"), AllOf(Contains("<\u200Bb>Anna"), Not(Contains("Bert"))));
}

TEST_F(ShopScreenTest, AFreeGiftThatWasSentFromAnotherDeviceIsNoLongerOffered) {
    player->friends.push_back(server.AddPlayer("Anna").account.playerId);
    OpenShop(UI::ShopTab::EventKits, 73);
    Click("LanternGifts/Buy");
    Click("3 lanterns/Buy");
    Click("Anna");
    // Empties the free goods of each set. The open list then has nothing to send and closes, even
    // though somebody was already chosen.
    for (auto& set : Served().goodsSets)
        for (auto& gift : set.freeGoods)
            gift.amount = 0;
    Tell();
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, WhatTheStallGivesForFreeCostsNothing) {
    OpenShop(UI::ShopTab::EventKits, 74);
    // Both balances are taken before, as the lanterns must grow by three while the cash stays
    // exactly as it was.
    const std::int64_t cash = account.SoftCurrency(), lanterns = account.EventCurrency();
    Click("LanternStall/Buy");
    Click("3 lanterns/Buy");
    TakeRewards();
    EXPECT_EQ(account.SoftCurrency(), cash);
    EXPECT_EQ(account.EventCurrency(), lanterns + 3);
    EXPECT_THAT(Texts("Choices"), Not(Contains(HasSubstr("3 lanterns")))) << "until tomorrow";
}

TEST_F(ShopScreenTest, ADotLeadsToTheGiftOfTheEventWhichComesOnce) {
    // Asks for the opacity, as the dot's object stays in place while it is hidden. A place without
    // an Alert child can't be asked.
    const auto hasDot = [](const char* place) {
        const Engine::Transform& screen = UIManager::Instance()->CurrentScreen()->GetTransform();
        return screen.Find(std::string(place) + "/Alert")->GetComponent<UI::CustomCanvasGroup>()->Alpha() > 0;
    };
    OpenShop(UI::ShopTab::EventKits, 74); // at the end of the list
    Click("Home");
    // An alert of another page is raised on purpose. The dot on this button must stay dark for it,
    // which shows that the button answers for its own page alone.
    Served().secondsUntilPeriodicReward = 0;
    Tell();
    ASSERT_TRUE(UI::AlertManager::HasAlert<UI::PeriodicRewardAlert>());
    EXPECT_FALSE(hasDot("Balances/Shop/Wide")) << "that waits on another page";
    // With 100 lanterns earned in total, the gift of the event is ready. The same dot is then seen
    // on the start screen and on the event's own screen.
    Served().eventCurrency = Served().totalEventCurrency = 100;
    Tell();
    EXPECT_TRUE(hasDot("Balances/Shop/Wide"));
    Click("EventBanner");
    EXPECT_TRUE(hasDot("Balances/Shop/Wide"));
    Click("Shop/Wide");
    Click("LanternPass/Buy");
    TakeRewards();
    // The pass adds 24 to the 100 that were there. Afterwards its card is gone, and the dot goes
    // out with it.
    EXPECT_EQ(account.EventCurrency(), 124);
    EXPECT_THAT(Texts("Pages"), Not(Contains("Lantern pass")));
    Click("Home");
    EXPECT_FALSE(hasDot("Balances/Shop/Wide"));
}

TEST_F(ShopScreenTest, WhoeverCannotPayIsLedToWhereTheCurrencyIsSold) {
    Served().hardCurrency = 5;
    Tell();
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    Click("DockersCrate/Buy");
    Click("Body/Confirm");
    EXPECT_THAT(Texts("Pages"), Contains("Handful of gold"));
    // The client can see by itself that 5 pieces aren't enough, so it leads him on without
    // troubling the server.
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 0);
}

TEST_F(ShopScreenTest, APriceThatChangedMeanwhileIsToldAndNothingIsBought) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    server.Refuse<Meta::BuyKitRequest>(Meta::BuyResult::PossibleDataMismatch);
    const std::int64_t gold = account.HardCurrency();
    Click("DockersCrate/Buy");
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), Not(IsEmpty()));
    EXPECT_EQ(account.HardCurrency(), gold);
}

TEST_F(ShopScreenTest, WhoHasSpentItOnAnotherDeviceMeanwhileReadsThatItIsNotEnough) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    Click("DockersCrate/Buy");
    Served().hardCurrency = 1;
    // This time the client is told while the question is open. It has to look at the balance again
    // when he confirms, and no request may go out.
    Tell();
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
    Click("Body/Confirm");
    EXPECT_EQ(Screen(), "ShopScreen");
    EXPECT_EQ(Dialog(), "");
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 0);

    // Sets the lanterns on the server and tells them. It is called with 500 so that the question
    // appears, and with 1 while it is open.
    const auto has = [this](std::int64_t lanterns) {
        Served().eventCurrency = lanterns;
        Tell();
    };
    has(500);
    OpenShop(UI::ShopTab::EventKits, 74);
    Click("LanternStall/Buy");
    Click("30 \ue009/Buy");
    // A question that is paid in lanterns tells where more can be earned. The one further down is
    // paid in gold, and it names the end of the event's shop instead.
    EXPECT_THAT(Dialog(), AllOf(HasSubstr("30"), HasSubstr("MATCHES WITH BOTS")));
    has(1);
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
    Press(Engine::Key::Escape);

    OpenShop(UI::ShopTab::EventCurrency, 80);
    Click("LanternsForGold/Buy");
    EXPECT_THAT(Dialog(), AllOf(HasSubstr("LANTERN SHOP: ENDS IN"), Not(HasSubstr("BOTS"))));
    Press(Engine::Key::Escape);

    has(500);
    OpenShop(UI::ShopTab::EventKits, 74);
    Click("LanternHat/Buy");
    // He receives the hat while he is asked whether to buy it. The answer must name that reason,
    // not the price or the connection.
    server.Give(*player, {{.type = Meta::KitRewardType::Hat, .hatId = Data::HatId(3)}});
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "You have this already.");
}

TEST_F(ShopScreenTest, WhoHasNeitherGoldNorCashIsNotLedFromOneToTheOther) {
    // Leaves one piece of gold and the given cash, and ends on the dialog that follows the press.
    // The two calls differ in whether cash could buy the gold that is lacking.
    const auto ask = [this](std::int64_t cash) {
        Served().hardCurrency = 1;
        Served().softCurrency = cash;
        Tell();
        OpenShop(UI::ShopTab::Sales, dockersCrate);
        Click("DockersCrate/Buy");
    };
    // Neither currency is enough, so the dialog points to quests and has just one button. Leading
    // him to gold that costs cash would end at the next refusal.
    ask(1);
    EXPECT_THAT(Dialog(), AllOf(HasSubstr("NOT ENOUGH"), HasSubstr("Quests")));
    Click("Body/Ok");
    EXPECT_EQ(Dialog(), "");
    ask(100'000);
    Click("Body/Confirm");
    EXPECT_THAT(Texts("Cards"), Contains("Pinch of gold"));
}

TEST_F(ShopScreenTest, WhoLacksLanternsIsLedToThoseThatHeHasEarned) {
    // Returns the screen to which the lack of lanterns leads. The checks inside are EXPECTs, since
    // an ASSERT can't be used in a function that returns a value. Changes to the record must be
    // told before the call.
    const auto leadsTo = [this] {
        OpenShop(UI::ShopTab::EventKits);
        Click("LanternCrate/Buy");
        EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
        Click("Body/Confirm");
        return Screen();
    };
    Served().eventCurrency = 0;
    // A finished quest that pays cash doesn't help against a lack of lanterns, so the shop is the
    // right place. With the quest below, which does help, the event's screen is.
    Served().quests = {{.id = 3111, .ready = true}}; // for cash
    Tell();
    EXPECT_EQ(leadsTo(), "ShopScreen");
    EXPECT_THAT(Texts("Cards"), Contains(HasSubstr("100")));
    Served().quests = {{.id = 3110, .ready = true}};
    Tell();
    EXPECT_EQ(leadsTo(), "EventScreen");
    // Cleared so that the third case rests on the bonus alone. What he spent has earned him
    // lanterns there, and those lead to the event's screen, too.
    Served().quests.clear();
    Served().events.front().bonusCurrencyProgress = 1'000'000; // what he spent
    Tell();
    EXPECT_EQ(leadsTo(), "EventScreen");
}

TEST_F(ShopScreenTest, WhoLacksGoldForAnOfferSeesWhereThereIsSome) {
    Served().hardCurrency = 0;
    Tell();
    OpenShop(UI::ShopTab::Sales, 14);
    Click("NewWeapon/Buy");
    Click("StarterKitPopup/Buy");
    Click("Body/Confirm");
    // Popup and question both have to be gone, or they would cover the cards to which he was led.
    EXPECT_EQ(Popup(), "");
    EXPECT_THAT(Texts("Cards"), Contains("Pinch of gold"));
}

TEST_F(ShopScreenTest, ASwipeTurnsToTheNextThingSeenFromNear) {
    OpenShop(UI::ShopTab::Sales, 14);
    Click("NewWeapon/Buy");
    Click("Weapon/Info");
    // Swipes by hand: press, move by the given way, release, with a step after each of the first
    // two so that they are noticed. Returns the name that is shown afterwards.
    const auto shownAfter = [this](float swiped) {
        Engine::Input::TellMouse({400, 360});
        Engine::Input::TellMouseButton(0, true);
        world.Step();
        Engine::Input::TellMouse({400 + swiped, 360}, {swiped, 0});
        world.Step();
        Engine::Input::TellMouseButton(0, false);
        Settle();
        return Texts("EquipmentPopup").front();
    };
    // Moves it towards one side first, so that a swipe the other way has somewhere to go.
    for (int i = 0; i < 2; ++i) // it opens on any of them
        shownAfter(150);
    // Ten is too short to turn the page, so this just reads what is shown. A swipe of 150 one way
    // and back must then give another name and the first one again.
    const std::string first = shownAfter(10);
    EXPECT_NE(shownAfter(-150), first);
    EXPECT_EQ(shownAfter(150), first);
}

TEST_F(ShopScreenTest, WhatHeGotOnAnotherDeviceIsNoLongerInTheOpenKit) {
    OpenShop(UI::ShopTab::Sales, 14);
    Click("NewWeapon/Buy");
    // Held by value, so it still names what was offered at first, whatever the kit shows after the
    // following gifts.
    const StarterKit::Content shown = ProductPlacementCollection::Instance().GetItem<StarterKit>(14)->ShownContent();
    // Gives one thing on the server and tells it, as if it had been bought on another device.
    const auto get = [this](const Meta::KitReward& reward) {
        server.Give(*player, {reward});
        Tell();
    };
    const std::string name = shown.weapon->GetFullFormattedName(false);
    ASSERT_THAT(Texts("Right/Weapon/Name"), Contains(name));
    // The question is open when the weapon arrives. Confirming must not buy it a second time, and
    // the popup beneath has to move on to another weapon.
    Click("StarterKitPopup/Buy");
    get({.type = Meta::KitRewardType::Weapon, .weaponId = shown.weapon->WeaponId()});
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "You have this already.");
    Click("Body/Ok");
    EXPECT_THAT(Texts("Right/Weapon/Name"), Not(Contains(name)));
    const std::vector<std::string> finish = Texts("Right/Finish/Name");
    get({.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = shown.weaponSkin->WeaponSkinId()});
    EXPECT_NE(Texts("Right/Finish/Name"), finish);
    get({.type = Meta::KitRewardType::Avatar, .avatarId = shown.avatar->AvatarId()});

    // Asked for again at this point, as the weapons received above have changed what the kit
    // offers.
    const WeaponData* last = ProductPlacementCollection::Instance().GetItem<StarterKit>(14)->GetWeaponsByGrade().back();
    Click("Weapon/Info");
    // Turns pages until the best weapon is seen from near. The loop ends with that name alone, so
    // the view has to be able to reach it.
    while (Texts("EquipmentPopup").front() != last->GetFullFormattedName(false))
        Click("EquipmentPopup/Next");
    get({.type = Meta::KitRewardType::Weapon, .weaponId = last->WeaponId()});
    Click("EquipmentPopup/Body/Close");
    EXPECT_THAT(Texts("Right/Weapon/Name"), Not(Contains(last->GetFullFormattedName(false))));
    Click("StarterKitPopup/Buy");
    // After all that went away, what is left must still form a kit that the server accepts.
    Click("Body/Confirm");
    EXPECT_EQ(Screen(), "KitOpeningScreen") << Dialog();
}

TEST_F(ShopScreenTest, WhatWasTakenOnAnotherDeviceIsNoLongerOffered) {
    OpenShop(UI::ShopTab::Sales);
    ASSERT_THAT(Texts("Cards"), Contains("Claim"));
    Served().secondsUntilPeriodicReward = 3600;
    Tell();
    EXPECT_THAT(Texts("Cards"), Not(Contains("Claim")));

    Click("NewWeapon/Buy");
    ASSERT_EQ(Popup(), "StarterKitPopup");
    std::vector<Meta::KitReward> all;
    // With each weapon that can be equipped in his hands, the kit has none to offer. The open
    // popup must close then, as there is nothing to choose in it.
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetEquippableWeapons())
        all.push_back({.type = Meta::KitRewardType::Weapon, .weaponId = weapon->WeaponId()});
    server.Give(*player, all);
    Tell();
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, WhatTheQuestionNamesIsPaidOrNothing) {
    Served().offers = {{.offerId = Data::OfferId(2), .timeout = 60}}; // the crate for less
    Tell();
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    EXPECT_THAT(Texts("DockersCrate"), Contains("Once at this price")) << "there are more for the usual one";
    Click("DockersCrate/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("120"));
    const std::int64_t gold = account.HardCurrency();
    // The offer lasted 60 seconds and runs out while the question names 120. Neither that price
    // nor the usual one may be taken: he agreed to the first and never saw the second.
    Advance(61);
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), StartsWith("This didn’t work."));
    EXPECT_EQ(account.HardCurrency(), gold);
    Click("Body/Ok");
    Click("DockersCrate/Buy");
    // Asked anew, the question names the usual price, and exactly that is paid.
    EXPECT_THAT(Dialog(), HasSubstr(std::to_string(PriceOfCrate())));
    Click("Body/Confirm");
    EXPECT_EQ(account.HardCurrency(), gold - PriceOfCrate());
}

TEST_F(ShopScreenTest, WhatIsFreeAgainComesWhileTheShopIsOpen) {
    OpenShop(UI::ShopTab::EventKits, 74);
    Click("LanternStall/Buy");
    Click("3 lanterns/Buy");
    TakeRewards();
    EXPECT_THAT(Texts("Choices"), Not(Contains(HasSubstr("3 lanterns"))));
    Advance(86'400);
    // The choices stay open over the turn of the day. The free lanterns must come back to them
    // without the card being pressed again.
    EXPECT_TRUE(RunUntil([] { return testing::Value(Texts("Choices"), Contains(HasSubstr("3 lanterns"))); }, 40));
}

TEST_F(ShopScreenTest, AGiftsRowNamesWhatIsInIt) {
    ServedPlayer& anna = server.AddPlayer("Anna");
    // Three kinds of gift from the same friend, so the sender can't tell the rows apart. Each row
    // must name its own content: the cash, the lanterns and the hero of the shards.
    for (const Meta::KitReward& gift :
         {Goods::Money(Meta::Currency::Soft, 400), Goods::Money(Meta::Currency::Event, 3),
          Meta::KitReward{.type = Meta::KitRewardType::HeroShards, .heroId = Data::HeroId(4), .heroShards = 5}})
        server.SendMail(*player, Meta::InboxType::Gift,
                        {.type = Meta::InboxMessage::Type::Gift, .rewards = {gift}, .bindings = {anna.account.name}});
    Open<UI::InboxMessagesScreen>();
    Click("Gifts");
    EXPECT_THAT(Texts(), IsSupersetOf({HasSubstr(UIConfig::FormatSoftCurrency(400)),
                                       HasSubstr(UIConfig::FormatEventCurrency(3)), HasSubstr("Ilka")}));
}

// A request of anybody's own making.
TEST_F(ShopScreenTest, AKitHoldsWhatItsCardOffersAndNothingElse) {
    server.AddClan(*player, "Gulls", "GUL").clan.itemIds = {1}; // which lends him the avatar that he buys
    const auto& kit = *ProductPlacementCollection::Instance().GetItem<StarterKit>(14);
    const StarterKit::Content shown = kit.ShownContent();
    // Exactly what the card shows, at its price. The others are copies that differ from it in one
    // field, so a refusal can only come from that field.
    Meta::BuyCustomKitRequest fair;
    fair.productPlacementId = kit.ProductPlacementId();
    fair.weaponId = shown.weapon->WeaponId();
    fair.weaponSkinId = shown.weaponSkin->WeaponSkinId();
    fair.avatarId = shown.avatar->AvatarId();
    fair.currency = kit.SalePrice().type;
    fair.price = static_cast<std::uint32_t>(kit.SalePrice().Value());
    auto withHero = fair, dearWeapon = fair, withoutFinish = fair;
    withHero.heroId = Data::HeroId(6);
    dearWeapon.weaponId = Data::WeaponId(49);
    withoutFinish.weaponSkinId = {};
    // Sends a request past the screens, which would never put it together. The result stays empty
    // if no answer comes; an empty one equals neither of the expected results, so the check fails.
    const auto ask = [this](const Meta::BuyCustomKitRequest& request) {
        std::optional<Meta::BuyResult> result;
        Meta::ServerConnection::Ask(request, [&](const auto& response) { result = response.result; }, {});
        RunUntil([&] { return result.has_value(); });
        return result;
    };
    // The three refusals come first. If one of them were accepted, it would give him things from
    // the kit and spoil the fair request that follows.
    for (const auto& request : {withHero, dearWeapon, withoutFinish})
        EXPECT_EQ(ask(request), Meta::BuyResult::PurchaseUnavailable);
    EXPECT_EQ(ask(fair), Meta::BuyResult::Success);
    EXPECT_EQ(ask(fair), Meta::BuyResult::PurchaseUnavailable) << "he has it now";
}

// Nobody is promised what he can't get any more.
TEST_F(ShopScreenTest, CardsGoWithTheLastOfWhatTheyPromise) {
    const auto isSold = [](int id) {
        return ProductPlacementCollection::Instance().GetItem<ProductPlacement>(id)->Enabled();
    };
    constexpr int newWeapon = 14, sevenDays = 30, lanternThanks = 75;
    // All three are on sale to begin with. Otherwise finding them gone at the end would prove
    // nothing.
    for (const int id : {newWeapon, sevenDays, lanternThanks})
        EXPECT_TRUE(isSold(id)) << id;
    std::vector<Meta::KitReward> all;
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetEquippableWeapons())
        all.push_back({.type = Meta::KitRewardType::Weapon, .weaponId = weapon->WeaponId()});
    server.Give(*player, all);
    // The marathon's rewards are all claimed, so a card that speeds them up has nothing left to
    // give.
    Served().activeMarathon->claimedRewardsCount = 7;
    server.Give(*player, {{.type = Meta::KitRewardType::Hat, .hatId = Data::HatId(3)}}); // one of three
    Goods::Of(Served().heroes, Data::HeroId(4)).level = 50;                              // and another one
    Tell();
    for (const int id : {newWeapon, sevenDays})
        EXPECT_FALSE(isSold(id)) << id;

    EXPECT_FALSE(isSold(lanternThanks)) << "only one of the three is left to buy";
}

TEST_F(ShopScreenTest, TheThanksAreForWhatWasBought) {
    server.Give(*player, {{.type = Meta::KitRewardType::Hat, .hatId = Data::HatId(3)}});
    Served().eventCurrency = 60;
    Tell();
    OpenShop(UI::ShopTab::EventKits);
    // One of the things whose purchase counts is his already. The card asks for two, which he can
    // still reach with the rest, and the thing he was given counts for nothing.
    EXPECT_THAT(Texts("LanternThanks"), Contains("0 / 2"));
    Click("LanternCrate/Buy");
    Click("Body/Confirm");
    TakeRewards();
    EXPECT_THAT(Texts("LanternThanks"), Contains("1 / 2"));
}

TEST_F(ShopScreenTest, WhoHasBoughtTheGiftThatHeHasEarnedGetsSomethingElse) {
    // Two purchases are on record, which completes what the card asks for. The taunt that it
    // promises is his by then, so cash takes its place.
    Served().productPlacements = {{.id = Data::PPID(70), .purchasesCount = 1},
                                  {.id = Data::PPID(71), .purchasesCount = 1}};
    server.Give(*player, {{.type = Meta::KitRewardType::Emotion, .emotionId = Data::HeroEmotionId(6)}});
    OpenShop(UI::ShopTab::EventKits);
    const std::string cash = UIConfig::FormatSoftCurrency(1500);
    EXPECT_THAT(Texts("LanternThanks"), Contains(cash));
    const std::int64_t before = account.SoftCurrency();
    Click("LanternThanks/Buy");
    // Checked before the box is seen: the money belongs to him from the press on, and the box
    // merely shows it.
    EXPECT_EQ(account.SoftCurrency(), before + 1500);
    SeeRewards();
    EXPECT_THAT(Texts("ShopScreen"), Not(Contains("Thank you")));
}

TEST_F(ShopScreenTest, WhoHasTakenAnEarnedGiftElsewhereReadsThatItIsHis) {
    Served().productPlacements = {{.id = Data::PPID(70), .purchasesCount = 1},
                                  {.id = Data::PPID(71), .purchasesCount = 1}};
    Tell();
    OpenShop(UI::ShopTab::EventKits);
    // Put on record without telling the client, whose card still offers the gift. The refusal must
    // name the true reason.
    Served().productPlacements.push_back({.id = Data::PPID(75), .purchasesCount = 1});
    Click("LanternThanks/Buy");
    EXPECT_EQ(Dialog(), "You have this reward already.");
}

TEST_F(ShopScreenTest, AnAnswerThatComesLateReachesTheAccount) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    server.Stall<Meta::BuyKitRequest>();
    Click("DockersCrate/Buy");
    Click("Body/Confirm");
    // He leaves the shop while the answer is held back. When it is released, the screen that asked
    // is gone, and the purchase must reach the account all the same.
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    server.Release();
    Settle();
    EXPECT_EQ(account.GetPurchasesCount(Data::PPID(dockersCrate)), 1);
}

TEST_F(ShopScreenTest, AnOfferIsBoughtOrClosed) {
    const auto offer = [] {
        return PPIDExtensions::GetData(Data::PPID(dockersCrate))
            ->ShowAsOffer(PurchaseContext::Offer, AbstractOffer::ContextType::StartScreen);
    };
    ASSERT_TRUE(offer());
    Settle();
    EXPECT_THAT(Texts("OfferPopup"), AllOf(Contains("Dockers’ Crate"), Not(Contains("Just for you"))));
    Click("OfferPopup/No");
    EXPECT_FALSE(UIManager::Instance()->PopupMessages().IsAnyPopupVisible());
    // Shown a second time after he declined it: closing an offer uses nothing up, and it can still
    // be bought.
    ASSERT_TRUE(offer());
    Settle();
    Click("OfferPopup/Buy");
    Click("Body/Confirm");
    EXPECT_EQ(account.GetPurchasesCount(Data::PPID(dockersCrate)), 1);
    EXPECT_EQ(Screen(), "KitOpeningScreen");
}

TEST_F(ShopScreenTest, AnOfferShowsWhatHeCanStillGet) {
    constexpr int lanternCrate = 70, welcomeCrate = 91, topHat = 3, wave = 4, bolt = 3;
    // Shows the offer, reads it and closes it again, so that the next call starts without a popup.
    // What he owns is to be changed and told between the calls.
    const auto texts = [&](int crate = lanternCrate) {
        EXPECT_TRUE(PPIDExtensions::GetData(Data::PPID(crate))
                        ->ShowAsOffer(PurchaseContext::Offer, AbstractOffer::ContextType::StartScreen));
        Settle();
        std::vector<std::string> shown = Texts("OfferPopup");
        Click("OfferPopup/No");
        return shown;
    };
    EXPECT_THAT(texts(), AllOf(Contains("Ilka"), Contains("Top Hat")));
    Goods::Of(Served().hats, Data::HatId(topHat));
    Goods::Of(Served().emotions, Data::HeroEmotionId(wave));
    Tell();
    EXPECT_THAT(texts(), AllOf(Contains("Ilka"), Contains(HasSubstr("Spin")), Not(Contains("Top Hat"))));
    EXPECT_THAT(texts(welcomeCrate),
                AllOf(Contains("Bolt"), Contains(HasSubstr("1,500<")), Not(Contains(HasSubstr("  +")))))
        << "each once";
    Goods::Of(Served().heroes, Data::HeroId(bolt)).level = 50;
    Tell();
    // Bolt needs no shards any more, so he leaves the list. The plus sign after the figure tells
    // that the amount can come out higher, as his part goes to the other things.
    EXPECT_THAT(texts(welcomeCrate), AllOf(Not(Contains("Bolt")), Contains(HasSubstr("1,500+"))))
        << "the third thing is more of the others";
    // A cast to a reference throws if the product isn't a Kit, so no null has to be checked. The
    // same rule for the amounts has to hold in the offer, on the card and in the popup.
    const auto& kit = dynamic_cast<const Kit&>(*PPIDExtensions::GetData(Data::PPID(welcomeCrate)));
    EXPECT_THAT(UI::KitContentValueView::TextOfExtras(kit.KitItemsListId()),
                AllOf(HasSubstr("1,500+"), HasSubstr("80+"), Not(HasSubstr("10"))))
        << "so says its card";
    UI::RewardPopupMessage::TryToShow();
    Settle();
    EXPECT_THAT(Texts("RewardPopup"), Contains(HasSubstr("1,500+"))) << "and who praises it";
}

TEST_F(ShopScreenTest, AnOpenOfferForgetsWhatHeGetsElsewhere) {
    constexpr int lanternCrate = 70, topHat = 3;
    ASSERT_TRUE(PPIDExtensions::GetData(Data::PPID(lanternCrate))
                    ->ShowAsOffer(PurchaseContext::Offer, AbstractOffer::ContextType::StartScreen));
    Settle();
    // Changed while the offer is open. Its list has to drop the hat at once and keep the things he
    // can still get.
    Goods::Of(Served().hats, Data::HatId(topHat));
    Tell();
    EXPECT_THAT(Texts("OfferPopup"), AllOf(Contains("Ilka"), Not(Contains("Top Hat"))));
}

TEST_F(ShopScreenTest, AnOfferOfHisOwnClosesOnceItIsBoughtThoughTheAnswerGotLost) {
    Served().offers = {{.offerId = Data::OfferId(2), .timeout = 3600}};
    Tell();
    ASSERT_TRUE(PPIDExtensions::GetData(Data::PPID(dockersCrate))
                    ->ShowAsOffer(PurchaseContext::Offer, AbstractOffer::ContextType::ShopScreen));
    Settle();
    ASSERT_THAT(Texts("OfferPopup"), Contains("Once at this price"));
    // No answer to a purchase ever comes here; the offer sees merely that its special price is
    // gone and that the hero needs no more shards. This has to be enough for it to close.
    Served().offers.clear();
    constexpr int ilka = 4; // for whom the crate brought the last shards
    Goods::Of(Served().heroes, Data::HeroId(ilka)).level = 50;
    Tell();
    Settle();
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, AnOfferOfSeveralAmountsLeadsToTheirChoice) {
    constexpr int boltShards = 2;
    // Once from the start screen and once from within the shop, since the way to the choices
    // differs. Both end at home, so the second round starts from a clean menu.
    for (const bool isInShop : {false, true}) {
        if (isInShop)
            OpenShop(UI::ShopTab::Sales);
        ASSERT_TRUE(PPIDExtensions::GetData(Data::PPID(boltShards))
                        ->ShowAsOffer(PurchaseContext::Offer, AbstractOffer::ContextType::StartScreen));
        Settle();
        Click("OfferPopup/Buy");
        const std::int64_t cash = account.SoftCurrency();
        Click("5 \ue005/Buy");
        Click("Body/Confirm");
        // Paid at the confirmation. After the box the offer must not come back, as he has just
        // bought what it offered.
        EXPECT_EQ(account.SoftCurrency(), cash - 800);
        TakeRewards();
        EXPECT_EQ(Popup(), "") << "he has it";
        Click("Navigation/Home");
    }
}

TEST_F(ShopScreenTest, AnOfferThatTheServerWithdrawsCanStillBeClosed) {
    ProductPlacement* crate = PPIDExtensions::GetData(Data::PPID(dockersCrate));
    ASSERT_TRUE(crate->ShowAsOffer(PurchaseContext::Offer, AbstractOffer::ContextType::StartScreen));
    Settle();
    auto& products = ProductPlacementCollection::Instance().elements;
    const auto all = products;
    // The crate is taken out just long enough to make a patch without it, and then put back.
    // Applying the patch is what withdraws it, with its offer still on screen.
    std::erase(products, crate);
    const auto patch = DataUpdateManager::dataPatch().Create();
    products = all;
    ASSERT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(patch));
    Click("OfferPopup/No");
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, TheWayToGoldIsDarkWhereGoldIsSold) {
    Click("Gold/Add");
    const Engine::Transform& balances = *UIManager::Instance()->CurrentScreen()->GetTransform().Find("Balances");
    // Tells whether a button can be pressed. The balances are looked up once, so this holds only
    // while the same screen stays open, as it does when the page changes from gold to cash.
    const auto isLit = [&](const char* button) {
        return balances.Find(button)->GetComponent<Engine::Selectable>()->IsInteractable();
    };
    EXPECT_FALSE(isLit("Gold/Add"));
    EXPECT_TRUE(isLit("Cash/Add"));
    Click("Cash/Add");
    EXPECT_TRUE(isLit("Gold/Add"));
}

TEST_F(ShopScreenTest, AnOfferWaitsUntilThePlayerIsDoneAndThenStaysAwayForAWhile) {
    // Offers that come by themselves are switched on here, and the component that shows them is
    // enabled below. Until both are done, none comes unasked.
    MetaOffersConfig::Instance().showsUnasked = true;
    Served().offers.push_back({.offerId = Data::OfferId(3), .timeout = 86'400}); // shards for less
    Tell();
    Click("Loadout");
    UIManager::Instance()->PopupMessages().GetComponent<UI::ContextOffers>()->SetEnabled(true);
    Click("Operator");
    EXPECT_EQ(Popup(), "") << "he reaches what he pressed";
    Click("Navigation/Home");
    ASSERT_EQ(Screen(), "EquipmentScreen");
    EXPECT_EQ(Popup(), "") << "he may still change more";
    Click("Navigation/Home");
    ASSERT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(Popup(), "") << "he may be about to play";
    // It comes once he has stood still on the start screen. Before that, three screens in a row
    // had to stay free of it.
    ASSERT_TRUE(RunUntil([] { return Popup() == "OfferPopup"; }, 6));
    // Presses and releases Escape by hand, with one step for each. The first call comes right
    // after the popup has appeared and must not close it; the second comes after it could be read.
    const auto goBack = [&] {
        for (const bool isDown : {true, false}) {
            Engine::Input::TellKey(Engine::Key::Escape, isDown);
            world.Step();
        }
        Settle();
    };
    goBack();
    EXPECT_EQ(Popup(), "OfferPopup") << "he meant what was there before";
    world.Run(0.1);
    EXPECT_TRUE(Engine::EventSystem::IgnoresPresses()) << "what it offers waits until he has read it";
    goBack();
    EXPECT_EQ(Popup(), "") << "he has seen it";
    Click("Loadout");
    Click("Operator");
    Click("Navigation/Home");
    Click("Navigation/Home");
    // The same way through the menus as before, and no offer this time, because he has closed it.
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, AnOfferOfShardsSaysWhenTheHeroHasEnough) {
    Served().offers.push_back({.offerId = Data::OfferId(3), .timeout = 86'400});
    // These shards are his before the shop opens, so the card has to say that they are enough
    // rather than urge him to buy more.
    Goods::Of(Served().heroes, Data::HeroId(3)).shards = 60;
    Tell();
    OpenShop(UI::ShopTab::Shards, 2);
    EXPECT_THAT(Texts("HeroShards"), Contains(AllOf(StartsWith("You have enough"), HasSubstr("one purchase"))));
}

TEST_F(ShopScreenTest, AnOfferSellsWhatTheShopOtherwiseLacks) {
    // Lays a few fields over a live record. The tests' own configuration is changed this way
    // without a patch, so it has to happen before the shop builds its cards.
    const auto change = [](auto& record, const char* json) {
        Engine::FromJson(Engine::Json::Parse(json), record);
    };
    change(*ProductPlacementCollection::Instance().GetItem<Kit>(dockersCrate), R"({"_enableStatus": false})");
    // The crate itself is switched off, and the offer's modifier switches it on again. Only while
    // that offer runs can it be bought.
    change(*ProductPlacementModifierCollection::Instance().GetItem<KitModifier>(2),
           R"({"_overrideEnableStatus": true, "_enableStatus": true})");
    Served().offers.push_back({.offerId = Data::OfferId(2), .timeout = 86'400});
    Tell();
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    Click("DockersCrate/Buy");
    Click("Body/Confirm");
    TakeRewards();
    // 1,000 at the start less the offer's 120: the lower price applies as well, not just the
    // permission to buy.
    EXPECT_EQ(Served().hardCurrency, 1'000 - 120);
}

TEST_F(ShopScreenTest, TheSameAmountOfShardsIsSoldForCashOrGold) {
    HeroShards& shards = *ProductPlacementCollection::Instance().GetItem<HeroShards>(
        ProductPlacementCollection::Instance().GetShardsId(Data::HeroId(3)).Value());
    // Two sets of the same quantity, told apart by their currency alone. If a choice were looked
    // up by its quantity, the first would be found for both.
    Engine::FromJson(Engine::Json::Parse(R"({"_sets": [{"quantity": 5, "basePrice": {"type": "Soft", "_value": 800}},
                                                       {"quantity": 5, "basePrice": {"type": "Hard", "_value": 40}}]})"),
                     shards);
    OpenShop(UI::ShopTab::Shards, shards.id);
    Click("HeroShards/Buy");
    // The last text belongs to the second set, the one for gold. 40 pieces must be gone from the
    // gold; a mix-up would have taken cash.
    Click(Texts("Choices").back());
    Click("Body/Confirm");
    EXPECT_EQ(Served().hardCurrency, 1'000 - 40);
}

TEST_F(ShopScreenTest, WhoIsSentToPlansComesBackToThemAfterAPurchase) {
    OpenShop(UI::ShopTab::Shards, 2);
    // Leaves other choices unfolded on the same page, so that being sent to the plans has to
    // replace them.
    Click("HeroShards/Buy");
    Click("Navigation/Home");
    UI::OpenIntelShop(Price(Meta::Currency::CommonIntel, 5));
    Settle();
    const std::string price = Texts("Choices")[1];
    Click(price);
    Click("Body/Confirm");
    TakeRewards();
    // The choices to which he was sent are still open after the box, so he can buy the same once
    // more.
    EXPECT_THAT(Texts("Choices"), Contains(price));
}

TEST_F(ShopScreenTest, WhoIsSentToAProductIsOfferedIt) {
    // Three purchases use the crate up, so the page is built without its card. Clearing them while
    // he is at home brings the product back behind a page that doesn't know of it yet.
    Served().productPlacements = {{.id = Data::PPID(dockersCrate), .purchasesCount = 3}};
    Tell();
    OpenShop(UI::ShopTab::Sales); // where it isn't yet
    Click("Navigation/Home");
    Served().productPlacements.clear();
    Tell();
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, dockersCrate);
    Settle();
    EXPECT_EQ(Popup(), "OfferPopup");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Popup(), "");
    EXPECT_EQ(Screen(), "ShopScreen");
    Click("Navigation/Home");
    // Without a tab there is no page to show, so he stays where he is.
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::None, dockersCrate);
    Settle();
    EXPECT_EQ(Screen(), "StartScreen") << "nothing is sold there";
}

TEST_F(ShopScreenTest, PlansAreBought) {
    OpenShop(UI::ShopTab::Shards, 55);
    const std::int64_t cash = account.SoftCurrency();
    Click("Plans/Buy");
    Click("50 \ue009 (Common)/Buy");
    Click("Body/Confirm");
    TakeRewards();
    EXPECT_EQ(account.SoftCurrency(), cash - 900);
    EXPECT_EQ(account.GetIntelCount(Meta::ItemRarity::Common), 50);
}

TEST_F(ShopScreenTest, WhoHasMadeAllReadsThatHeNeedsNoPlans) {
    // Gives him each module, and each operator as many talents as his tree has nodes. With both
    // complete, no plans are needed any more.
    for (const ModuleData* module : ModulesDataCollection::Instance().GetItems())
        Goods::Of(Served().modules, module->ModuleId());
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        Goods::Of(Served().heroes, hero->HeroId())
            .talents.resize(
                static_cast<std::size_t>(TalentTreeIdExtensions::GetData(hero->TalentTree())->NodesCount()));
    Tell();
    OpenShop(UI::ShopTab::Shards, 55);
    const auto saysSo = Contains("You have made all modules and talents, and need no more blueprints.");
    EXPECT_THAT(Texts("Plans"), saysSo);
    // One talent less is enough for the message to go, so it depends on the last missing piece and
    // not on a rough share.
    Served().heroes.front().talents.pop_back();
    Tell();
    EXPECT_THAT(Texts("Plans"), Not(saysSo));
}

TEST_F(ShopScreenTest, AHeroIsSoldNoMoreShardsThanHisLastLevelTakes) {
    constexpr int boltsShards = 2;
    auto& bolt = Goods::Of(Served().heroes, Data::HeroId(3));
    bolt.level = 4;
    // Compares with the text as the interface would write it for 5, 15 and 40 shards, so other
    // texts on the page that hold the same figures don't count.
    const auto isSet = [](const std::string& text) {
        return std::ranges::any_of(std::array{5, 15, 40}, [&](int amount) {
            return text == UIConfig::FormatShards(amount, Meta::ItemRarity::Uncommon);
        });
    };
    // The more he owns, the fewer sets remain: with none all three, with 38 the set of 40 is gone,
    // and with 46 just one is left. A set that would go beyond his last level isn't offered.
    for (const auto& [owned, sets] : {std::pair(0, 3), std::pair(38, 2), std::pair(46, 1)}) {
        bolt.shards = static_cast<std::uint16_t>(owned);
        Tell();
        OpenShop(UI::ShopTab::Shards, boltsShards);
        Click("HeroShards/Buy");
        const std::vector<std::string> texts = Texts("Pages");
        EXPECT_EQ(std::ranges::count_if(texts, isSet), sets) << "who has " << owned;
        Click("Navigation/Home");
    }
}

TEST_F(ShopScreenTest, PlansAreTurnedIntoRarerOnes) {
    Served().intels = {{.rarity = Meta::ItemRarity::Common, .amount = 10}};
    Tell();
    OpenShop(UI::ShopTab::Shards, 7600);
    Click("PlansWorkshop/Buy");
    Click("Amount/Max");
    Click("IntelWorkshopPopup/Convert");
    // Three common plans make one of the next rarity. Of ten, nine are used for three and one
    // stays, as it can't make a whole one.
    EXPECT_EQ(account.GetIntelCount(Meta::ItemRarity::Common), 1);
    EXPECT_EQ(account.GetIntelCount(Meta::ItemRarity::Uncommon), 3);
    EXPECT_THAT(Texts("IntelWorkshopPopup"), Contains(HasSubstr("It takes")));

    // Asks for nine legendary plans and names none to give for them. The server must not hand them
    // out, whatever the screens would allow.
    Meta::ConvertIntelsRequest forNothing; // of anybody's own making
    forNothing.desiredIntels = {Meta::ItemRarity::Legendary, 9};
    Meta::ServerConnection::Ask(forNothing, [](const auto&) {}, {});
    Settle();
    Tell();
    EXPECT_EQ(account.GetIntelCount(Meta::ItemRarity::Legendary), 0);
}

TEST_F(ShopScreenTest, TheStartScreenLeadsToTheEventsShopAndThePass) {
    Click("Shop/Wide");
    EXPECT_THAT(Texts("Pages"), Contains("Lantern Crate"));
    Click("Navigation/Home");
    Click("Shop/Vip");
    EXPECT_EQ(Screen(), "VipShopScreen");
    Click("Navigation/Home");
    Click("BattlePass/Content");
    EXPECT_EQ(Screen(), "BattlePassScreen");
}

TEST_F(ShopScreenTest, ACrateIsPraisedUntilItIsBought) {
    UI::RewardPopupMessage::TryToShow();
    Settle();
    ASSERT_EQ(Popup(), "RewardPopup");
    EXPECT_THAT(Texts("RewardPopup"), Contains("WELCOME ABOARD"));
    // Changed while the popup is open. Once the configuration has moved, the button has to name
    // the price that will really be taken.
    Engine::FromJson(Engine::Json::Parse(R"({ "_salePrice": { "_value": 37 } })"),
                     *ProductPlacementCollection::Instance().GetItem<Kit>(91));
    MoveConfiguration();
    EXPECT_THAT(Texts("RewardPopup/Buy"), Contains(HasSubstr("37"))) << "as newer configuration says";
    Click("RewardPopup/Buy");
    Click("Body/Confirm");
    TakeRewards("StartScreen");
    EXPECT_EQ(account.GetPurchasesCount(Data::PPID(91)), 1);
    UI::RewardPopupMessage::TryToShow();
    // After the purchase there is nothing left to praise, so the attempt to show it must come to
    // nothing.
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, WhoLooksIntoAPraisedCrateComesBackToIt) {
    UI::RewardPopupMessage::TryToShow();
    Settle();
    // Two different rewards, one after the other, so it also shows that the popup can be left and
    // found again more than once.
    for (const char* reward : {"Reward1", "Reward3"}) {
        Click(reward);
        EXPECT_EQ(Screen(), "KitRewardsPreviewScreen");
        Press(Engine::Key::Escape);
        ASSERT_EQ(Popup(), "RewardPopup");
        world.Run(1); // he sees it
    }
    Press(Engine::Key::Escape);
    EXPECT_EQ(Popup(), "");
}

TEST_F(ShopScreenTest, ACrateBoughtOnAnotherDeviceIsPraisedNoLonger) {
    UI::RewardPopupMessage::TryToShow();
    Settle();
    ASSERT_THAT(Texts("RewardPopup"), Contains("Bolt"));
    // Level 6 takes Bolt off the list, but the crate holds other things and stays. Only its
    // purchase closes the popup.
    for (auto& hero : Served().heroes) // who need no more shards from there on
        hero.level = 6;
    Tell();
    EXPECT_THAT(Texts("RewardPopup"), Not(Contains("Bolt")));
    ASSERT_EQ(Popup(), "RewardPopup");
    Meta::BuyKitRequest crate;
    crate.kitId = Data::PPID(91);
    crate.currency = Meta::Currency::Hard;
    crate.price = 40;
    // Answered by the server directly, past the client, as a purchase on another device would be.
    // The price has to match the configured one, or it would be refused.
    ASSERT_EQ(server.Answer(*player, crate).result, Meta::BuyResult::Success);
    Tell();
    EXPECT_EQ(Popup(), "");
}

// Gives these tests a suite name of their own; everything else comes from the menus without a
// server.
struct ShopWithoutServerTest : OfflineMenus {};

TEST_F(ShopWithoutServerTest, EachButtonSaysWhatItNeeds) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales);
    Settle();
    // Four kinds of product, whose purchases begin in different ways. Each must end at the same
    // hint, and Escape clears it before the next is pressed.
    for (const std::string product : {"DockersCrate", "ClubPassKit", "NewWeapon", "SevenDays"}) {
        Click(product + "/Buy");
        EXPECT_THAT(Dialog(), HasSubstr("connection")) << product;
        Press(Engine::Key::Escape);
    }
    Click("PeriodicReward/Buy");
    Click("PeriodicRewardPopup/Body/Club");
    EXPECT_THAT(Dialog(), HasSubstr("connection"));
}

TEST_F(ShopScreenTest, TabsLeadToWhatTheySell) {
    OpenShop(UI::ShopTab::Sales);
    Click("Tabs/Gold");
    EXPECT_THAT(Texts("Pages"), Contains("Handful of gold"));
    Click("Tabs/Event");
    EXPECT_THAT(Texts("Pages"), Contains("Lantern Crate"));
    Click("Tabs/HeroShards");
    Click("Navigation/Home");
    EXPECT_EQ(Screen(), "StartScreen");
    OpenShop(UI::ShopTab::Sales);
    EXPECT_THAT(Texts("CaptainsCabin/Timer"), Not(IsEmpty())) << "it closes with the month";
    EXPECT_TRUE(PPIDExtensions::GetData(Data::PPID(27))->HasAlert()) << "a gift lies there";
    Click("CaptainsCabin/Buy");
    EXPECT_EQ(Screen(), "VipShopScreen");
}

// Popups come only to who is logged in; whoever asks for one is told.
TEST_F(OfflineMenus, WhatNeedsAServerSaysSo) {
    EXPECT_THAT(UI::AlertManager::GetAlerts<UI::AbstractAlert>(), IsEmpty());
    // Opens the shop at each product, and clicks by its configured name, which is also the name of
    // its card. The trace prints it with any failure in the round.
    for (const int product : {14, 23, 30, 91}) {
        const std::string& name = PPIDExtensions::GetData(Data::PPID(product))->name;
        SCOPED_TRACE(name);
        UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, product, true);
        Settle();
        Click(name + "/Buy");
        EXPECT_THAT(Dialog(), StartsWith("This needs a connection to the server."));
        Click("Body/Ok");
    }
}

TEST_F(OfflineMenus, TheStartScreenLeadsToWhatItNames) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 3900, true);
    Settle();
    // Opened at a product further down, the page doesn't show the first card. Opened at that card
    // itself it does, so the product decides which part of the list is seen.
    EXPECT_THAT(Texts("Pages"), Not(Contains("Your reward")));
    Press(Engine::Key::Escape);
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 19, true); // the first one
    Settle();
    EXPECT_THAT(Texts("Pages"), Contains("Your reward"));
}

TEST_F(ShopScreenTest, AServerWithoutNewFreeGoodsIsLeftInPeace) {
    Open<UI::ShopScreen>();
    // Two days pass, so the free goods would be due again, yet this server brings none. The shop
    // must not go on asking for them.
    Advance(2 * 86'400);
    world.Run(3);
    // The two sets of goods ask once each. A higher count would mean that the page repeats a
    // question which has already been answered.
    EXPECT_EQ(server.Count<Meta::GiftGoodsRequest>(), 2) << "one for each set of goods";
}

} // namespace
