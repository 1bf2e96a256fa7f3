/*
 * Fills one player's row in a result table, be it a row of a team match or one of a battle royale.
 * The subclass's SetData calls the shared SetPlayer first, which empties the row through the
 * virtual Refresh and then writes name, flag, avatar and buttons; the numbers follow after that.
 * The base reaches the subclass's labels only through NumberLabels. A row keeps its player's id,
 * so it can look up the friendship again whenever the friends list changes.
 */
#include "ui/battle/results/GameResultTableElement.h"

#include "content/CountryCodes.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "social/Friends.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/PlayerCardPopup.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AvatarView.h"

namespace Game::UI {

REFLECT(AbstractGameResultTableElement, Engine::Component, FIELD(_background), FIELD(_avatarView), FIELD(_nameLabel),
        FIELD(_flag), FIELD(_playerButton), FIELD(_addToFriendsButton), FIELD(_addFriendsImageActive),
        FIELD(_addFriendsImageInactive))
REFLECT(GameResultTableElement, AbstractGameResultTableElement, FIELD(_killsLabel), FIELD(_deathsLabel),
        FIELD(_assistsLabel), FIELD(_scoresLabel), FIELD(_placeLabel), FIELD(_person), FIELD(_placeWidth),
        FIELD(_localMark), FIELD(_backCanvasGroup))
REFLECT(BattleRoyaleResultTableElement, AbstractGameResultTableElement, FIELD(_positionSprites), FIELD(_positionLabel),
        FIELD(_positionImage), FIELD(_killsLabel), FIELD(_localBorder))
REFLECT(BattleRoyaleTableItemView, AbstractInfiniteScrollItemView, FIELD(_element), FIELD(_blankGroup))

void AbstractGameResultTableElement::Awake() {
    // The change may concern somebody else, so the arguments are ignored and the row asks again
    // about its own _playerId.
    Friends::Instance().onChanged.Add(this, [this](const auto&, const auto&) { ShowFriendship(); });
}

// Refresh has to come first: it hides the buttons and turns the text white, which would undo the
// lines below. Being virtual, it empties the subclass's numbers too.
void AbstractGameResultTableElement::SetPlayer(const AbstractResultElementData& data) {
    Refresh();
    _avatarView->SetData(data.player);
    // An unknown code gives null here, and the flag then gets a null sprite instead of one left
    // from an earlier player.
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(data.player.countryCode);
    _flag->Show(country ? country->flagSprite : nullptr);
    _nameLabel->SetText(data.name);
    SetColor(data.nameColor);
    ShowButtons(data);
}

void AbstractGameResultTableElement::ShowButtons(const AbstractResultElementData& data) {
    // Must be set before ShowFriendship, which reads it.
    _playerId = data.player.playerId;
    ShowFriendship();
    // Nobody looks himself up or befriends himself, and a stranger has no card to open.
    for (Engine::Button* button : {_playerButton, _addToFriendsButton})
        button->SetObjectActive(!data.isLocal && !data.isStranger);
    // A row may be filled again for somebody else. Without clearing, a press would also run the
    // handler for the player before. The handlers hold copies, as data may be gone by the time of
    // the press.
    _playerButton->onClick.Clear();
    _playerButton->onClick.Add(this, [player = data.player] { PlayerCardPopup::Open(player); });
    _addToFriendsButton->onClick.Clear();
    _addToFriendsButton->onClick.Add(
        this, [name = data.name, id = data.player.playerId] { Friends::Instance().AddFriendDialog(name, id); });
}

// Exactly one of the two images is on. For a friend the button stays in place but can't be
// pressed.
void AbstractGameResultTableElement::ShowFriendship() const {
    const bool isFriend = Friends::Instance().IsAlreadyFriend(_playerId);
    _addFriendsImageActive->SetEnabled(!isFriend);
    _addFriendsImageInactive->SetEnabled(isFriend);
    _addToFriendsButton->SetInteractable(!isFriend);
}

void AbstractGameResultTableElement::Refresh() {
    _nameLabel->SetText({});
    _flag->SetEnabled(false);
    for (Engine::Button* button : {_playerButton, _addToFriendsButton})
        button->SetObjectActive(false);
    SetColor(UIConfig::Instance().whiteColor);
}

void AbstractGameResultTableElement::SetColor(const Engine::Color& color) {
    _nameLabel->SetColor(color);
}

// Covers the name and whatever NumberLabels returns. In a team match's row the place isn't among
// those, so it keeps its own font.
void AbstractGameResultTableElement::SetFont(Engine::Font* font) {
    _nameLabel->SetFont(font);
    for (Engine::UIText* label : NumberLabels())
        label->SetFont(font);
}

void GameResultTableElement::SetData(const GameResultTableElementData& data) {
    SetPlayer(data);
    _isWinner = data.isWinner;
    // The losers' background is half transparent.
    _background->SetColor({1, 1, 1, data.isWinner ? 1.0f : 0.5f});
    // Hidden at once, without a fade, until ApplyBackColoring shows it for a winner.
    _backCanvasGroup->Hide(Fade::None);
    _localMark->SetActive(data.isLocal);
    _placeLabel->SetEnabled(data.place > 0);
    _placeLabel->SetText(std::to_string(data.place));
    // Only the left edge moves. With the default width of 30, place 2 starts the person at 30,
    // while place 0 hides the number and starts him at 0.
    _person->SetOffsets({data.place > 0 ? _placeWidth : 0, _person->OffsetMin().y}, _person->OffsetMax());
    _killsLabel->SetText(std::to_string(data.kills));
    _deathsLabel->SetText(std::to_string(data.deaths));
    _assistsLabel->SetEnabled(!IsForOneself(data.missionType)); // nobody helps anybody then
    _assistsLabel->SetText(std::to_string(data.assists));
    _scoresLabel->SetEnabled(HasScores(data.missionType));
    _scoresLabel->SetText(std::to_string(data.scores));
}

void GameResultTableElement::Refresh() {
    AbstractGameResultTableElement::Refresh();
    for (Engine::UIText* label : NumberLabels())
        label->SetText("0");
}

// Goes by the last SetData, which also hides the group again, so this has to be called after it.
void GameResultTableElement::ApplyBackColoring() {
    if (_isWinner)
        _backCanvasGroup->Show();
}

void BattleRoyaleResultTableElement::SetData(const BattleRoyaleResultElementData& data) {
    SetPlayer(data);
    if (data.isBlank)
        return;
    // A blank entry never gets this far; its numbers stay empty, as Refresh left them.
    _localBorder->SetActive(data.isLocal);
    // Places count from 1, sprites from 0. With three sprites, place 3 takes the sprite at index 2
    // and place 4 is written as a number.
    const bool hasSprite = data.place >= 1 && data.place <= static_cast<int>(_positionSprites.size());
    _positionImage->SetEnabled(hasSprite);
    _positionLabel->SetEnabled(!hasSprite);
    if (hasSprite)
        _positionImage->SetSprite(_positionSprites[static_cast<std::size_t>(data.place - 1)]);
    else
        _positionLabel->SetText(std::to_string(data.place));
    _killsLabel->SetText(std::to_string(data.kills));
}

void BattleRoyaleResultTableElement::Refresh() {
    AbstractGameResultTableElement::Refresh();
    for (Engine::UIText* label : NumberLabels())
        label->SetText({});
}

// Place and kills take the name's colour. The base's Refresh and SetPlayer come through here as
// well.
void BattleRoyaleResultTableElement::SetColor(const Engine::Color& color) {
    AbstractGameResultTableElement::SetColor(color);
    for (Engine::UIText* label : NumberLabels())
        label->SetColor(color);
}

// Either the placeholder or the row is visible, never both, and a blank entry leaves the row's old
// content untouched behind it.
void BattleRoyaleTableItemView::OnDataSet(BattleRoyaleResultTableElement::BattleRoyaleResultElementData* data) {
    _blankGroup->SetActive(data->isBlank);
    _element->SetObjectActive(!data->isBlank);
    if (!data->isBlank)
        _element->SetData(*data);
}

} // namespace Game::UI
