/*
 * Fills the clan screens from the Clan singleton and sends the player elsewhere when his
 * membership changes. On Enable the tabs and screens with a view hand it their data, on Disable
 * they switch it off, and their update calls do nothing while they are closed. Whether Clan is
 * empty decides which screen can be returned to: ClanScreen needs a clan, EmptyClanScreen needs
 * none, so the two conditions exclude each other.
 */
#include "ui/clan/ClanScreen.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "guide/Alerts.h"
#include "ui/clan/ClanActions.h"
#include "ui/clan/ClanBrowseView.h"
#include "ui/clan/ClanView.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(ClanScreen, AbstractScreen)
REFLECT(ClanScreenMyClanTab, AbstractScreenTab, FIELD(_clanView))
REFLECT(ClanScreenOtherClanTab, AbstractScreenTab, FIELD(_clanView), FIELD(_screenHeader), FIELD(_ownCurrency))
REFLECT(ClanScreenClanBrowseTab, AbstractScreenTab, FIELD(_clanBrowseView))
REFLECT(EmptyClanScreen, AbstractScreen, FIELD(_createClanButton), FIELD(_clanBrowseView))

namespace {

void TakeUnlockAlerts() {
    const std::vector<const ClansUnlockAlert*> alerts = AlertManager::GetAlerts<ClansUnlockAlert>();
    AlertManager::DeactivateAlerts({alerts.begin(), alerts.end()});
}

} // namespace

void ClanScreen::Enable(const EnableSate& state) {
    Clan::Instance().GetMyClan(false);
    Clan::Instance().GetClanSaleState();
    TakeUnlockAlerts();
}

bool ClanScreen::CanBeReturnedTo() const {
    return !Clan::Instance().IsEmpty();
}

void ClanScreenMyClanTab::Enable(const EnableSate& state) {
    _clanView->SetData(Clan::Instance().ClanInfo(), true, false);
    if (!state.isReturn)
        _clanView->ShowFirstMembers();
    Clan::Instance().GetMyClan(false);
}

void ClanScreenMyClanTab::Disable() {
    _clanView->Disable();
}

// The clan may have gone, also while he was elsewhere.
void ClanScreenMyClanTab::UpdateTab() {
    if (!Enabled())
        return;
    // While the manager is busy the redirect is skipped and the view just updates; a later call
    // tries again.
    if (Clan::Instance().IsEmpty() && !UIManager::Instance()->IsBusy())
        return UIManager::Instance()->ActivateHomeScreen();
    _clanView->UpdateView();
}

void ClanScreenMyClanTab::OnDataChanged() {
    // OnClanChanged leads here too and may come when the clan is gone; the view then keeps its old
    // data until UpdateTab leads him away.
    if (Enabled() && !Clan::Instance().IsEmpty()) // he is one of the members
        _clanView->SetData(Clan::Instance().ClanInfo(), true, false);
}

void ClanScreenOtherClanTab::SetData(const ClanViewShowInfo& data) {
    // Kept as a copy, because Enable fills the view again without being handed the clan anew.
    _data = data;
    _clanView->SetData(_data.clanInfo, false, _data.byRespond);
}

void ClanScreenOtherClanTab::Enable(const EnableSate& state) {
    _screenHeader->SetActive(false);
    _ownCurrency->SetActive(false); // it would be taken for this clan's
    // Fixed on entry: UpdateTab asks LeadToNewClan only for a player who came without a clan, so
    // one who merely looks at a rival clan stays here.
    _isSeeking = Clan::Instance().IsEmpty();
    _clanView->SetData(_data.clanInfo, false, _data.byRespond);
}

void ClanScreenOtherClanTab::Disable() {
    _screenHeader->SetActive(true);
    _ownCurrency->SetActive(true);
    _clanView->Disable();
}

void ClanScreenOtherClanTab::UpdateTab() {
    if (Enabled() && !(_isSeeking && ClanActions::LeadToNewClan()))
        _clanView->UpdateView();
}

void ClanScreenOtherClanTab::OnBackButtonClicked() {
    if (_data.isFromList)
        ParentScreen().ToggleTab(ParentScreen().GetTabIndex<ClanScreenClanBrowseTab>());
    else
        UIManager::Instance()->GoBack();
}

void ClanScreenClanBrowseTab::Enable(const EnableSate& state) {
    _clanBrowseView->Enable(true); // perhaps from one of its clans
}

void ClanScreenClanBrowseTab::Disable() {
    _clanBrowseView->Disable();
}

void ClanScreenClanBrowseTab::OnScreenPreload() {
    if (!ParentScreen().IsEnabled()) // otherwise he only looks at one of its clans
        _clanBrowseView->Forget();
}

void ClanScreenClanBrowseTab::UpdateTab() {
    if (Enabled())
        _clanBrowseView->UpdateView();
}

void EmptyClanScreen::Init() {
    _createClanButton->onClick.Add(this, [] { UIManager::Instance()->ActivateClanSettingsScreen(); });
}

void EmptyClanScreen::Enable(const EnableSate& state) {
    // The browse tab of ClanScreen passes true each time; here a fresh visit is told from a
    // return.
    _clanBrowseView->Enable(state.isReturn);
    TakeUnlockAlerts();
}

void EmptyClanScreen::Disable() {
    _clanBrowseView->Disable();
}

void EmptyClanScreen::UpdateScreen() {
    if (!IsEnabled())
        return;
    if (!ClanActions::LeadToNewClan())
        _clanBrowseView->UpdateView();
}

bool EmptyClanScreen::CanBeReturnedTo() const {
    return Clan::Instance().IsEmpty();
}

} // namespace Game::UI
