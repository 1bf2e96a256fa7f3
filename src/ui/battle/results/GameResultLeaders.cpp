/*
 * Shows the leaders of a match as a row of cards over one live scene with their characters.
 * SetData picks the leaders that can be shown and builds two lists in step, presets for the
 * equipment page and display data for the scene, so that one index means the same leader in cards,
 * presets and characters. Enable then prepares the scene from the display data, UpdateTab asks for
 * a new frame while it is ready, and Disable gives it up. A press on a card passes its preset to
 * the equipment tab and switches there.
 */
#include "ui/battle/results/GameResultLeaders.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "progression/GameResultConfig.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/results/GameResultEquipment.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/images/AvatarView.h"

namespace Game::UI {

REFLECT(GameResultLeaderElement, Engine::Component, FIELD(_avatarView), FIELD(_nameLabel), FIELD(_metricLabel),
        FIELD(_equipmentButton), FIELD(_maxWidth))
REFLECT(GameResultLeadersTab, AbstractScreenTab, FIELD(_leadersView), FIELD(_leaders), FIELD(_equipmentTab))

void GameResultLeaderElement::Awake() {
    _equipmentButton->onClick.Add(this, &GameResultLeaderElement::OnEquipmentButtonClick);
    // The labels may start at different distances, and the farther one counts: with 80 and 84 the
    // offset is 84. Resize adds the text width to it.
    _avatarOffset = std::max(_nameLabel->GetRectTransform().AnchoredPosition().x,
                             _metricLabel->GetRectTransform().AnchoredPosition().x);
}

// Measures the label at its full font size on a single line, which is why best fit is off and
// overflow on while the sizes are read. With a _maxWidth of 200, a text of 150 gets 150 and keeps
// its size, and one of 260 gets 200 and is shrunk to fit. A _maxWidth of 0 sets no limit.
Engine::Vector2 GameResultLeaderElement::FitLabel(Engine::UIText& label) const {
    using Engine::Axis;
    label.SetResizeTextForBestFit(false);
    label.SetHorizontalOverflow(true);
    const float height = label.GetLayoutSizes(Axis::Vertical).preferred; // of one line
    const float wanted = label.GetLayoutSizes(Axis::Horizontal).preferred;
    label.SetHorizontalOverflow(false);
    const float width = _maxWidth > 0 ? std::min(_maxWidth, wanted) : wanted;
    label.SetResizeTextForBestFit(_maxWidth > 0 && width == _maxWidth);
    label.GetRectTransform().SetSizeDelta({width, height});
    return {width, height};
}

void GameResultLeaderElement::Resize() const {
    // How far a label extends from its anchor, away from the centre: down for a negative y, up
    // otherwise. With y = -10, pivot 0.5 and height 30 that is 10 + 0.5 * 30 = 25.
    const auto reach = [](const Engine::UIText& label, float height) {
        const Engine::RectTransform& rect = label.GetRectTransform();
        const float y = rect.AnchoredPosition().y;
        return std::abs(y) + std::abs(rect.Pivot().y - (y < 0 ? 0.0f : 1.0f)) * height;
    };
    // Both labels are fitted first, as their final sizes make up that of the card. The width is
    // the offset plus the wider text; the height adds both reaches, so 27 above and 24 below give
    // 51. This holds for labels on opposite sides of the anchor.
    const Engine::Vector2 name = FitLabel(*_nameLabel), metric = FitLabel(*_metricLabel);
    GetComponent<Engine::RectTransform>()->SetSizeDelta(
        {_avatarOffset + std::max(name.x, metric.x), reach(*_nameLabel, name.y) + reach(*_metricLabel, metric.y)});
}

void GameResultLeaderElement::SetData(const Meta::RatingMatchResults::Player& player, const Meta::MatchDoneEvent& match,
                                      Meta::LeaderMetric metric) {
    const UIConfig& look = UIConfig::Instance();
    _avatarView->SetData(player);
    _nameLabel->SetText(
        ClansConfig::FormatName(player.name, player.tag, ClansConfig::Instance().GetTagColor(player.tagColor)));
    // The player himself is tested first, since he would match his own team as well and get its
    // colour.
    _nameLabel->SetColor(player.playerId == match.account.PlayerId()    ? look.goldColor
                         : player.team == match.ratingMatchResults.team ? look.lightBlueColor
                                                                        : look.orangeColor);
    _metricLabel->SetText(GameResultConfig::Instance().GetLeaderMetricDescriprion(metric));
    // Has to follow both texts, because it measures them.
    Resize();
}

namespace {

// The first one celebrates.
RenderCharacterDisplayData DisplayDataOf(const Meta::PlayerPreset& preset, bool isFirst) {
    using Options = RenderCharacterDisplayOptions;
    RenderCharacterDisplayData data;
    data.character.heroSkinId = preset.hero.skinId;
    data.character.hatId = preset.hero.hatId;
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(preset.hero.skinId);
    // Some skins are flagged to ignore the equipped weapon, and then no weapon is passed on. A
    // skin without data counts as one that shows it.
    if (!skin || (skin->propTypeMask & HeroSkinData::HeroPropsType::IgnoreEquippedWeapon) == 0) {
        const Meta::PresetWeapon& weapon = preset.primaryWeapon;
        data.character.weaponId = Data::WeaponId(weapon.id);
        data.character.weaponSkinId = weapon.skinId;
        data.character.weaponModules = weapon.moduleIds;
        if (const auto* collectible = CollectibleWeaponIdExtensions::GetData(weapon.collectibleId))
            data.character.weaponGeometryId = collectible->geometryId;
    }
    data.options.animation =
        isFirst ? Options::AnimationDisplayInfo::DynamicSpecial() : Options::AnimationDisplayInfo::DynamicIdle();
    data.options.weaponDisplayFallback = Options::EWeaponDisplayType::Primary;
    return data;
}

} // namespace

void GameResultLeadersTab::MandatoryInit() {
    for (std::size_t i = 0; i < _leaders.size(); ++i) {
        // The index is captured by value, so each card keeps its own place, which is also the
        // place of its preset in _leadersPresets.
        _leaders[i]->EquipmentButtonClick.Add(this, [this, i] { OnLeaderEquipmentButtonClick(i); });
        _leaders[i]->SetObjectActive(i < _leadersPresets.size()); // a developer may open the page without a match
    }
}

void GameResultLeadersTab::OnLeaderEquipmentButtonClick(std::size_t index) {
    // The data goes in before the switch, as the equipment tab draws from it when it is enabled.
    // The index is valid because SetData leaves active only cards that have a preset.
    _equipmentTab->SetData(_leadersPresets[index].first, _leadersPresets[index].second);
    ParentScreen().ToggleTab(_equipmentTab);
    Engine::EventSystem::LeadInto(_equipmentTab->GetSceneObject()); // to its way back, rather than the quests below
}

void GameResultLeadersTab::SetData(const Meta::MatchDoneEvent& match) {
    _charactersDisplayData.clear();
    _leadersPresets.clear();
    const Meta::RatingMatchResults& results = match.ratingMatchResults;
    for (const Meta::RatingMatchResults::Leader& leader : results.leaders) {
        // The next free card, not the position in the server's list, so a skipped leader leaves no
        // gap: if the second of three isn't among the players, the third takes card 1.
        const std::size_t place = _charactersDisplayData.size();
        const auto player =
            std::ranges::find(results.players, leader.playerId, &Meta::RatingMatchResults::Player::playerId);
        // Leaders without a player entry have no name to show, and those beyond the last card have
        // no place.
        if (player == results.players.end() || place == _leaders.size())
            continue;
        _leaders[place]->SetData(*player, match, leader.metric);
        _leadersPresets.emplace_back(leader.preset, ClansConfig::FixString(player->name));
        // Grows together with _leadersPresets; adding to only one would shift the buttons against
        // the characters. Place 0 is the first leader shown, even if the list began with one who
        // was skipped.
        _charactersDisplayData.push_back(DisplayDataOf(leader.preset, place == 0));
    }
    for (std::size_t i = 0; i < _leaders.size(); ++i)
        _leaders[i]->SetObjectActive(i < _charactersDisplayData.size());
}

void GameResultLeadersTab::Enable(const EnableSate& state) {
    // Created at the first Enable and kept afterwards, so UpdateTab and Disable have to reckon
    // with there being none yet.
    if (!_renderCaptureWrapper)
        _renderCaptureWrapper = std::make_unique<DynamicCharactersRenderCaptureWrapper>(_leadersView);
    // The scene is rendered at the size the view has at this moment, cut to whole numbers.
    const Engine::Vector2 size = _leadersView->GetRectTransform().Size();
    _renderCaptureWrapper->PrepareDynamicScene(ERenderSceneType::Dynamic_BattleLeaders, _charactersDisplayData,
                                               static_cast<int>(size.x), static_cast<int>(size.y));
}

void GameResultLeadersTab::UpdateTab() {
    // Until the scene is prepared there is nothing to render, so these updates pass without a
    // request.
    if (_renderCaptureWrapper && _renderCaptureWrapper->IsScenePrepared())
        _renderCaptureWrapper->RequestDynamicRender();
}

void GameResultLeadersTab::Disable() {
    if (!_renderCaptureWrapper)
        return;
    // The wrapper itself stays, and the next Enable prepares the scene anew from the stored
    // display data.
    _renderCaptureWrapper->Release();
    if (RenderCaptureManager* manager = RenderCaptureManager::Instance())
        manager->DestroyScene(ERenderSceneType::Dynamic_BattleLeaders);
}

} // namespace Game::UI
