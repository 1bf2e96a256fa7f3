/*
 * Fills the profile's lists of lifetime figures and of badges with numbers read from Account.
 * ProfileStatisticTab makes its rows in Init and afterwards rewrites their texts, each taken from
 * ProfileFigure::Text. ProfileGoalsTab hands its work on to the GoalsTypeElement objects, which
 * give the badges of their group to a scroll list, while GoalScrollItemView draws a single badge.
 * Both tabs skip OnDataChanged unless they are enabled. No number is kept here between refreshes,
 * so what is on screen is as old as the last refresh.
 */
#include "ui/social/ProfileFigures.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/battle/PatchData.h"
#include "content/look/UIConfig.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

namespace Game::UI {

// Fields are listed here by name, so one that is renamed or added in the header has to be followed
// here. Section leaves out its elements, because Init fills them.
REFLECT(ProfileFigure, Engine::NoBase, FIELD(statisticType), FIELD(localizationKey), FIELD(weaponClassFilter))
REFLECT(ProfileStatisticTabElement, Engine::Component, FIELD(_statisticTypeLabel), FIELD(_statisticValueLabel))
REFLECT(ProfileStatisticTab::Section, Engine::NoBase, FIELD(root), FIELD(data))
REFLECT(ProfileStatisticTab, AbstractScreenTab, FIELD(_statisticElementTemplate), FIELD(_sections))
REFLECT(GoalScrollItemView, AbstractInfiniteScrollItemView, FIELD(_nameLabel), FIELD(_counterLabel), FIELD(_goalImage),
        FIELD(_goalBack), FIELD(_button))
REFLECT(GoalsTypeElement, Engine::Component, FIELD(_patchGroupId), FIELD(_content), FIELD(_patchGroupTypeImage),
        FIELD(_patchGroupNameLabel), FIELD(_counterLabel))
REFLECT(ProfileGoalsTab, AbstractScreenTab, FIELD(_goalsTypeElements))

namespace {

// Gives a plain "0" when either number is 0, which also avoids dividing by zero; otherwise the
// ratio has one decimal. 7 of 2 gives "3.5", while 7 of 0 gives "0".
std::string Quotient(int part, int whole) {
    return part == 0 || whole == 0
               ? "0"
               : TextsManager::Format("{0:0.0}", static_cast<float>(part) / static_cast<float>(whole));
}

} // namespace

// The check for no deaths comes before the division, so 9 kills without a death give 0, not 9 or
// infinity; 9 kills and 6 deaths give 1.5.
float KillsPerDeath(int kills, int deaths) {
    return deaths == 0 ? 0 : static_cast<float>(kills) / static_cast<float>(deaths);
}

std::string ProfileFigure::Text() const {
    const Account& account = Account::Instance();
    // Adds up one per-class counter of the account over the weapon classes that the filter lets
    // through. The counter comes as a pointer to a member function, so kills and deaths can share
    // the loop. If the filter yields no class, the sum is 0.
    const auto sum = [&](int (AccountModel::*count)(Data::WeaponClass) const) {
        int all = 0;
        for (const Data::WeaponClass weaponClass :
             Data::WeaponClassFilterExtensions::GetWeaponClasses(weaponClassFilter))
            all += (account.*count)(weaponClass);
        return all;
    };
    switch (statisticType) {
    case StatsTypes::WINS_OVERALL:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.WinsCount());
    case StatsTypes::MATCHES_COUNT:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.MatchesCount());
    // Here a round is a match: 50 kills in 20 matches give "2.5".
    case StatsTypes::KILLS_PER_ROUND:
        return Quotient(account.TotalKills(), account.MatchesCount());
    case StatsTypes::ASSISTS_OVERALL:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.Assists());
    case StatsTypes::WEAPON_KILLS_OVERALL:
        return UIConfig::FormatValueWithCurrencyDelimiter(sum(&AccountModel::GetWeaponAllKills));
    case StatsTypes::VEHICLE_KILLS_OVERALL:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.VehicleKills());
    case StatsTypes::EXPLOSIVE_KILLS_OVERALL:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.ExplosiveKills());
    case StatsTypes::PHYSICS_KILLS_OVERALL:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.PhysicsKills());
    case StatsTypes::MELEE_KILLS_OVERALL:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.MeleeKills());
    // Both sums are taken before the division, so classes that are used more weigh more. With 30
    // kills and 10 deaths in one class, 10 and 30 in another, the result is 40 / 40, "1.0", and
    // not the mean of 3.0 and 0.33. The kills come from GetWeaponKills, not from the
    // GetWeaponAllKills of the figure above, so the two figures needn't agree.
    case StatsTypes::WEAPON_KILLRATE:
        return Quotient(sum(&AccountModel::GetWeaponKills), sum(&AccountModel::GetWeaponDeaths));
    case StatsTypes::TOTAL_KILLS:
        return UIConfig::FormatValueWithCurrencyDelimiter(account.TotalKills());
    case StatsTypes::MATCH_TIME_OVERALL:
        return Utils::TimeFormatter::Format(account.TotalMatchTime());
    case StatsTypes::NONE:
        break;
    }
    // Reached for NONE and for a value outside the enum; the label of such a figure is left blank.
    // A new type needs its own case above, or it ends up here as well.
    return {};
}

void ProfileStatisticTabElement::UpdateData(const ProfileFigure& figure) {
    _statisticTypeLabel->SetText(TextsManager::GetText(figure.localizationKey));
    _statisticValueLabel->SetText(figure.Text());
}

// Makes one row for each figure, in the order of the data, so that elements[i] belongs to data[i].
// OnDataChanged relies on this pairing: data mustn't grow after Init, and a second Init would
// append another set of rows.
void ProfileStatisticTab::Init(AbstractScreen& parentScreen) {
    for (Section& section : _sections)
        for (std::size_t i = 0; i < section.data.size(); ++i)
            section.elements.push_back(
                &Utils::SceneObjectUtils::Instantiate(*_statisticElementTemplate, &section.root->GetTransform()));
}

void ProfileStatisticTab::Enable(const EnableSate& state) {
    HandleDataChanged();
}

// A change that comes while the tab isn't enabled is dropped here, which is why Enable asks for a
// refresh of its own.
void ProfileStatisticTab::OnDataChanged() {
    if (!Enabled())
        return;
    for (const Section& section : _sections)
        for (std::size_t i = 0; i < section.data.size(); ++i)
            section.elements[i]->UpdateData(section.data[i]);
}

void GoalScrollItemView::OnInit() {
    // Data() is read at the press, not at this point, so a view that has since been given another
    // badge explains the one it shows now. Explain returns an action, hence the second pair of
    // brackets to run it.
    _button->onClick.Add(this, [this] { Explain(Data()->description)(); });
}

void GoalScrollItemView::OnDataSet(const PatchData* badge) {
    const int count = Account::Instance().GetPatchesCount(badge->PatchId());
    _goalImage->SetSprite(badge->PatchIcon());
    _goalBack->Show(badge->patchIconBack);
    // Changes the alpha alone and keeps the colour of both images. A badge that was never earned
    // is drawn at 0.35. The full 1.0 has to be set too, or a view that showed such a badge before
    // would stay faded for an earned one.
    for (Engine::UIImage* image : {_goalImage, _goalBack}) {
        Engine::Color color = image->GetColor();
        color.a = count > 0 ? 1.0f : 0.35f;
        image->SetColor(color);
    }
    _nameLabel->SetText(TextsManager::GetText(badge->name));
    _counterLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(count));
}

// An element whose group has no data hides its whole object and leaves its labels and list as they
// were. The object is switched on again as soon as the group is found.
void GoalsTypeElement::SetData() {
    const PatchGroupData* group = PatchGroupIdExtensions::GetData(_patchGroupId);
    SetObjectActive(group);
    if (!group)
        return;
    _patchGroupTypeImage->SetSprite(group->icon);
    _patchGroupNameLabel->SetText(TextsManager::GetText(group->name));
    const int badges = Account::Instance().GetPatchesCountInGroup(_patchGroupId);
    _counterLabel->SetText(Named(TextsManager::GetText(group->unit), // not what they are for
                                 UIConfig::FormatValueWithCurrencyDelimiter(badges)));
    // The list gets all items that the collection holds for the group, earned or not; the item
    // view tells them apart by their count.
    _content->SetData(PatchesDataCollection::Instance().GetItems(_patchGroupId));
}

void GoalsTypeElement::ShowFirstBadges() {
    _content->ResetPosition();
}

void GoalsTypeElement::UpdateContent() {
    _content->UpdateContent();
}

// The refresh is asked for before the lists are moved to their start. On a return to the tab they
// aren't moved, so the player finds the place they had scrolled to.
void ProfileGoalsTab::Enable(const EnableSate& state) {
    HandleDataChanged();
    if (!state.isReturn)
        for (GoalsTypeElement* element : _goalsTypeElements)
            element->ShowFirstBadges();
}

void ProfileGoalsTab::OnDataChanged() {
    if (Enabled())
        for (GoalsTypeElement* element : _goalsTypeElements)
            element->SetData();
}

// Passes the tab's update on to every list, with no check of Enabled() here.
void ProfileGoalsTab::UpdateTab() {
    for (GoalsTypeElement* element : _goalsTypeElements)
        element->UpdateContent();
}

} // namespace Game::UI
