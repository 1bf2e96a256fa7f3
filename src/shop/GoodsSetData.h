#pragma once

#include "account/Rewards.h"
#include "content/Price.h"
#include "engine/assets/AssetReference.h"
#include "shop/ProductPlacement.h"

#include <memory>

namespace Game {

class Item;

// A few small goods of an event's shop, for the player himself or as gifts. Some are free now and then.
class GoodsSetData : public ProductPlacement {
    REFLECTED(GoodsSetData)

public:
    struct Goods {
        REFLECTED_RECORD(Goods)

        // The first thing that it gives; null when there is none.
        const Item* GetItem() const;
        std::string RewardDescription() const;
        int RewardValue() const;

        int id = 0;
        bool availableForFree = false; // while the account has free ones left
        std::vector<std::unique_ptr<Reward>> rewards;
        std::string nameKey;
        Price price; // for each who gets it
    };

    // Only while its event's shop is on.
    bool Enabled() const override;

    const std::vector<Goods>& GetGoods() const { return _goods; }
    bool IsToSend() const { return _toSend; }
    const Engine::AssetReferenceAtlasedSprite& BackImage() const { return _backImage; }
    const Engine::AssetReferenceAtlasedSprite& PopupImage() const { return _popupImage; }
    int MaxPlayers() const { return _maxPlayers; }

private:
    std::vector<Goods> _goods;
    bool _toSend = false; // to other players
    Data::EventShopId _eventShopId;
    Engine::AssetReferenceAtlasedSprite _backImage;
    Engine::AssetReferenceAtlasedSprite _popupImage; // says that there are no more than so many addressees
    int _maxPlayers = 0;
};

} // namespace Game
