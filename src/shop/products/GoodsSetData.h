#pragma once

#include "account/Rewards.h"
#include "content/Price.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Function.h"
#include "shop/products/ProductPlacement.h"

#include <map>
#include <memory>

namespace Game {

class Item;

namespace UI {
struct DialogThing;
}

// Where the player chose who gets a gift.
enum class GiftAddressees : std::int32_t { Friends = 0, ClanMembers = 1 };

// A few small goods of an event's shop, for the player himself or as gifts. Some are free now and then.
class GoodsSetData : public ProductPlacement {
    REFLECTED(GoodsSetData)

public:
    struct Goods {
        REFLECTED_RECORD(Goods)

        const ItemsList* GetList() const; // of all that it gives; null when there is none
        // The first thing; likewise.
        const Item* GetItem() const;
        std::string Name() const;
        std::string RewardDescription() const;
        int RewardValue() const;
        UI::DialogThing Picture() const;
        // What a player has of the event's currency, with a remark.
        std::string PlayerCurrencyString(std::int64_t currency, std::string_view remark) const;
        Engine::Json ExportData() const;

        int id = 0;
        bool availableForFree = false; // while the account has free ones left
        std::vector<std::unique_ptr<Reward>> rewards;
        std::string nameKey;
        Price price; // for each who gets it
    };

    // Only while its event's shop is on.
    bool Enabled() const override;
    // For himself, or for the players where it is to be sent: at once while it is free, else after a question. Whoever
    // goes to get the currency, or can't send it to those he has chosen, leaves.
    void TryToBuy(int goodsId, const std::vector<std::string>& playerIds = {}, GiftAddressees section = {},
                  const Engine::Action<>& onSuccess = {}, const Engine::Action<>& onLeave = {}) const;
    // Without those that are free and were taken. Asks the server for new ones when their time has come.
    std::vector<const Goods*> GetActiveGoods() const;

    const std::vector<Goods>& GetGoods() const { return _goods; }
    // Null when the set has none with this id.
    const Goods* Find(int goodsId) const;
    bool IsToSend() const { return _toSend; }
    // Something is free now. Gifts are for others.
    bool HasAlert() const override;
    const Engine::AssetReferenceAtlasedSprite& BackImage() const { return _backImage; }
    const Engine::AssetReferenceAtlasedSprite& PopupImage() const { return _popupImage; }
    int MaxPlayers() const { return _maxPlayers; }
    Engine::Json ExportData() const;

private:
    void Give(const Goods& goods, const std::vector<std::string>& playerIds, bool isFree, GiftAddressees section,
              const Engine::Action<>& onSuccess, const Engine::Action<>& onLeave) const;
    void UpdateFreeGoods(const Goods& goods) const;

    std::vector<Goods> _goods;
    bool _toSend = false; // to other players
    Data::EventShopId _eventShopId;
    Engine::AssetReferenceAtlasedSprite _backImage;
    Engine::AssetReferenceAtlasedSprite _popupImage; // says that there are no more than so many addressees
    int _maxPlayers = 0;
    mutable std::map<int, double> _nextFreeGoodsUpdate; // Unix seconds, by the ids of goods
};

} // namespace Game
