/*
 * Lets a player compose a new clan or edit the one he has, through a single signature that the
 * attribute views draw from. A click on a view opens a dialog, the country picker or a list of
 * choices, and each answer becomes a changed copy of the signature that goes to Apply. Without a
 * clan, Apply stores the copy and redraws, and the confirm button later sends the whole as a
 * creation request. With a clan, Apply sends an update request instead, and the screen follows
 * once OnClanChanged reads the clan back.
 */
#include "ui/clan/ClanSettingsScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "progression/PlayerProgressionConfig.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/clan/ClanActions.h"
#include "ui/clan/ClanFlagView.h"
#include "ui/clan/ClanRows.h"
#include "ui/clan/ClanView.h"
#include "ui/framework/CountryPicker.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

// The parts marked MayBeMissing are used by some attributes and not by others. SetData touches
// just those of its own attribute, so a view for MinRating needs _label and _rating but no _image
// or _flagView.
REFLECT(ClanSettingsView, Engine::Component, FIELD(_attribute), FIELD(_nameKey), FIELD(_button), FIELD(_invalidBorder),
        FIELD(_picked), FIELD(_label, Engine::MayBeMissing), FIELD(_descriptionLabel, Engine::MayBeMissing),
        FIELD(_image, Engine::MayBeMissing), FIELD(_flagView, Engine::MayBeMissing),
        FIELD(_rating, Engine::MayBeMissing))
REFLECT(ClanSettingsScrollActiveItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_chosen),
        FIELD(_newMark), FIELD(_iconImage), FIELD(_flagView), FIELD(_entryPolicyLabel))
REFLECT(ClanSettingsScreen, AbstractScreen, FIELD(_views), FIELD(_choices), FIELD(_choicesGroup), FIELD(_countryPicker),
        FIELD(_createTitle), FIELD(_editTitle), FIELD(_confirmButton), FIELD(_confirmButtonFX), FIELD(_rejoinLabel))

namespace {

using Attribute = Meta::UpdateClanRequest::Attribute;
using Signature = Clan::ClanSignature;

// In capitals, and as long as he entered it: "SS" in place of a "ß" may not fit in any more.
std::string TagOf(std::string entered) {
    // Both are one letter, but in UTF-8 the small one takes two bytes and the capital three, so
    // the search goes on after the capital's size. With "aß" the match is at 1, the string grows
    // to four bytes and the next search starts at 4, its end. This has to come before ToUpper,
    // which then finds no small one left.
    constexpr std::string_view small = "ß", capital = "ẞ";
    for (std::size_t at = 0; (at = entered.find(small, at)) != std::string::npos; at += capital.size())
        entered.replace(at, small.size(), capital);
    return Utils::StringUtils::ToUpper(entered);
}

// Without a clan everything is open, as nothing is sent before he confirms. With one, the rights
// hang on the entry policy as well as the role, so a change of policy can alter what the same
// member may edit.
bool MayChange(Attribute attribute) {
    const Clan& clan = Clan::Instance();
    if (clan.IsEmpty())
        return true;
    const auto may = ClansConfig::Instance().GetPermissionSet(clan.ClanInfo().entryPolicy, clan.Role());
    switch (attribute) {
    case Attribute::Country:
        return may.clanCountry;
    case Attribute::Name:
        return may.clanName;
    case Attribute::Tag:
        return may.clanTag;
    case Attribute::IconId:
        return may.clanIcon;
    case Attribute::FlagId:
        return may.clanFlag;
    case Attribute::EntryPolicy:
        return may.clanEntryPolicy;
    case Attribute::MinRating:
        return may.clanMinRating;
    case Attribute::Message:
        return may.clanMessage;
    }
    return false;
}

// Has to be complete: an update passes the whole signature along with the attribute that changed,
// so a field left out here would go out with its default value.
Signature SignatureOfClan() {
    const Meta::ClanInfo& clan = Clan::Instance().ClanInfo();
    return {.country = clan.country,
            .name = clan.name,
            .tag = clan.tag,
            .iconId = clan.iconId,
            .flagId = clan.flagId,
            .entryPolicy = clan.entryPolicy,
            .minRating = clan.minRating,
            .message = clan.message};
}

// Name and tag are left out on purpose of the checks: both start empty, IsValid refuses them, and
// the founder has to enter them before he can confirm.
Signature NewSignature() {
    const Account& account = Account::Instance();
    const ClanFlagData* flag = ClanFlagIdExtensions::GetDataOrDefault(ClansConfig::Instance().emptyClanFlag);
    // The minimum is the lower bound of the founder's own division rather than his exact rating:
    // if he has 1250 and his division starts at 1200, it is 1200.
    return {.country = account.CountryCode(),
            .flagId = flag ? flag->ClanFlagId() : Data::ClanFlagId(),
            .minRating = PlayerProgressionConfig::Instance().GetDivisionIconSet(account.Rating()).lowerRatingLevel,
            .message = TextsManager::GetText("clan_settings_message_default")};
}

// Who founds a clan chooses from what every clan has.
template <class Id>
bool IsOffered(Id id, const std::vector<Id>& free, ClanShopItemData::Type type) {
    const Clan& clan = Clan::Instance();
    // With a clan the free list isn't consulted at all; what HasItem answers decides alone.
    return clan.IsEmpty() ? std::ranges::find(free, id) != free.end() : clan.HasItem(id.Value(), type);
}

bool IsNew(const ClanSettingsChoice& choice) {
    const Clan& clan = Clan::Instance();
    return !clan.IsEmpty() && ((choice.attribute == Attribute::IconId && clan.IsNewClanIcon(choice.signature.iconId)) ||
                               (choice.attribute == Attribute::FlagId && clan.IsNewClanFlag(choice.signature.flagId)));
}

// The player has seen these choices.
void TakeNewMarks(const std::vector<ScrollRecord>& choices) {
    // ChoiceToSee ranks by the same marks, so they are taken when the list is left, not when it
    // opens. The records must all hold a ClanSettingsChoice.
    for (const ScrollRecord& record : choices)
        if (const auto* choice = record.As<ClanSettingsChoice>(); IsNew(*choice)) {
            if (choice->attribute == Attribute::IconId)
                Clan::Instance().SetClanIconIsNotNew(choice->signature.iconId);
            else
                Clan::Instance().SetClanFlagIsNotNew(choice->signature.flagId);
        }
}

// Each choice carries the full current signature with one field replaced, so a click can apply it
// as it is. The choice "Private", for example, keeps the present name, tag and flag. Attributes
// that are not answered from a list yield an empty one.
std::vector<ClanSettingsChoice> ChoicesFor(Attribute attribute, const Signature& signature) {
    const ClansConfig& config = ClansConfig::Instance();
    std::vector<ClanSettingsChoice> choices;
    const auto add = [&](auto Signature::* field, auto value) {
        // The comparison uses the signature passed in, before the copy inside the choice gets its
        // new value.
        ClanSettingsChoice& choice = choices.emplace_back(signature, attribute, signature.*field == value);
        choice.signature.*field = value;
    };
    if (attribute == Attribute::IconId) {
        const ClanIconData* shown = ClanIconIdExtensions::GetDataOrDefault(signature.iconId);
        for (const ClanIconData* icon : ClanIconsDataCollection::Instance().GetItems())
            if (IsOffered(icon->ClanIconId(), config.freeClanIcons, ClanShopItemData::Type::ClanIcon)) {
                add(&Signature::iconId, icon->ClanIconId());
                // Compares the data instead of the ids: a new signature is given no icon id, and
                // the icon that GetDataOrDefault finds for it, which the view also shows, is the
                // one to mark.
                choices.back().isChosen = icon == shown;
            }
    } else if (attribute == Attribute::FlagId) {
        for (const ClanFlagData* flag : ClanFlagsDataCollection::Instance().GetItems())
            if (IsOffered(flag->ClanFlagId(), config.freeClanFlags, ClanShopItemData::Type::ClanFlag))
                add(&Signature::flagId, flag->ClanFlagId());
    } else if (attribute == Attribute::EntryPolicy) {
        add(&Signature::entryPolicy, Meta::ClanEntryPolicy::Public);
        add(&Signature::entryPolicy, Meta::ClanEntryPolicy::Private);
    }
    return choices;
}

} // namespace

void ClanSettingsView::Awake() {
    _button->onClick.Add(this, [this] { onClick.Raise(*this); });
}

void ClanSettingsView::SetIsNext(bool value) {
    _button->isDefault = value;
}

// Limits are checked against CountLetters, not the size in bytes. Name and tag must not be empty,
// the message may be, and attributes that are picked rather than typed always pass.
bool ClanSettingsView::IsValid(const Signature& signature) const {
    const ClansConfig& config = ClansConfig::Instance();
    switch (_attribute) {
    case Attribute::Name:
        return !signature.name.empty() && Utils::StringUtils::CountLetters(signature.name) <= config.clanNameCharsLimit;
    case Attribute::Tag:
        return !signature.tag.empty() && Utils::StringUtils::CountLetters(signature.tag) <= config.clanTagCharsLimit;
    case Attribute::Message:
        return Utils::StringUtils::CountLetters(signature.message) <= config.clanMessageCharsLimit;
    default:
        return true;
    }
}

void ClanSettingsView::SetData(const Signature& signature) {
    _invalidBorder->SetActive(!IsValid(signature));
    const auto entered = [](const std::string& text, std::string_view questionKey) {
        // An empty name or tag shows its question as a prompt; an empty message stays blank.
        return text.empty() ? TextsManager::GetText(questionKey) : ClansConfig::FixString(text);
    };
    switch (_attribute) {
    case Attribute::Name:
        return _label->SetText(entered(signature.name, "clan_settings_name_dialog"));
    case Attribute::Tag:
        return _label->SetText(entered(signature.tag, "clan_settings_tag_dialog"));
    case Attribute::Message:
        return _label->SetText(ClansConfig::FixString(signature.message));
    case Attribute::FlagId:
        // The flag is loaded with the tag, so a new tag has to redraw this view too. UpdateData
        // does so by refreshing all views on any change.
        return _flagView->Load(signature.flagId, signature.tag);
    case Attribute::MinRating:
        _label->SetText(
            TextsManager::GetText(PlayerProgressionConfig::Instance().GetDivisionIconSet(signature.minRating).name));
        return _rating->SetLimit(signature.minRating);
    case Attribute::IconId: {
        const ClanIconData* icon = ClanIconIdExtensions::GetDataOrDefault(signature.iconId);
        return _image->Show(icon ? icon->Sprite() : nullptr);
    }
    case Attribute::EntryPolicy: {
        const auto texts = ClansConfig::Instance().GetEntryPolicySet(signature.entryPolicy);
        _label->SetText(TextsManager::GetText(texts.nameLocalizationKey));
        return _descriptionLabel->SetText(TextsManager::GetText(texts.descriptionLocalizationKey));
    }
    case Attribute::Country: {
        const CountryCodes& countries = CountryCodes::Instance();
        // An empty code is looked up as NoCountry to find a flag, while GetName gets the code as
        // it stands.
        const auto* country =
            countries.FindByCode(signature.country.empty() ? CountryCodes::NoCountry : signature.country);
        _image->Show(country ? country->flagSprite : nullptr);
        return _label->SetText(countries.GetName(signature.country));
    }
    }
}

void ClanSettingsScrollActiveItemView::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void ClanSettingsScrollActiveItemView::OnDataSet(const ClanSettingsChoice* data) {
    const Signature& signature = data->signature;
    // Switches a part on or off and tells whether to fill it. Rows are given new data again and
    // again, so the parts of the other attributes have to be hidden each time.
    const auto show = [&](Engine::Component& part, Attribute attribute) {
        part.SetObjectActive(data->attribute == attribute);
        return data->attribute == attribute;
    };
    GetSceneObject().name = Engine::Format("Choice{0}", DataIndex);
    _chosen->SetActive(data->isChosen);
    _newMark->SetActive(IsNew(*data));
    if (show(*_iconImage, Attribute::IconId))
        _iconImage->SetSprite(ClanIconIdExtensions::GetDataOrDefault(signature.iconId)->Sprite());
    // A founder sees a sample text on the flags in the list, even after he has entered a tag; the
    // flag view itself shows his own.
    if (show(*_flagView, Attribute::FlagId))
        _flagView->Load(signature.flagId, Clan::Instance().IsEmpty() ? "TAG" : signature.tag);
    if (show(*_entryPolicyLabel, Attribute::EntryPolicy))
        _entryPolicyLabel->SetText(TextsManager::GetText(
            ClansConfig::Instance().GetEntryPolicySet(signature.entryPolicy).nameLocalizationKey));
}

void ClanSettingsScreen::Init() {
    for (ClanSettingsView* view : _views)
        view->onClick.Add(this, &ClanSettingsScreen::OnViewClick);
    _choices->onClick.Add(this, &ClanSettingsScreen::OnChoiceClick);
    _countryPicker->onSelect.Add(this, [this](const std::string& code) {
        Signature changed = _signature;
        changed.country = code;
        Apply(Attribute::Country, changed);
    });
    _confirmButton->onClick.Add(this, &ClanSettingsScreen::OnConfirmButtonClick);
}

void ClanSettingsScreen::Enable(const EnableSate& state) {
    Clan::Instance().GetMyClan(false);
    Begin();
}

// Also runs while the screen is open, when the player loses his clan, and turns editing into
// founding. _isNew keeps the state found here, so that later calls can tell it from the present
// one.
void ClanSettingsScreen::Begin() {
    _isNew = Clan::Instance().IsEmpty();
    _signature = _isNew ? NewSignature() : SignatureOfClan();
    _createTitle->SetActive(_isNew);
    _editTitle->SetActive(!_isNew);
    _confirmButton->SetObjectActive(_isNew);
    const std::string warning = ClansConfig::GetRejoinWarning("dialog_message_join_clan_delay");
    _rejoinLabel->SetText(_isNew ? Utils::StringUtils::Trim(warning) : std::string());
    // Comes before UpdateData, which would otherwise refill a list still open from the previous
    // state.
    ShowChoices(nullptr);
    UpdateData();
}

void ClanSettingsScreen::Disable() {
    // Must precede Cleanup, since closing the list reads its records to take their new marks.
    ShowChoices(nullptr);
    _countryPicker->Close();
    _choices->Cleanup();
}

bool ClanSettingsScreen::CanBeReturnedTo() const {
    // After a clan has been founded here, _isNew is still true while Clan is no longer empty, so
    // the way back skips this screen; losing a clan while editing does the same in reverse.
    return _isNew == Clan::Instance().IsEmpty();
}

void ClanSettingsScreen::UpdateScreen() {
    _choices->UpdateContent();
    if (IsEnabled() && _isNew && ClanActions::LeadToNewClan())
        return;
    // Whoever may change nothing, or nothing any more, goes back.
    if (IsEnabled() && !UIManager::Instance()->IsBusy() &&
        std::ranges::none_of(_views, [](const auto* view) { return MayChange(view->GetAttribute()); })) {
        UIManager::Instance()->GoBack();
        ClanActions::Report(TextsManager::GetText("clan_settings_not_permitted"));
    }
}

void ClanSettingsScreen::OnClanChanged() {
    if (!IsEnabled())
        return;
    if (_isNew)
        return; // he is led to the one that he has got
    if (Clan::Instance().IsEmpty())
        return Begin(); // he has lost his
    // Overwrites no unsent edit, because with a clan Apply leaves _signature alone.
    _signature = SignatureOfClan();
    UpdateData();
}

void ClanSettingsScreen::OnBackButtonClicked() {
    // With a list open, back closes the list first; the next press leaves the screen.
    if (_picked)
        ShowChoices(nullptr);
    else
        AbstractScreen::OnBackButtonClicked();
}

void ClanSettingsScreen::UpdateData() {
    for (ClanSettingsView* view : _views) {
        view->SetObjectActive(MayChange(view->GetAttribute()));
        view->SetData(_signature);
    }
    // Keys begin at what is missing.
    const auto missing = std::ranges::find_if(_views, [this](const auto* view) { return !view->IsValid(_signature); });
    for (auto view = _views.begin(); view != _views.end(); ++view)
        (*view)->SetIsNext(view == missing);
    _confirmButton->isDefault = missing == _views.end();
    // Differs from the line above in the message, which IsValid leaves out.
    _confirmButtonFX->SetActive(IsValid());
    // The open choices hold copies of the old signature, and a click on one would bring back its
    // old values, so they are rebuilt after each change. If the right to change the attribute is
    // gone, the list closes.
    if (_picked)
        ShowChoices(MayChange(_picked->GetAttribute()) ? _picked : nullptr);
}

void ClanSettingsScreen::OnViewClick(ClanSettingsView& view) {
    if (UIManager::Instance()->IsBusy())
        return;
    const ClansConfig& config = ClansConfig::Instance();
    switch (view.GetAttribute()) {
    case Attribute::Name:
        return AskForText(view, "clan_settings_name_dialog", config.clanNameCharsLimit, &Signature::name);
    case Attribute::Tag:
        return AskForText(view, "clan_settings_tag_dialog", config.clanTagCharsLimit, &Signature::tag);
    case Attribute::Message:
        return AskForText(view, "clan_settings_message_dialog", config.clanMessageCharsLimit, &Signature::message);
    case Attribute::MinRating:
        return AskForRating();
    case Attribute::Country:
        return _countryPicker->Open(_signature.country);
    default:
        // A second click on the picked view closes its list.
        ShowChoices(_picked == &view ? nullptr : &view);
        if (!_picked)
            return;
        _choices->ScrollTo(ChoiceToSee(), true, true, true);
        // The row may have no view, in which case the focus stays where it is; scrolling comes
        // first to bring the row in.
        if (const auto* seen = _choices->GetViewByDataIndex(ChoiceToSee()))
            Engine::EventSystem::LeadOn({seen->GetComponent<Engine::Selectable>()});
    }
}

// The new one, or else the present one.
int ClanSettingsScreen::ChoiceToSee() const {
    // The lowest rank wins, and the first one among equals: ranks 2, 1, 0, 0 give index 2. With
    // nothing new or chosen, or with an empty list, the result is 0.
    const auto rank = [](const ScrollRecord& record) {
        const auto* choice = record.As<const ClanSettingsChoice>();
        return IsNew(*choice) ? 0 : choice->isChosen ? 1 : 2;
    };
    return static_cast<int>(std::ranges::min_element(_choices->Data(), {}, rank) - _choices->Data().begin());
}

void ClanSettingsScreen::ShowChoices(ClanSettingsView* picked) {
    // Stores the new pick and tells whether it differs from the old one. A refresh of the same
    // view passes false, so it keeps the scroll position and the new marks.
    const bool isOther = std::exchange(_picked, picked) != picked;
    if (isOther)
        TakeNewMarks(_choices->Data());
    for (ClanSettingsView* view : _views)
        view->SetPicked(view == picked);
    _choicesGroup->SetActive(picked);
    if (picked)
        _choices->SetData(ChoicesFor(picked->GetAttribute(), _signature), isOther);
    if (isOther)
        _choices->ResetPosition();
}

void ClanSettingsScreen::OnChoiceClick(int dataIndex, int) {
    // A copy, not a reference: Apply can lead through UpdateData to ShowChoices, which replaces
    // the records of the list during this call.
    const ClanSettingsChoice choice = *_choices->Data()[dataIndex].As<ClanSettingsChoice>();
    Apply(choice.attribute, choice.signature);
}

void ClanSettingsScreen::AskForText(const ClanSettingsView& view, std::string_view questionKey,
                                    std::uint32_t charsLimit, std::string Signature::* text,
                                    const std::string& refused) {
    // Outlives this call, so it keeps its own copies; questionKey is copied as a view only, and
    // its text must last as long as the dialog, as the literals from OnViewClick do.
    const auto take = [=, this, &view](const std::string& entered) {
        if (entered.empty())
            return Popups().Refuse(TextsManager::GetTextFormat("clan_settings_edit_validation_failed",
                                                               TextsManager::GetText(view.NameKey())));
        // Hidden before Apply, because askAgain may open the dialog anew and a later hide would
        // close that one. An empty entry returned above, with the dialog not yet hidden.
        Popups().HideDialogMessage();
        Signature changed = _signature;
        changed.*text = view.GetAttribute() == Attribute::Tag ? TagOf(entered) : entered;
        Apply(view.GetAttribute(), changed,
              [=, this, &view] { AskForText(view, questionKey, charsLimit, text, entered); });
    };
    Popups().ShowDialogMessage({.message = TextsManager::GetText(questionKey),
                                .confirm = {{.label = TextsManager::GetText("game_ok"), .onEntered = take}},
                                .cancel = {{}},
                                .entry = {{.defaultText = refused.empty() ? _signature.*text : refused,
                                           .charsLimit = static_cast<int>(charsLimit)}}});
}

void ClanSettingsScreen::AskForRating() {
    // The answer comes through onRating, not the confirm button's handler. The dialog is opened at
    // a level worked out from the rating, but what it hands back is stored as minRating
    // unconverted.
    const auto take = [this](int rating) {
        Popups().HideDialogMessage();
        Signature changed = _signature;
        changed.minRating = rating;
        Apply(Attribute::MinRating, changed);
    };
    Popups().ShowDialogMessage({.message = TextsManager::GetText("clan_settings_min_rating_dialog"),
                                .confirm = {{}},
                                .cancel = {{}},
                                .ratingLevel = PlayerProgressionConfig::Instance().GetRatingLevel(_signature.minRating),
                                .onRating = take});
}

// With a clan, _signature stays as it is until the clan itself changes, so a refused update leaves
// nothing to undo. Only this path uses askAgain; a founder's name or tag is judged when he
// confirms.
void ClanSettingsScreen::Apply(Attribute attribute, const Signature& signature, const Engine::Action<>& askAgain) {
    if (!Clan::Instance().IsEmpty())
        return ClanRequests::Instance().UpdateClan(attribute, signature, askAgain);
    _signature = signature;
    UpdateData();
}

bool ClanSettingsScreen::IsValid() const {
    // A message that is too long doesn't stop him from confirming, though its view still shows the
    // invalid border.
    return std::ranges::all_of(_views, [this](const ClanSettingsView* view) {
        return view->GetAttribute() == Attribute::Message || view->IsValid(_signature);
    });
}

void ClanSettingsScreen::OnConfirmButtonClick() {
    if (!IsValid()) {
        std::string names;
        // Collects the labels of the invalid views with commas between them, such as "Name, Tag",
        // for one message that names them together.
        for (const ClanSettingsView* view : _views)
            if (!view->IsValid(_signature))
                names += (names.empty() ? "" : ", ") + TextsManager::GetText(view->NameKey());
        return Popups().Refuse(TextsManager::GetTextFormat(
            "clan_settings_confirm_validation_failure",
            Engine::Format("<color={1}>{0}</color>", names, UIConfig::Instance().RedColorHex())));
    }
    using enum Meta::CreateClanRequest::ResponseType;
    const auto wrongName = Say("dialog_message_offensive_clan_name");
    const auto wrongTag = Say("dialog_message_offensive_clan_tag");
    // For outcomes not listed among the refusals: he is taken to the home screen, whereas a
    // refused name or tag is answered with its own message.
    const auto fail = [] {
        UIManager::Instance()->ActivateHomeScreen();
        ClanActions::Report(TextsManager::GetText("dialog_message_error_during_perform_operation"));
    };
    Operation<Meta::CreateClanRequest>{.done = ClanActions::ShowMyClan,
                                       .refusals = {{WrongClanNameLength, wrongName},
                                                    {BannedClanName, wrongName},
                                                    {WrongTagLength, wrongTag},
                                                    {BannedTag, wrongTag}},
                                       .otherwise = fail}
        .Run([signature = _signature](auto done, auto refused) {
            ClanRequests::Instance().CreateClan(signature, done, refused);
        });
}

} // namespace Game::UI
