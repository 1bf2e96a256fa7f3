#include "ui/clan/ClanMissionsSelectHeroTab.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/Operation.h"
#include "meta/ServerTime.h"
#include "social/clan/ClanRequests.h"
#include "ui/clan/ClanMissionsTab.h"
#include "ui/framework/UIManager.h"
#include "ui/preview/StaticRenderers.h"
#include "ui/widgets/controls/FillBars.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

using Engine::Format;

namespace {

bool IsFree(Data::HeroId heroId) {
    return Account::Instance().GetHeroCurrentMission(heroId) == 0;
}

// Until it is done, or new ones have come.
bool IsRunning(const ClanMissionData& mission) {
    return std::ranges::any_of(Clan::Instance().Missions(), [&mission](const Clan::ClanMission& running) {
        return running.id == mission.Id() && running.state < Meta::ClanMission::State::Failed;
    });
}

// Even with these heroes all missions end before it is done.
bool IsTooSlow(const ClanMissionData& mission, const std::set<int>& more) {
    const Clan& clan = Clan::Instance();
    const auto running = std::ranges::find(clan.Missions(), mission.Id(), &Clan::ClanMission::id);
    if (running == clan.Missions().end())
        return false;
    constexpr double day = Meta::ServerTime::SecondsOfDay;
    const double now = Engine::Time::UtcNow();
    double left = static_cast<double>(running->requiredProgress) - static_cast<double>(running->progress);
    double perDay = 0;
    if (running->state == Meta::ClanMission::State::HasHeroes && running->completionTime > now) {
        perDay = left * day / (running->completionTime - running->initTime);
        left -= perDay * (now - running->initTime) / day;
    }
    for (const int id : more)
        perDay += mission.GetHeroProgressPower(*HeroIdExtensions::GetData(Data::HeroId(id)));
    return perDay * (clan.MissionsExpirationTime() - now) / day < left;
}

} // namespace

REFLECT(ClanMissionSelectHeroElement, Engine::Component, FIELD(_selectionButton), FIELD(_heroView), FIELD(_nameLabel),
        FIELD(_efficiencyLabel), FIELD(_efficiencyBar), FIELD(_checkmarkRoot), FIELD(_checkmark), FIELD(_missionStatus),
        FIELD(_missionStatusLabel), FIELD(_fade), FIELD(_border))
REFLECT(ClanMissionsSelectHeroItemView, AbstractInfiniteScrollItemView, FIELD(_clanMissionSelectHeroElements))
REFLECT(ClanMissionsSelectHeroTab, ListScreenTab, FIELD(_header), FIELD(_titleHeader), FIELD(_title),
        FIELD(_tooSlowLabel), FIELD(_sendButton), FIELD(_returnButton), FIELD(_helpLabel), FIELD(_selectAllButton),
        FIELD(_selectAllCheckmark), FIELD(_selectAllHelpLabel))

bool ClanMissionHero::IsFree() const {
    return heroData->ActualAccountData().missionId == 0;
}

bool ClanMissionHero::IsOnThisMission() const {
    return heroData->ActualAccountData().missionId == clanMissionData->Id();
}

void ClanMissionSelectHeroElement::Awake() {
    _selectionButton->onClick.Add(this, [this] { _data.onElementClick(_data.heroData->HeroId()); });
}

void ClanMissionSelectHeroElement::SetData(const ClanMissionHero& data, bool isFirst) {
    _data = data;
    _selectionButton->isDefault = isFirst; // keys begin with the best
    SetObjectActive(data.heroData);
    if (!data.heroData)
        return;
    const UIConfig& config = UIConfig::Instance();
    const HeroData& hero = *data.heroData;
    const ClanMissionData& mission = *data.clanMissionData;
    GetSceneObject().name = Format("Hero{0}", hero.id);
    _heroView->SetData(&hero, nullptr, nullptr, true);
    _nameLabel->SetText(TextsManager::GetText(hero.name));
    _nameLabel->SetColor(config.GetRarityColorSet(hero.rarity).color);

    const float power = mission.GetHeroProgressPower(hero), base = mission.GetHeroOvm(hero.HeroId());
    const auto whole = [](float value) {
        return static_cast<int>(std::floor(value));
    };
    const std::string bonus = hero.ActualAccountData().level > 1
                                  ? Format("<color={1}>+ {0}</color> ", whole(power - base), config.GreenColorHex())
                                  : std::string();
    _efficiencyLabel->SetText(Format("{0} {1}{2} / {3}", whole(base), bonus, config.clanMissionProgressSign,
                                     TextsManager::GetText("time_format_days")));
    _efficiencyBar->SetFillAmount(mission.GetHeroProgressPowerNormalized(hero));

    _selectionButton->SetInteractable(data.canBeChosen);
    _checkmarkRoot->SetActive(data.isChoosing && data.canBeChosen);
    _checkmark->SetActive(data.isChosen);
    _missionStatus->SetActive(!data.IsFree());
    _missionStatusLabel->SetText(
        TextsManager::GetText(data.IsOnThisMission() ? "clan_mission_hero_here" : "clan_mission_hero_elsewhere"));
    _missionStatusLabel->SetColor(data.IsOnThisMission() ? Engine::Color::White() : config.redColor);
    _fade->SetActive(!data.canBeChosen);
    _border->SetColor(data.isChosen            ? config.greenColor
                      : data.IsFree()          ? Engine::Color::White()
                      : data.IsOnThisMission() ? config.darkGrayColor
                                               : config.redColor);
}

void ClanMissionsSelectHeroItemView::OnDataSet(const std::array<ClanMissionHero, 3>* data) {
    for (std::size_t i = 0; i < data->size(); ++i)
        _clanMissionSelectHeroElements[i]->SetData((*data)[i], DataIndex == 0 && i == 0);
}

void ClanMissionsSelectHeroTab::Init(AbstractScreen& parentScreen) {
    _sendButton->onClick.Add(this, &ClanMissionsSelectHeroTab::OnSendButtonClick);
    _returnButton->onClick.Add(this, &ClanMissionsSelectHeroTab::OnReturnButtonClick);
    _selectAllButton->onClick.Add(this, &ClanMissionsSelectHeroTab::OnSelectAllButtonClick);
}

void ClanMissionsSelectHeroTab::Enable(const EnableSate& state) {
    _header->SetActive(false);
    _titleHeader->SetActive(false);
    Clan::Instance().ResetGetMyClanMissionsTime();
    Clear();
}

void ClanMissionsSelectHeroTab::Disable() {
    _header->SetActive(true);
    _titleHeader->SetActive(true);
}

void ClanMissionsSelectHeroTab::UpdateTab() {
    if (!Enabled())
        return;
    Clan::Instance().GetMyClanMissions(false);
    if (missionData && !IsRunning(*missionData) && !UIManager::Instance()->IsBusy())
        OnBackButtonClicked();
}

void ClanMissionsSelectHeroTab::OnDataChanged() {
    // A mission may have ended meanwhile: its heroes are free. Newer configuration may lack one.
    std::erase_if(_selectedHeroes, [this](int id) {
        return !HeroIdExtensions::GetData(Data::HeroId(id)) || IsFree(Data::HeroId(id)) != _isSending;
    });
    if (Enabled())
        ShowState();
}

void ClanMissionsSelectHeroTab::OnBackButtonClicked() {
    ParentScreen().ToggleTab(ParentScreen().GetTabIndex<ClanMissionsTab>());
}

ClanMissionsSelectHeroTab::State ClanMissionsSelectHeroTab::GetState() const {
    if (_selectedHeroes.empty())
        return State::NoOneChosen;
    return _isSending ? State::SendOnMission : State::ReturnFromMission;
}

std::vector<ScrollRecord> ClanMissionsSelectHeroTab::GetItemsData() {
    if (!missionData)
        return {};
    const State state = GetState();
    std::vector<ClanMissionHero> heroes;
    for (const HeroData* hero : Account::Instance().GetAllUnlockedHeroes()) {
        ClanMissionHero& shown = heroes.emplace_back();
        shown.heroData = hero;
        shown.clanMissionData = missionData;
        shown.canBeChosen = state == State::NoOneChosen || shown.IsFree() == (state == State::SendOnMission);
        shown.isChosen = _selectedHeroes.contains(hero->id);
        shown.isChoosing = state != State::NoOneChosen;
        shown.onElementClick = {this, &ClanMissionsSelectHeroTab::OnElementClick};
    }
    // Free ones first, then those who are here; the best first.
    std::ranges::sort(heroes, {}, [](const ClanMissionHero& hero) {
        return std::tuple(!hero.IsFree(), !hero.IsOnThisMission(),
                          -hero.clanMissionData->GetHeroProgressPower(*hero.heroData), hero.heroData->id);
    });
    std::vector<std::array<ClanMissionHero, 3>> rows((heroes.size() + 2) / 3);
    for (std::size_t i = 0; i < heroes.size(); ++i)
        rows[i / 3][i % 3] = heroes[i];
    return ScrollRecord::ListOf(rows);
}

std::vector<Data::HeroId> ClanMissionsSelectHeroTab::AllToSelect() const {
    const int mission = GetState() == State::SendOnMission ? 0 : missionData->Id();
    std::vector<Data::HeroId> heroes;
    for (const HeroData* hero : Account::Instance().GetAllUnlockedHeroes())
        if (hero->ActualAccountData().missionId == mission)
            heroes.push_back(hero->HeroId());
    return heroes;
}

void ClanMissionsSelectHeroTab::OnElementClick(Data::HeroId heroId) {
    if (_selectedHeroes.empty())
        _isSending = IsFree(heroId);
    if (!_selectedHeroes.erase(heroId.Value()))
        _selectedHeroes.insert(heroId.Value());
    HandleDataChanged();
}

void ClanMissionsSelectHeroTab::OnSelectAllButtonClick() {
    const std::vector<Data::HeroId> heroes = AllToSelect();
    const bool areAllSelected =
        std::ranges::all_of(heroes, [this](Data::HeroId id) { return _selectedHeroes.contains(id.Value()); });
    for (const Data::HeroId id : heroes)
        if (areAllSelected)
            _selectedHeroes.erase(id.Value());
        else
            _selectedHeroes.insert(id.Value());
    HandleDataChanged();
}

void ClanMissionsSelectHeroTab::Clear() {
    _selectedHeroes.clear();
    HandleDataChanged();
}

void ClanMissionsSelectHeroTab::ShowState() {
    const State state = GetState();
    _sendButton->SetObjectActive(state == State::SendOnMission);
    _returnButton->SetObjectActive(state == State::ReturnFromMission);
    _helpLabel->SetEnabled(state == State::NoOneChosen);
    if (!missionData)
        return;
    _title->SetText(TextsManager::GetTextFormat("clan_mission_squad", Format("<color={1}>{0}</color>",
                                                                             TextsManager::GetText(missionData->Name()),
                                                                             UIConfig::Instance().GoldColorHex())));
    _tooSlowLabel->SetObjectActive(state == State::SendOnMission && IsTooSlow(*missionData, _selectedHeroes));
    const std::vector<HeroData*> heroes = Account::Instance().GetAllUnlockedHeroes();
    const auto count = [&](int mission) {
        return std::ranges::count_if(
            heroes, [mission](const HeroData* hero) { return hero->ActualAccountData().missionId == mission; });
    };
    _helpLabel->SetText(TextsManager::GetText(count(0) == 0 ? "clan_mission_get_back_active_operators_dialog"
                                              : count(missionData->Id()) == 0
                                                  ? "clan_mission_non_select_operators_dialog"
                                                  : "clan_mission_select_or_get_back_operators_dialog"));
    const std::vector<Data::HeroId> all = AllToSelect();
    // Who takes heroes back from elsewhere isn't asked about those who are here.
    const bool isAboutAll = state == State::SendOnMission || std::ranges::any_of(all, [this](Data::HeroId id) {
                                return _selectedHeroes.contains(id.Value());
                            });
    _selectAllButton->SetObjectActive(state != State::NoOneChosen && isAboutAll && all.size() > 1);
    _selectAllCheckmark->SetActive(
        std::ranges::all_of(all, [this](Data::HeroId id) { return _selectedHeroes.contains(id.Value()); }));
    _selectAllHelpLabel->SetText(TextsManager::GetText(
        state == State::SendOnMission ? "clan_mission_select_all_to_send" : "clan_mission_select_all_to_get_back"));
}

void ClanMissionsSelectHeroTab::OnSendButtonClick() {
    using enum Meta::SendHeroesToClanMissionRequest::ResponseType;
    Operation<Meta::SendHeroesToClanMissionRequest>{
        .done = {this, &ClanMissionsSelectHeroTab::Clear},
        .refusals = {{NoClan, Say("clan_settings_not_permitted")},
                     {MissionIsFinished, Say("clan_missions_mission_is_finished")},
                     {HeroIsBusy, Say("clan_missions_hero_is_busy")}}}
        .Run([this](auto done, auto refused) {
            std::vector<Data::HeroId> heroes;
            for (const int id : _selectedHeroes)
                heroes.emplace_back(id);
            ClanRequests::Instance().SendHeroesToClanMission(heroes, missionData->Id(), done, refused);
        });
}

void ClanMissionsSelectHeroTab::OnReturnButtonClick() {
    Operation<Meta::TakeHeroesFromClanMissionsRequest>{.done = {this, &ClanMissionsSelectHeroTab::Clear}}.Run(
        [this](auto done, auto refused) {
            std::vector<ClanRequests::HeroesOnMission> missions;
            for (const int id : _selectedHeroes) {
                const auto mission =
                    static_cast<std::uint16_t>(Account::Instance().GetHeroCurrentMission(Data::HeroId(id)));
                auto found = std::ranges::find(missions, mission, &ClanRequests::HeroesOnMission::missionId);
                if (found == missions.end()) {
                    missions.emplace_back().missionId = mission;
                    found = std::prev(missions.end());
                }
                found->heroIds.emplace_back(id);
            }
            ClanRequests::Instance().TakeHeroFromClanMission(missions, done, refused);
        });
}

} // namespace Game::UI
