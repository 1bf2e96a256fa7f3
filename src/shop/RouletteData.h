#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/look/KitOpeningVisual.h"
#include "meta/ItemRarity.h"

namespace Engine {
class Json;
}

namespace Game {

// The circles of the roulette that may turn after a match. The server turns them; here they have their colours, and the
// box that the reward comes out of.
class RouletteData : public Data::AbstractData {
    REFLECTED(RouletteData)

public:
    struct PeriodicTimer {
        REFLECTED_RECORD(PeriodicTimer)

        Engine::Json ExportData() const;

        int recoveryPeriod = 0; // seconds
    };
    struct RechargableTimer {
        REFLECTED_RECORD(RechargableTimer)

        Engine::Json ExportData() const;

        int recoveryPeriod = 0; // seconds
        int rechargePeriod = 0; // seconds
    };
    struct Roulette {
        REFLECTED_RECORD(Roulette)

        Engine::Json ExportData() const;

        Meta::ItemRarity rarity = Meta::ItemRarity::Common;
        Data::KitItemsListId itemsListId;
        UI::KitOpeningVisual kitOpeningVisual;
        // The server's rules for the chance.
        int firstSuccessesCount = 0;
        float defaultChance = 0;
        int energyDecrement = 0;
        int maxEnergy = 0;
        std::vector<float> matchResultCoefficients;
        std::vector<PeriodicTimer> periodicTimers;
        std::vector<RechargableTimer> rechargableTimers;
    };
    // Something that the player wears and that raises what an event gives.
    class EventBonusItem {
    public:
        REFLECTED_RECORD(EventBonusItem)

        enum class Type : std::uint8_t { HeroSkin = 0, Hat = 1, ClubPass = 2, CollectibleWeapon = 3, WeaponSkin = 4 };

        Type ItemType() const { return _itemType; }
        float Multiplier() const { return _multiplier; }
        Data::HeroSkinId HeroSkinId() const { return _heroSkinId; }
        Data::HatId HatId() const { return _hatId; }
        Data::CollectibleWeaponId CollectibleWeaponId() const { return _collectibleWeaponId; }
        Data::WeaponSkinId WeaponSkinId() const { return _weaponSkinId; }
        Engine::Json ExportData() const;

    private:
        Type _itemType = Type::HeroSkin;
        float _multiplier = 0;
        Data::HeroSkinId _heroSkinId;
        Data::HatId _hatId;
        Data::CollectibleWeaponId _collectibleWeaponId;
        Data::WeaponSkinId _weaponSkinId;
    };

    Data::RouletteId RouletteId() const { return Data::RouletteId(id); }
    const std::vector<EventBonusItem>& EventBonusItems() const { return _eventBonusItems; }
    Engine::Json ExportData() const;

    std::vector<Roulette> roulettes; // one for each circle
    std::vector<Roulette> premiumRoulettes;

private:
    std::vector<EventBonusItem> _eventBonusItems;
};

class RouletteDataCollection : public Data::DataCollection<RouletteDataCollection> {
    REFLECTED(RouletteDataCollection)
};

} // namespace Game
