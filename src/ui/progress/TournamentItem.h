#pragma once

#include "engine/assets/AssetReference.h"
#include "engine/scene/SceneObject.h"
#include "meta/messages/MatchRecords.h"
#include "progression/Tournament.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Graphic;
class Sprite;
} // namespace Engine

namespace Game {
class AbilityData;
class HeroData;
class LevelData;
} // namespace Game

namespace Game::UI {

class AsynchronousImage;
class CustomText;

// What a leader may choose, or a match of the series that was played.
struct TournamentItem {
    static TournamentItem Of(const LevelData& level);
    // What the side means depends on the level's mode.
    static TournamentItem Of(Meta::TournamentMatchChoiceSide side, const LevelData* level);
    static TournamentItem Of(const HeroData& hero);
    static TournamentItem Of(const AbilityData& ability);
    static TournamentItem Of(Data::WeaponClassFilter weapons);
    // What was banned; none while it is open.
    static std::optional<TournamentItem> OfBan(const Meta::TournamentMatchChoice& choice);
    static bool IsMade(const Meta::TournamentMatchChoice& choice);
    // "Gang: Attack", where its side has a task of its own.
    static std::string NameOfSide(Meta::TournamentMatchChoiceSide side, const LevelData* level);

    Tournament::Choice choice;
    int match = -1; // of a played one its number
    std::string name;
    Engine::Color color = Engine::Color::White();
    Engine::AssetReference picture; // of the two one
    Engine::Sprite* sprite = nullptr;
};

class TournamentScrollItemView : public InfiniteScrollItemView<const TournamentItem> {
    REFLECTED(TournamentScrollItemView)

public:
    void SetPicked(bool isPicked) { _picked->SetActive(isPicked); }

protected:
    void OnInit() override;
    void OnDataSet(const TournamentItem* item) override;
    void OnCanvasDisabled() override;

private:
    Engine::Button* _button = nullptr;
    CustomText* _nameLabel = nullptr;
    AsynchronousImage* _image = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::SceneObject* _picked = nullptr;
};

// A place for something banned.
class TournamentBanView : public Engine::Component {
    REFLECTED(TournamentBanView)

public:
    // Something that is only considered has no line through it.
    void SetData(const std::optional<TournamentItem>& item, bool isActive, bool isBanned);

private:
    TournamentScrollItemView* _view = nullptr;
    Engine::SceneObject* _activeBorder = nullptr;
    Engine::SceneObject* _bannedLine = nullptr;
};

} // namespace Game::UI
