#pragma once

#include "meta/messages/ClanMessages.h"
#include "social/clan/Clan.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class ClanFlagView;
class CountryPicker;
class InfiniteScrollContent;
class RatingLabel;

// One thing that a clan's leaders choose. To press it changes it. Which parts there are depends on what it shows.
class ClanSettingsView : public Engine::Component {
    REFLECTED(ClanSettingsView)

public:
    using Attribute = Meta::UpdateClanRequest::Attribute;

    Attribute GetAttribute() const { return _attribute; }
    const std::string& NameKey() const { return _nameKey; }
    // Long enough, and not too long.
    bool IsValid(const Clan::ClanSignature& signature) const;
    void SetData(const Clan::ClanSignature& signature);
    // While its choices are shown.
    void SetPicked(bool isPicked) { _picked->SetActive(isPicked); }
    // Arrows and gamepads begin here.
    void SetIsNext(bool value);

    void Awake() override;

    Engine::Event<ClanSettingsView&> onClick;

private:
    Attribute _attribute{};
    std::string _nameKey;
    Engine::Button* _button = nullptr;
    Engine::SceneObject* _invalidBorder = nullptr;
    Engine::SceneObject* _picked = nullptr;
    Engine::UIText* _label = nullptr;
    Engine::UIText* _descriptionLabel = nullptr;
    Engine::UIImage* _image = nullptr;
    ClanFlagView* _flagView = nullptr;
    RatingLabel* _rating = nullptr;
};

// Something that can be chosen for one of them.
struct ClanSettingsChoice {
    Clan::ClanSignature signature; // as it then is
    Meta::UpdateClanRequest::Attribute attribute{};
    bool isChosen = false;
};

class ClanSettingsScrollActiveItemView : public InfiniteScrollItemView<const ClanSettingsChoice> {
    REFLECTED(ClanSettingsScrollActiveItemView)

public:
    void OnInit() override;

protected:
    void OnDataSet(const ClanSettingsChoice* data) override;

private:
    Engine::Button* _button = nullptr;
    Engine::SceneObject* _chosen = nullptr;
    Engine::SceneObject* _newMark = nullptr; // on what the clan has bought since the player last looked
    Engine::UIImage* _iconImage = nullptr;
    ClanFlagView* _flagView = nullptr;
    Engine::UIText* _entryPolicyLabel = nullptr;
};

// Who has no clan founds one here. Who has one sees what he may change, and each change counts at once.
class ClanSettingsScreen : public AbstractScreen {
    REFLECTED(ClanSettingsScreen)

public:
    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    bool CanBeReturnedTo() const override; // unless the player has got a clan meanwhile, or lost it
    void UpdateScreen() override;
    void OnClanChanged() override;
    void OnBackButtonClicked() override; // open choices close first

private:
    using Attribute = ClanSettingsView::Attribute;

    void Begin();
    void UpdateData();
    void OnViewClick(ClanSettingsView& view);
    void OnChoiceClick(int dataIndex, int itemIndex);
    void ShowChoices(ClanSettingsView* view);
    int ChoiceToSee() const;
    void AskForText(const ClanSettingsView& view, std::string_view questionKey, std::uint32_t charsLimit,
                    std::string Clan::ClanSignature::* text, const std::string& refused = {});
    void AskForRating();
    void Apply(Attribute attribute, const Clan::ClanSignature& signature, const Engine::Action<>& askAgain = {});
    bool IsValid() const;
    void OnConfirmButtonClick();

    std::vector<ClanSettingsView*> _views;
    InfiniteScrollContent* _choices = nullptr;
    Engine::SceneObject* _choicesGroup = nullptr;
    CountryPicker* _countryPicker = nullptr;
    Engine::SceneObject* _createTitle = nullptr;
    Engine::SceneObject* _editTitle = nullptr;
    Engine::Button* _confirmButton = nullptr;
    Engine::SceneObject* _confirmButtonFX = nullptr; // once the clan can be founded
    Engine::UIText* _rejoinLabel = nullptr;          // what founding one binds him to

    bool _isNew = false;            // the player founds one
    Clan::ClanSignature _signature; // of the player's clan, or of the one that he is about to found
    ClanSettingsView* _picked = nullptr;
};

} // namespace Game::UI
