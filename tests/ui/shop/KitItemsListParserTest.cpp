/*
 * Gives the kit parser lists of goods and templates of slots and checks what the slots are filled
 * with: heroes, skins, finishes, amounts or money. Some tests build list and look by hand in the
 * fixture, whose helper parses them anew at every call. Others take configured kits by id and
 * watch the outcome change with the player's account. Such changes are made on the server's side
 * first and have to reach the client before the parser is asked again.
 */
#include "ui/shop/KitItemsListParser.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponLooks.h"
#include "meta/messages/AccountSnapshot.h"
#include "shop/ItemsList.h"
#include "shop/products/Kits.h"
#include "ui/ServedMenus.h"
#include "ui/loadout/CharacterAbilitiesView.h"

using namespace Game;
using namespace Game::UI;
using testing::ElementsAre, testing::IsEmpty;

namespace {

struct KitItemsListParserTest : ServedMenus {
    // The reference points into the vector and may dangle after the next Add, so the tests set the
    // one field they need in the same statement.
    Item& Add(Meta::KitRewardType type) {
        Item& item = list.items.emplace_back();
        item.type = type;
        return item;
    }
    void AddSlot(VisualElementType type, bool isInOffers = true) {
        KitBundleViewTemplate::Element& slot = look.elements.emplace_back();
        slot.type = type;
        slot.settings.enabled = true;
        slot.offerSettings.enabled = isInOffers;
    }
    // Parses on each call, so slots and items added in between are seen; the result is a copy that
    // outlives the parsed data.
    std::vector<VisualData::Element> Elements(VisualDataType place = VisualDataType::Kit) const {
        return KitItemsListParser::GetVisualData(list, look, place).elements;
    }

    ItemsList list;
    KitBundleViewTemplate look;
    const HeroData& castor = *HeroIdExtensions::GetData(Data::HeroId(1));
    const HeroData& bolt = *HeroIdExtensions::GetData(Data::HeroId(3));
};

TEST_F(KitItemsListParserTest, EachHeroIsShownOnceAndOnlyWhereItsPlaceIsSeen) {
    Add(Meta::KitRewardType::Hero).heroId = castor.HeroId();
    Add(Meta::KitRewardType::Hero).heroId = bolt.HeroId();
    // Switched off for offers, so an offer must pass over this slot and put the first hero,
    // castor, into the second; bolt is then left without a place.
    AddSlot(VisualElementType::Hero, false);
    AddSlot(VisualElementType::Hero);
    const auto kit = Elements(), offer = Elements(VisualDataType::Offer);
    EXPECT_EQ(kit[0].heroesData.front().heroId, castor.HeroId());
    EXPECT_EQ(kit[1].heroesData.front().heroId, bolt.HeroId());
    EXPECT_EQ(kit[0].heroesData.front().skinId, castor.ActualAccountData().skinId) << "as the player has him";
    EXPECT_THAT(offer[0].heroesData, IsEmpty());
    EXPECT_EQ(offer[1].heroesData.front().heroId, castor.HeroId());
}

TEST_F(KitItemsListParserTest, AHeroOfWhomThereAreShardsWearsThePlayersHat) {
    Served().hats.push_back({.id = Data::HatId(3)});
    for (auto& hero : Served().heroes)
        hero.hatId = Data::HatId(3);
    Tell();
    Add(Meta::KitRewardType::HeroShards).heroId = castor.HeroId();
    AddSlot(VisualElementType::HeroInLaurel);
    EXPECT_EQ(Elements().front().heroesData.front().hatId, Data::HatId(3));
}

TEST_F(KitItemsListParserTest, TwoHeroesWearWhatIsTheirs) {
    Add(Meta::KitRewardType::Hero).heroId = castor.HeroId();
    Add(Meta::KitRewardType::Hero).heroId = bolt.HeroId();
    // The skins stand in the opposite order to the heroes: matched by position, each hero would
    // get the other's.
    Add(Meta::KitRewardType::HeroSkin).heroSkinId = bolt.skins.back();
    Add(Meta::KitRewardType::HeroSkin).heroSkinId = castor.skins.back();
    AddSlot(VisualElementType::TwoHeroes);
    const auto heroes = Elements().front().heroesData;
    EXPECT_EQ(heroes[0].skinId, castor.skins.back());
    EXPECT_EQ(heroes[1].skinId, bolt.skins.back());
}

TEST_F(KitItemsListParserTest, AKitDoesNotShowAHeroOfWhomThePlayerHasAllShards) {
    const auto* welcome = ProductPlacementCollection::Instance().GetItem<AbstractKit>(91);
    const auto elements = [welcome] {
        return KitItemsListParser::GetVisualData(*welcome, VisualDataType::Offer).elements.size();
    };
    // Three elements for a player who still lacks shards; with 60,000 for every hero, the hero's
    // element drops out and two are left.
    EXPECT_EQ(elements(), 3u);
    for (Meta::Account::Hero& hero : Served().heroes)
        hero.shards = 60'000;
    Tell();
    EXPECT_EQ(elements(), 2u);
}

TEST_F(KitItemsListParserTest, TheWardrobeShowsOutfitsThatCanStillBeInIt) {
    const auto* wardrobe = ProductPlacementCollection::Instance().GetItem<AbstractKit>(3900);
    const auto first = [wardrobe] {
        return KitItemsListParser::GetVisualData(*wardrobe, VisualDataType::Kit).elements.front().heroSkinId;
    };
    const Data::HeroSkinId owned = first();
    server.Give(*player, {{.type = Meta::KitRewardType::HeroSkin, .heroSkinId = owned}});
    Settle();
    EXPECT_NE(first(), owned);
    // An invalid id would also differ from the owned one, so the check above isn't enough by
    // itself.
    EXPECT_TRUE(first().IsValidValue());
}

TEST_F(KitItemsListParserTest, AWeaponShowsTheFinishThatHasAPlaceOfItsOwn) {
    Add(Meta::KitRewardType::Weapon).weaponId = Data::WeaponId(1);
    Add(Meta::KitRewardType::WeaponSkin).weaponSkinId = Data::WeaponSkinId(2);
    AddSlot(VisualElementType::Weapon);
    AddSlot(VisualElementType::WeaponSkin);
    // The weapon's own slot must take finish 2 as well, though the weapon item names none.
    for (const VisualData::Element& element : Elements())
        EXPECT_EQ(element.weaponSkinId, Data::WeaponSkinId(2));
}

// It is for all weapons, and where it comes it is seen on his own.
TEST_F(KitItemsListParserTest, AFinishIsOfferedOnTheWeaponInHisHands) {
    Add(Meta::KitRewardType::WeaponSkin).weaponSkinId = Data::WeaponSkinId(4);
    AddSlot(VisualElementType::WeaponSkin);
    const Data::WeaponId own = CharacterAbilitiesView::SeenWeapon();
    // If the finish belonged to the weapon in his hands, the last check would hold even for a
    // parser that ignores what he carries.
    ASSERT_NE(own, WeaponSkinIdExtensions::GetData(Data::WeaponSkinId(4))->weaponId);
    EXPECT_EQ(Elements().front().weaponId, own);
}

TEST_F(KitItemsListParserTest, AmountsAndMoneyComeFromTheList) {
    Add(Meta::KitRewardType::SoftCurrency).minValue = 500;
    AddSlot(VisualElementType::CurrencyKit);
    AddSlot(VisualElementType::CurrencyKit);
    AddSlot(VisualElementType::ValueDrawer);
    // back() is the slot added just above; its reward type tells the parser which item of the list
    // supplies the value, here the 500.
    look.elements.back().valueRewardType = Meta::KitRewardType::SoftCurrency;
    const auto elements = Elements();
    EXPECT_TRUE(elements[0].kitContentSpriteReference.RuntimeKeyIsValid());
    EXPECT_FALSE(elements[1].kitContentSpriteReference.RuntimeKeyIsValid()) << "there is no second amount";
    EXPECT_EQ(elements[2].valueData.item->minValue, 500);
}

} // namespace
