#pragma once

#include "engine/math/Vector.h"
#include "meta/messages/ClanRecords.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <string>

namespace Engine {
class Button;
class Font;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarView;

// A rating as its division and the least rating of that.
class RatingLabel : public Engine::Component {
    REFLECTED(RatingLabel)

public:
    // With its division.
    void SetData(int rating) { Show(rating, rating); }
    // The least rating of its division.
    void SetLimit(int rating);

private:
    void Show(int rating, int number);

    Engine::UIText* _label = nullptr;
    Engine::UIImage* _image = nullptr;
    Engine::UIImage* _backImage = nullptr;
};

struct ClanItemData {
    Meta::ClanPreviewInfo clan;
    int position = 0; // 0 for none
};

// A clan among others. To press it shows the clan.
class ClanScrollItemView : public InfiniteScrollItemView<const ClanItemData> {
    REFLECTED(ClanScrollItemView)

public:
    void OnInit() override;

protected:
    void OnDataSet(const ClanItemData* data) override;

private:
    void OnClick();

    Engine::Button* _button = nullptr; // missing where the clan is part of another row
    Engine::UIText* _positionLabel = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _membersCounterLabel = nullptr;
    Engine::UIText* _clanPointsLabel = nullptr; // while there is a clan pass
    Engine::UIImage* _flagImage = nullptr;
    Engine::UIImage* _iconImage = nullptr;
    Engine::SceneObject* _back = nullptr; // of the player's own clan
    Engine::RectTransform* _infoGroupRoot = nullptr;
    float _positionWidth = 0; // by which it moves for the position
    RatingLabel* _minRating = nullptr;
    Engine::SceneObject* _privateLabel = nullptr;
};

// An invitation that the player got.
class ClanInviteScrollItemView : public InfiniteScrollItemView<const Meta::ClanInvite> {
    REFLECTED(ClanInviteScrollItemView)

public:
    void OnInit() override;

protected:
    void OnDataSet(const Meta::ClanInvite* data) override;
    void OnCanvasEnabled() override;
    void OnCanvasDisabled() override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _fromLabel = nullptr;
    ClanScrollItemView* _clanView = nullptr;
};

struct ClanMemberData {
    Meta::ClanMember memberInfo;
    bool isMyClanMember = false;
    int position = 0;
};

// A member of a clan. To press him opens what the player can do with him.
class ClanMemberItemView : public InfiniteScrollItemView<const ClanMemberData> {
    REFLECTED(ClanMemberItemView)

public:
    void OnInit() override;

protected:
    void OnDataSet(const ClanMemberData* data) override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _positionLabel = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    RatingLabel* _rating = nullptr;
    Engine::UIText* _progressPointsLabel = nullptr;
    Engine::UIText* _clanPointsLabel = nullptr;   // these two while there is a clan pass
    Engine::UIText* _clanCurrencyLabel = nullptr; // while there is a clan pass
    Engine::UIImage* _flagImage = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::UIImage* _roleImage = nullptr;
    Engine::UIText* _roleLabel = nullptr; // of those who stand above the others
    Engine::SceneObject* _back = nullptr; // of the player himself
};

} // namespace Game::UI
