#pragma once

#include "engine/math/Rect.h"
#include "engine/object/Ref.h"
#include "ui/battle/GameScreenComponent.h"
#include "ui/battle/SignPlate.h"

#include <span>
#include <vector>

namespace Game::UI::GameScreenComponents {

// Decides what lies over the fight, and where. Whoever has a sign asks for room in each frame in which it is wanted;
// once all have asked, those of the highest worth choose first. None comes to lie on the player's hero, on anybody in
// sight, on what stands at the picture's edges or on another sign, nor closer to somebody else than to its owner: it
// moves on to a free place, grows faint, or is left out. What stands at the edges, such as the score, lets those be
// seen who come behind it. All places are pixels of the canvas, from its middle.
class SignRoom : public GameScreenComponent {
    REFLECTED(SignRoom)

public:
    // From the first who chooses to the last.
    enum class Worth : std::uint8_t {
        Message,
        Own,
        Goal,
        Aimed,
        Attacker,
        Marked,
        Calling,
        Damage,
        Fallen,
        Enemy,
        Objective,
        Mate,
        Arrow,
        Thing
    };
    // Where its owner would have it, beside what it explains, or below the opponent's name if that stands beside him.
    enum class Side : std::uint8_t { Here, Right, Left, Above, BelowName };
    // While it isn't free there, the sign goes on this way, which is along one axis, until it is.
    struct Spot {
        Side side = Side::Here;
        Engine::Vector2 way = {};
    };
    using Spots = std::span<const Spot>; // the best first; they outlive the frame

    // Where a sign stands.
    struct Choice {
        Engine::Rect place;
        Engine::Vector2 gone; // from its spot
        const Spot* spot = nullptr;
        bool isFree = false; // otherwise it has no room
        bool isAside = false;
        bool isFaint = false;
    };

    // What the room remembers of a sign. It belongs to whoever shows the sign.
    class Sign {
    public:
        bool HasRoom() const { return _choice.isFree; }
        bool IsFaint() const { return _choice.isFaint; } // as it lies on others
        bool IsShort() const { return _isShort; }        // there is room for its core only
        // So far from what it is about that it should point there.
        bool IsAside() const { return _choice.isAside; }
        const Engine::Rect& Place() const { return _choice.place; }

    private:
        friend SignRoom;

        Choice _choice;
        Engine::Vector2 _lag;     // while it glides to its place
        double _keptUntil = 0;    // seconds; until then it stays, or stays away
        std::uint32_t _frame = 0; // in which it was last wanted
        double _shortUntil = 0;   // seconds
        bool _isShort = false;
    };

    struct Wish {
        Worth worth = Worth::Thing;
        Engine::Vector2 place; // of its root
        Engine::Rect reach;    // what it covers, from its root; without any it is left out
        Engine::Rect core;     // the same of what stays where there is no room for all; nothing if all belongs together
        Spots spots;
        Engine::Rect subject;             // what it explains
        bool canFade = false;             // it rather lies on other signs than being left out
        bool isFixed = false;             // it stays where it is, or is left out
        bool isNeeded = false;            // it is never left out, but stands as near as there is room
        bool isOverdue = false;           // it stands there now, whatever is behind it
        bool isSettled = false;           // nobody who comes there makes it go away
        const Character* owner = nullptr; // whom it is about: above others it would seem to be theirs
    };

    static Spots AtEdge(float angle); // for an arrow there, of OnScreenPositionInfo

    // What somebody covers, from head to feet; nothing outside the picture.
    Engine::Rect Outline(const Character& character) const;
    bool Sees(const Character& character) const;
    // Somebody else in sight stands where his name would be.
    bool IsInCrowd(const Character& character) const;
    // The root stands there at the end of the frame, or has no size.
    void Ask(Sign& sign, Engine::RectTransform& root, const Wish& wish) { _requests.push_back({&sign, &root, wish}); }
    // The player hit somebody.
    void TellHit(Character& character);
    // Whom the player fights: who was just hit, or else is aimed at. In a crowd all signs are about him.
    const Character* Opponent() const { return _opponent; }
    // What tells of a hit on him would seem to be about others. Which one of the zombies it was doesn't matter.
    bool IsMistakable(const Character& hit) const;
    // Whether texts and buttons stand there.
    bool IsPlate(const Engine::Rect& place) const;

    // Once a match is over nobody is given room any more, and who asked then has gone with it.
    void PrepareForBattle() override { _requests.clear(); }
    void OnScreenEnable(Character* target) override;
    // Who stands where; before anybody asks.
    void LookAround(const Character* target);
    // When all have asked.
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    struct Request {
        Sign* sign;
        Engine::RectTransform* root;
        Wish wish;
    };
    struct Person {
        const Character* who = nullptr;
        Engine::Rect body; // nothing outside the picture
        Engine::Rect name; // the place above him
        Engine::Rect high; // the same and what is right above his name
        bool isSeen = false;
        bool isShown = false;    // or his line is, through whatever covers him
        double inCrowdUntil = 0; // seconds
    };
    struct Taken {
        Engine::Rect place;
        bool mayBeCovered = false; // by what is faint
    };

    void FindOpponent(const Character* target);
    void FindCrowds(const Character* target);
    void LookAt(SignPlate& plate);
    // Plates let those be seen who come behind them.
    void ShowWhoIsBehind(const Character* target);
    void Settle(const Request& request);
    bool WasWanted(const Sign& sign) const { return sign._frame + 1 == _frame; } // in the last frame
    // It stays, or stays away, for a moment.
    bool IsCalm(const Sign& sign) const;
    // How far it is still behind, as it glides there.
    Engine::Vector2 LagBehind(const Choice& choice, const Sign& sign, const Wish& wish) const;
    // The best place for the sign as it is wished, near where it stood before.
    Choice Find(const Sign& sign, const Wish& wish) const;
    Choice FindAnew(const Sign& sign, const Wish& wish) const;
    Choice Choose(const Wish& wish, float margin) const;
    Choice ChooseNearby(const Wish& wish) const;
    Choice ChooseFaint(const Sign& sign, const Wish& wish) const;
    Choice Keep(const Sign& sign, const Wish& wish) const;
    bool IsInPicture(const Engine::Rect& place) const;
    Engine::Rect PlaceAt(const Wish& wish, const Spot& spot) const;
    // No other head is nearly as close as his, unless it stood there before.
    bool IsAtOwner(const Engine::Rect& place, const Wish& wish, bool wasBefore) const;
    const Engine::Rect* FindTaken(const Engine::Rect& place, const Wish& wish, bool isAmongSigns = false) const;

    std::vector<SignPlate> _plates;
    std::uint32_t _layerMask = 1;             // what hides a character
    std::uint32_t _smokeVisibilityLayers = 1; // from who sees through smoke

    std::size_t _nextPlate = 0;  // one is looked at in each frame
    std::vector<Person> _people; // in the battle's order
    std::size_t _nextPerson = 0; // to be looked for
    Engine::Ref<Character> _hit; // by the player
    double _hitAt = 0;           // seconds
    const Character* _aimed = nullptr;
    const Character* _opponent = nullptr;
    std::vector<Request> _requests;
    std::vector<Taken> _taken;
    Engine::Rect _opponentName;
    const Engine::Camera* _camera = nullptr;
    Engine::Rect _picture;
    std::uint32_t _frame = 1;
};

} // namespace Game::UI::GameScreenComponents
