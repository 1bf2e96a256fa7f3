#pragma once

#include "account/KitReward.h"
#include "engine/assets/AssetReference.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/social/ProfileFigures.h"
#include "ui/social/ProfileScreen.h"

#include <optional>

namespace Engine {
class CanvasGroup;
class Graphic;
class Sprite;
} // namespace Engine

namespace Game {
class PatchGroupData;
}

namespace Game::UI {

class AsynchronousImage;
class CustomCanvasGroup;
class KitContentView;

// One thing behind a card. What can't be pressed has no action.
struct ProfileTile {
    Engine::Sprite* picture = nullptr;
    Engine::AssetReference asset;   // in place of the picture
    std::optional<KitReward> model; // in place of both, drawn as it is worn
    std::string name, value;
    Engine::Color color = Engine::Color::White();
    bool isFaded = false; // the player doesn't have it
    bool isChosen = false;
    bool hasAlert = false;
    bool isPlace = false; // with nothing in it
    Engine::Action<> onClick;
};

struct ProfileTileRow {
    std::vector<ProfileTile> tiles;
    bool isOfCountries = false; // which are wider
};

class ProfileTileView : public Engine::Component {
    REFLECTED(ProfileTileView)

public:
    void SetData(const ProfileTile* tile); // null where the row is over
    void Cleanup();

    void Awake() override;

private:
    Engine::CanvasGroup* _group = nullptr;
    Engine::Button* _button = nullptr;
    Engine::UIImage* _picture = nullptr;
    AsynchronousImage* _asset = nullptr;
    KitContentView* _contentView = nullptr;
    Engine::Graphic* _edge = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _valueLabel = nullptr;
    Engine::SceneObject* _chosenMark = nullptr;
    Engine::SceneObject* _alert = nullptr;

    Engine::Action<> _onClick;
};

class ProfileScrollItemView : public InfiniteScrollItemView<const ProfileTileRow> {
    REFLECTED(ProfileScrollItemView)

public:
    void Cleanup() override;

protected:
    void OnDataSet(const ProfileTileRow* row) override;

private:
    std::vector<ProfileTileView*> _tiles;
    std::vector<ProfileTileView*> _countryViews;
};

// Sums up one side of the player. To press it shows more.
class ProfileCategoryScrollItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(ProfileCategoryScrollItemView)

public:
    enum class Type : std::int32_t {
        GameProgress = 0,
        Valor = 1,
        Domination = 2,
        Avatars = 3,
        PatchGroups = 4, // a card for each group of badges
        PlayerName = 5,
        Country = 6,
        Season = 7,
        PublicId = 8
    };
    struct ItemData {
        REFLECTED_RECORD(ItemData)

        Type type{};
        Engine::Sprite* icon = nullptr;
        std::string name, unitName; // keys
        std::vector<ProfileFigure> items;
        std::vector<ProfileInfoTab::ProfileInfoBestWeaponData> weaponImages; // the best one is the icon
        const PatchGroupData* badges = nullptr;                              // of a group's card
    };

    // The next card of a season that is shown lights up once.
    static void EnableGlowEffect();

    void SetOpen(bool isOpen) { _openMark->SetActive(isOpen); }

    void OnInit() override;
    void UpdateView() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    void Glow();

    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIImage* _icon = nullptr;
    Engine::UIText* _countLabel = nullptr;
    Engine::UIText* _unitLabel = nullptr;
    Engine::SceneObject* _alert = nullptr;
    Engine::SceneObject* _openMark = nullptr;
    CustomCanvasGroup* _glowEffectGroup = nullptr;

    bool _isSeason = false;
};

class ProfileScreenTab : public AbstractScreenTab {
    REFLECTED(ProfileScreenTab)

public:
    using Card = ProfileCategoryScrollItemView::ItemData;

    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void OnDataChanged() override;
    void OnAlertsChanged() override;

private:
    std::vector<Card> Cards() const;
    std::vector<ProfileTileRow> Rows(const Card& card) const;
    std::vector<ProfileTile> TilesOf(const Card& card) const;
    static std::vector<ProfileTile> Avatars();
    static std::vector<ProfileTile> Countries();
    void OnCardClick(int index);
    void ForgetNewAvatars();

    std::vector<Card> _categories;
    InfiniteScrollContent* _cardsContent = nullptr;
    InfiniteScrollContent* _tilesContent = nullptr;

    std::vector<Card> _cards;
    int _openCard = 0; // remains open as long as there is such a card
};

} // namespace Game::UI
