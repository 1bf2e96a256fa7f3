/*
 * Plays through the hats screen as a player would: buying and wearing, a sale, refusals, a link
 * that leads there, and the same without a server. The tests change the served account directly
 * and call Tell before the menu is expected to show it, then press things by their labels and read
 * the texts. What a hero wears is judged by what was drawn into his picture, since no text tells
 * of it.
 */
#include "account/Account.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/LoadoutMessages.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/loadout/LoadoutPresets.h"

#include <cmath>

using namespace Game;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

struct HatsScreenTest : ServedMenus {
    // The hero must exist, as the record is dereferenced unchecked. A failing ASSERT leaves this
    // helper alone; the test that called it goes on.
    void OpenHats(int hero) {
        UIManager::Instance()->ActivateHatsScreen(*HeroesDataCollection::Instance().GetItem(Data::HeroId(hero)));
        Settle();
        ASSERT_EQ(Screen(), "HatsScreen");
    }
    // A fingerprint of a picture: the red channel of each solid in the order of drawing, so
    // another hat shows as another length or another value. The view must hold a RawImage with a
    // render texture that was drawn already.
    static std::vector<float> RedsOf(const Engine::Transform& view) {
        const auto* picture = view.GetComponent<Engine::RawImage>()->GetTexture();
        std::vector<float> reds;
        for (const auto& solid : static_cast<const Engine::RenderTexture&>(*picture).Drawn()->solids)
            reds.push_back(solid.color.r);
        return reds;
    }
    // Of the hero on the start screen's first card.
    static std::vector<float> RedsOfCard() {
        const auto* card =
            UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentInChildren<UI::LoadoutPreset>();
        return RedsOf(*card->GetTransform().Find("Window/Picture"));
    }
};

TEST_F(HatsScreenTest, AHatIsBoughtAndWorn) {
    // Taken before anything is bought, to compare the card with at the end.
    const std::vector<float> reds = RedsOfCard();
    OpenHats(1);
    EXPECT_THAT(Texts("Name"), Contains(HasSubstr("STANDARD"))) << "what belongs to his outfit";
    EXPECT_THAT(Texts(), Contains("Equipped"));
    Click("Uncommon");
    EXPECT_THAT(Texts("Name"), Contains(HasSubstr("STEEL HELMET")));
    // One less than the price of 1,500.
    Served().softCurrency = 1499;
    Tell();
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
    Click("OK");
    EXPECT_EQ(Popup(), "");
    // Enough this time: 2,000 less 1,500 leaves the 500 that are checked below.
    Served().softCurrency = 2000;
    Tell();
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("STEEL HELMET"));
    Click("Confirm");
    Click("Equip");
    EXPECT_EQ(Dialog(), "");
    EXPECT_THAT(Texts(), Contains("Equipped"));
    EXPECT_EQ(Account::Instance().GetSelectedHeroHat(Data::HeroId(1)), Data::HatId(2));
    EXPECT_EQ(Account::Instance().SoftCurrency(), 500);

    // The next time it opens there.
    Click("Home");
    EXPECT_NE(RedsOfCard(), reds) << "he wears it on his card, too";
    OpenHats(1);
    EXPECT_THAT(Texts("Name"), Contains(HasSubstr("STEEL HELMET")));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(HatsScreenTest, TheHighestHatIsSeenBelowTheBalances) {
    Served().hats.push_back({.id = Data::HatId(3)});
    for (auto& hero : Served().heroes)
        hero.hatId = Data::HatId(3);
    Tell();
    const auto cornersOf = [](const char* place) {
        const Engine::Transform* element = UIManager::Instance()->CurrentScreen()->GetTransform().Find(place);
        return element->GetComponent<Engine::RectTransform>()->WorldCorners();
    };
    for (const char* hero : {"Castor", "Sable"}) {
        Click(hero);
        // The picture of the hero just pressed needs time to be drawn.
        world.Run(1);
        const auto* view = UIManager::Instance()->CurrentScreen()->GetTransform().Find("Hero");
        const auto* texture =
            static_cast<const Engine::RenderTexture*>(view->GetComponent<Engine::RawImage>()->GetTexture());
        ASSERT_TRUE(texture && texture->Drawn());
        float top = -1; // of the picture, from -1 to 1
        for (const auto& solid : texture->Drawn()->solids) {
            // Element 13 is the height of the solid's centre and element 5 its vertical size, of
            // which half reaches up; the size may be negative, hence abs. A centre at 0.8 with a
            // size of 0.2 has its top at 0.9, once divided by element 15.
            const Engine::Matrix4 seen = texture->Drawn()->view * solid.place;
            top = std::max(top, (seen.m[13] + std::abs(seen.m[5]) / 2) / seen.m[15]);
        }
        const auto corners = cornersOf("Hero");
        // Brings the top from -1..1 to 0..1 and then between the lower and upper edge of the view:
        // 0.9 lies 95 % of the way up. That must stay under the lower edge of the balances.
        EXPECT_LT(std::lerp(corners[0].y, corners[1].y, (top + 1) / 2), cornersOf("Balances")[0].y) << hero;
        // Without the hat the check above could pass for the wrong reason.
        EXPECT_GT(top, 0.9f) << "he wears it";
    }
}

TEST_F(HatsScreenTest, TheOldPriceGoesWithTheSale) {
    HatData& helmet = *HatsDataCollection::Instance().GetItem(Data::HatId(2));
    // The field is reached by its name through the type's description, which gives an untyped
    // address, so the cast must agree with the field's type.
    auto& sale = *static_cast<Price*>(helmet.GetType().FindField("_salePrice")->In(&helmet));
    sale = Price(Meta::Currency::Soft, 900);
    OpenHats(1);
    Click("Uncommon");
    EXPECT_THAT(Texts("OldPrice"), Contains(HasSubstr("1,500")));
    Click("Buy");
    Click("Confirm");
    EXPECT_THAT(Texts("HatsScreen"), Not(Contains(HasSubstr("1,500"))));
    // The record belongs to a shared collection, so the sale is taken back.
    sale = Price();
}

TEST_F(HatsScreenTest, ALinkLeadsToTheHeroOfTheLoadoutEachTime) {
    const auto hero = [] {
        return RedsOf(*UIManager::Instance()->CurrentScreen()->GetTransform().Find("Hero"));
    };
    const auto follow = [&] {
        UIManager::Instance()->ActivateUINode(Data::UINavigationNodeId(53));
        Settle();
        return hero();
    };
    const std::vector<float> own = follow();
    // Looking at somebody else in between must not change where the link leads.
    OpenHats(2);
    EXPECT_NE(hero(), own);
    Click("Home");
    EXPECT_EQ(follow(), own);
}

TEST_F(HatsScreenTest, ARefusalIsExplained) {
    OpenHats(1);
    Click("Uncommon");
    for (const auto& [refusal, text] :
         {std::pair(Meta::BuyResult::PossibleDataMismatch, "The price has changed. Please look again."),
          std::pair(Meta::BuyResult::PurchaseUnavailable, "You have this already.")}) {
        // Set anew in each round, before the purchase that it is to meet. A refused hat stays
        // unowned, so the second round finds the Buy button again.
        server.Refuse<Meta::BuyHatRequest>(refusal);
        Click("Buy");
        Click("Confirm");
        EXPECT_EQ(Dialog(), text);
        Click("OK");
    }
    EXPECT_THAT(Texts(), Not(Contains("Equipped")));
}

struct LooksWithoutServerTest : OfflineMenus {};

TEST_F(LooksWithoutServerTest, NobodyIsAskedWhetherHeBuysWhatIsNotSold) {
    UIManager::Instance()->ActivateHatsScreen(*HeroesDataCollection::Instance().GetItem(Data::HeroId(1)));
    Settle();
    Click("Uncommon");
    // The answer comes at this press already, without a question to confirm first.
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("connection"));
    Click("Ok");

    UIManager::Instance()->ActivateEmotionsScreen(0, HeroEmotionType::Taunt);
    Settle();
    Click("Wave");
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("connection"));
}

} // namespace
