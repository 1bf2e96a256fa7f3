#pragma once

#include "account/KitReward.h"
#include "config/ids/Ids.h"
#include "content/Price.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Function.h"
#include "engine/math/Color.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class ClanShopItemData;
}

namespace Game::UI {

class AsynchronousImage;
class ClanFlagView;
class KitContentView;
class PriceLabel;
class SaleIndicator;

// What a card of the clan's shop shows, and what a press on it does.
struct ClanShopCard {
    // Upgrades; null when there is nothing more to buy, or for a member who may not.
    static std::vector<ClanShopCard> Upgrades();
    // A look for all members. The elite shop has its own prices.
    static ClanShopCard Of(const ClanShopItemData& item, bool isEliteItem);

    std::string id; // by which it is told from the others
    std::string name, description;
    Engine::Color color = Engine::Color::White();

    // What it is about: one of these.
    std::string label;
    Engine::AssetReference picture;
    Engine::Sprite* icon = nullptr;
    Data::ClanFlagId flagId;
    std::optional<KitReward> model; // drawn as it is worn

    std::string increment;             // "+5"
    std::vector<Engine::Color> colors; // of which one is offered
    std::size_t offeredColor = 0;
    std::string progressText; // of what is saved up for
    float progress = 0;
    std::string remark;

    int price = 0;
    SaleInfo sale;
    std::string action;    // what the button says in place of the price
    bool canPress = true;  // the others can be pressed too, and say why not
    bool isOffered = true; // else the price is only told, without a button's face
    Engine::Action<> press;
};

class ClanShopScrollItemView : public InfiniteScrollItemView<const ClanShopCard> {
    REFLECTED(ClanShopScrollItemView)

public:
    void Cleanup() override;

protected:
    void OnInit() override;
    void OnDataSet(const ClanShopCard* card) override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _descriptionLabel = nullptr;
    std::vector<Engine::Graphic*> _colored;
    Engine::UIText* _label = nullptr;
    AsynchronousImage* _picture = nullptr;
    Engine::UIImage* _icon = nullptr;
    ClanFlagView* _flagView = nullptr;
    KitContentView* _contentView = nullptr;
    Engine::UIText* _incrementLabel = nullptr;
    std::vector<Engine::UIImage*> _colors;
    Engine::SceneObject* _progressGroup = nullptr;
    Engine::UIText* _progressLabel = nullptr;
    Engine::UIImage* _progressBar = nullptr;
    Engine::UIText* _remarkLabel = nullptr;
    PriceLabel* _price = nullptr;
    SaleIndicator* _saleIndicator = nullptr;
    Engine::Graphic* _buttonImage = nullptr;
    Engine::Color _canBuyColor, _cantBuyColor;
};

} // namespace Game::UI
