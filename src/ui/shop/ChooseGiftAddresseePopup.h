#pragma once

#include "meta/messages/CompetitionRecords.h"
#include "shop/products/GoodsSetData.h"
#include "social/Friends.h"
#include "ui/popups/PopupMessage.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <array>
#include <optional>

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarView;
class CustomCanvasGroup;
class CustomInputField;
class CustomToggle;
class InfiniteScrollContent;

// Somebody who can get the gift, with what he has of the event's currency.
struct GiftAddresseeData {
    Meta::ExtendedAccountInfo info;
    const GoodsSetData::Goods* goods = nullptr;
    bool selected = false;
    bool locked = false; // no more gifts are free
};

class ChooseGiftAddresseeScrollItemView : public InfiniteScrollItemView<const GiftAddresseeData> {
    REFLECTED(ChooseGiftAddresseeScrollItemView)

public:
    void UpdateState(); // whether he is chosen, and can be

protected:
    void OnInit() override;
    void OnDataSet(const GiftAddresseeData* data) override;

private:
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _currencyLabel = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::UIImage* _flag = nullptr;
    std::vector<Engine::SceneObject*> _selectedGroups;
    Engine::Button* _button = nullptr;
};

// To whom a gift of an event's shop goes: friends, or members of the clan.
class ChooseGiftAddresseePopup : public SimplePopupMessage {
    REFLECTED(ChooseGiftAddresseePopup)

public:
    static void Open(const GoodsSetData& goodsSet, const GoodsSetData::Goods& goods);

    void OnInit() override;
    void UpdatePopup() override;

protected:
    void OnHideRoutineFinish() override;
    bool IsOver() const override;

private:
    using Players = std::vector<Meta::ExtendedAccountInfo>;

    void OnSectionChanged(GiftAddressees section);
    void FetchPlayers();
    void FetchFriends();
    void FetchClanMembers();
    void GiveUp();
    void OnPlayersChanged(GiftAddressees section, const std::vector<Meta::AccountInfo>& players);
    void GetPlayersCurrency(GiftAddressees section, const std::vector<Meta::AccountInfo>& players);
    void UpdateListContent();
    void OnItemClick(GiftAddresseeData& addressee);
    void UpdateLocked();
    void UpdateSendButton();
    void OnSendClick();
    void ShowImage(std::string_view textKey) const;
    int FreeGifts() const;

    Engine::UIText* _titleText = nullptr;
    CustomToggle* _friendsButton = nullptr;
    CustomToggle* _clanMembersButton = nullptr;
    Engine::Button* _sendButton = nullptr;
    Engine::UIText* _sendButtonLabel = nullptr;
    Engine::SceneObject* _cantSendButton = nullptr; // in its place while nobody is chosen
    Engine::SceneObject* _searchGroup = nullptr;
    Engine::UIText* _listEmptyLabel = nullptr;
    Engine::Button* _clearButton = nullptr;
    CustomInputField* _inputField = nullptr;
    InfiniteScrollContent* _friendsListContent = nullptr;

    const GoodsSetData* _goodsSet = nullptr;
    const GoodsSetData::Goods* _goods = nullptr;
    GiftAddressees _currentSection = GiftAddressees::Friends;
    std::array<std::optional<Players>, 2> _sectionsLists; // nothing before the server told them
    std::vector<std::string> _listedIds;                  // of whom the list tells
    bool _isFetching = false;
    std::vector<std::string> _selectedIds; // in the order in which they were chosen
    std::vector<std::shared_ptr<GiftAddresseeData>> _rows;
};

} // namespace Game::UI
