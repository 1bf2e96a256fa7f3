/*
 * Tells the player who or what ended him: name, hero, clan, weapon or other cause, and a moving
 * figure of the killer. SetData fills everything from the killer and from the last impact on the
 * player's own character, and begins listening to the killer's emotions. UpdateView then asks for
 * new pictures of the figure once its scene is prepared, and emotions that arrive meanwhile change
 * its animation or show an icon. Clear ends the listening and gives back the scenes, but leaves
 * the view usable for another SetData.
 */
#include "ui/battle/KillerView.h"

#include "account/Account.h"
#include "battle/BattleEntity.h"
#include "characters/BattleLogic.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "config/ids/IdExtensions.h"
#include "content/CountryCodes.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/log/DeathCause.h"
#include "ui/clan/ClanFlagView.h"
#include "ui/preview/RenderScenes.h"
#include "ui/preview/RenderViews.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI::GameScreenComponents {

REFLECT(KillerView, Engine::Component, FIELD(_characterView), FIELD(_titleLabel), FIELD(_killerNameLabel),
        FIELD(_killerStatsLabel), FIELD(_talentsLabel), FIELD(_weaponNameGroup), FIELD(_weaponNameLabel),
        FIELD(_weaponLevelLabel), FIELD(_collectibleStar), FIELD(_causeImage), FIELD(_weaponView),
        FIELD(_weaponModulesViews), FIELD(_killerAvatarView), FIELD(_killerFlagImage), FIELD(_clanFlag),
        FIELD(_chatWheelIcon), FIELD(_chatWheelIconBubble), FIELD(_chatWheelIconCanvasGroup))

using Relation = CharacterRelationsType;

namespace {

Relation RelationOf(const Character& own, const Character& killer) {
    // The same character is recognised before relations are asked for, so that one's own death
    // counts as Self and not as that of an ally.
    return &own == &killer ? Relation::Self : CharacterRelationsTypeExtension::GetRelationsType(&own, &killer);
}

// Of those that he had found, where players have nothing else.
CharacterSpawnData::Weapon WeaponOf(const Character& killer, bool isSecondary) {
    // In this mode the loadout says nothing about what he carries, so the weapon comes from the
    // loot in the slot. An empty slot gives a default weapon.
    if (const auto* royale = killer.battleRoyaleLogic) {
        const auto& found = isSecondary ? royale->syncData.SecondaryWeaponLootId : royale->syncData.PrimaryWeaponLootId;
        const Loot::ILootData* loot = found.GetData();
        return loot ? loot->Weapon() : CharacterSpawnData::Weapon();
    }
    const CharacterSpawnData& loadout = killer.battleLogic->spawnData;
    CharacterSpawnData::Weapon weapon = isSecondary ? loadout.secondaryWeapon : loadout.primaryWeapon;
    // It is the copy that is raised, so the loadout keeps its own count: a stored 0 is shown as 1.
    ++weapon.level; // players count from 1
    return weapon;
}

} // namespace

void KillerView::SetData(const KillerData& data) {
    Character* own = BattleManager::Instance() ? BattleManager::Instance()->LocalCharacter() : nullptr;
    // Without a killer the player stands in for him, which makes the relation Self and leads to
    // the respawn title, the gold name and his own clan flag.
    Character* killer = data.killer ? data.killer.Get() : own;
    SetObjectActive(own && killer);
    if (!own || !killer)
        return;
    const Relation relation = RelationOf(*own, *killer);
    const bool isEnemy = relation == Relation::Enemy;
    const CharacterSpawnData& loadout = killer->battleLogic->spawnData;
    const auto* royale = killer->battleRoyaleLogic;
    // The cause is read from the victim's health, as the killer may have used something other than
    // the weapon in his hands.
    const DeathCause cause = DeathCause::Of(own->Health()->LastImpactDealer, own);
    // The gun that killed decides between the two weapons. For other causes it is the one he has
    // selected. Whoever found no primary weapon in battle royale is shown with the secondary in
    // either case.
    const bool isSecondary = (cause.isGun ? cause.isSecondary : data.isSecondaryWeaponSelected) ||
                             (royale && !royale->syncData.PrimaryWeaponLootId.GetData());
    const CharacterSpawnData::Weapon weapon = WeaponOf(*killer, isSecondary);
    // Set before listening begins, because the handler compares senders with it.
    _killer = killer;
    ListenToKiller(true);
    // An icon sent by the killer of an earlier death may still be there. It goes at once, without
    // fading over the new killer.
    _chatWheelIconCanvasGroup->Hide(Fade::None);
    InitKillerInfo(*killer, data);
    const Clan& clan = Clan::Instance();
    // The flag in the data is the killer's. For one's own death it is taken from the clan of the
    // account, and stays a default id without a clan, which ShowClanFlag replaces.
    const Data::ClanFlagId ownFlag = clan.IsEmpty() ? Data::ClanFlagId() : Data::ClanFlagId(clan.ClanInfo().flagId);
    _clanFlag->SetObjectActive(relation != Relation::Zombie);
    if (relation != Relation::Zombie)
        ShowClanFlag(relation == Relation::Self ? ownFlag : data.flagId, killer->battleLogic->Tag);
    _titleLabel->SetText(relation == Relation::Self ? "gameinfo_tdm_respawn" : "respawn_eliminated_by");
    const UIConfig& look = UIConfig::Instance();
    _killerNameLabel->SetColor(relation == Relation::Self   ? look.goldColor
                               : relation == Relation::Ally ? look.lightBlueColor
                                                            : look.orangeColor);
    // Both conditions count: a gun in the hands of an ally or a zombie is presented like other
    // causes, by name and sprite, without level or modules.
    const bool isGunShown = isEnemy && cause.isGun;
    _weaponNameGroup->SetActive(isGunShown ? weapon.id.IsValidValue() : !cause.name.empty());
    _causeImage->Show(isGunShown ? nullptr : cause.sprite);
    if (isGunShown)
        DisplayKillerWeaponInfo(weapon);
    else
        DisplayOtherCause(cause);
    _weaponLevelLabel->SetEnabled(isGunShown);
    // Modules are shown for the primary weapon. In the other cases the empty list clears what an
    // earlier killer left in the slots.
    ShowModules(isGunShown && !isSecondary ? weapon.modulesIds : std::vector<Data::ModuleId>());
    PrepareRender(loadout, weapon, relation, isSecondary);
}

void KillerView::ListenToKiller(bool isOn) {
    BattleManager* battle = BattleManager::Instance();
    if (!battle)
        return;
    // Taken off first in both cases, so SetData may be called again without Clear in between and
    // an emotion is still handled once.
    battle->OnHeroEmotionMessage.Remove(this, &KillerView::HandleHeroEmotionMessage);
    if (isOn)
        battle->OnHeroEmotionMessage.Add(this, &KillerView::HandleHeroEmotionMessage);
}

void KillerView::HandleHeroEmotionMessage(Data::HeroEmotionId emotionId, Character* sender) {
    const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(emotionId);
    const Character* own = BattleManager::Instance()->LocalCharacter();
    // Emotions of other players are dropped, and so are those meant for a team when the killer is
    // in another one. The player's own character is needed for that comparison.
    if (!emotion || !sender || !CharacterRelationsTypeExtension::AreOnePlayer(sender, _killer.Get()) || !own ||
        (emotion->TeamOnly() && own->Team() != sender->Team()))
        return;
    if (emotion->IsQuellicon())
        return ShowQuickMessage(*emotion);
    // A taunt is played by the figure, which exists after the first PrepareRender. Other emotions,
    // neither quick messages nor taunts, have no effect here.
    if (!emotion->IsTaunt() || !_killerRenderCaptureWrapper)
        return;
    RenderCharacterDisplayOptions::AnimationDisplayInfo taunt(true, emotion->UIAnimationPoseName());
    taunt.specialAnimationProps = emotion->SpecialAnimationProps();
    // The scene may have no controller for its character yet, and then the taunt is left out.
    // Index 0 is the killer, the one figure that PrepareRender puts into the scene.
    if (auto* hero = _killerRenderCaptureWrapper->RenderSceneCharacterDisplayController())
        hero->OverrideAnimationInfo(0, false, taunt, false);
}

void KillerView::ShowQuickMessage(const HeroEmotionData& emotion) const {
    using Background = HeroEmotionData::RespawnScreenBackgroundDisplayType;
    _chatWheelIcon->SetSprite(emotion.Icon());
    _chatWheelIcon->SetColor(emotion.PrimaryIconColor());
    // The icon is shown either way. The bubble behind it depends on the emotion, and has to be
    // switched off again when the next one wants none.
    _chatWheelIconBubble->SetEnabled(emotion.RespawnScreenBackgroundDisplay() == Background::SpeechBubble);
    _chatWheelIconCanvasGroup->Show();
}

void KillerView::InitKillerInfo(const Character& killer, const KillerData& data) {
    const CharacterLogic::BattleLogic& logic = *killer.battleLogic;
    // Who plays on this device alone has no name but that of his loadout.
    const std::string called =
        logic.Name.empty()
            ? logic.playerName
            : ClansConfig::FormatName(logic.Name, logic.Tag, ClansConfig::Instance().GetTagColor(logic.TagColor));
    // A bot keeps its name as it is, while a player's goes through NameInMatch together with his
    // id.
    _killerNameLabel->SetText(logic.isBot ? called : NameInMatch(logic.playerId, called));
    const bool isNobody = !data.killer; // then he sees himself
    // Three cases: the player's own current avatar when there is no killer, the killer's when its
    // id is valid, and otherwise a hidden view, so that no earlier avatar is taken for his.
    _killerAvatarView->SetObjectActive(isNobody || data.avatarId.IsValidValue());
    if (isNobody)
        _killerAvatarView->SetData(Account::Instance().AvatarCurrent(), -1, -1);
    else if (data.avatarId.IsValidValue())
        _killerAvatarView->SetData(data.avatarId, data.avatarFrameLevel, data.avatarFrameGrade);
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(data.countryCode);
    _killerFlagImage->Show(country ? country->flagSprite : nullptr);

    const CharacterSpawnData::Hero& worn = logic.spawnData.hero;
    const HeroData* hero = HeroIdExtensions::GetData(worn.id);
    // Both labels are settled before the return, so an unknown hero leaves no stats or talents of
    // the killer before.
    _killerStatsLabel->SetEnabled(hero);
    _talentsLabel->SetEnabled(false);
    if (!hero)
        return;
    const std::string name = UIConfig::GetColorizedString(TextsManager::GetText(hero->name),
                                                          UIConfig::Instance().GetRarityColorSet(hero->rarity).color);
    const int level = worn.level + 1; // players count from 1
    _killerStatsLabel->SetText(Engine::Format("{0} {1} {2}", name, TextsManager::GetText("startscreen_level"), level));
    const TalentTreeData* talents = TalentTreeIdExtensions::GetData(hero->TalentTree());
    // A hero without a talent tree counts as 0 and hides the label, rather than reading as none
    // learned out of none. With 7 talents worn and 20 nodes, the text is given 7 and 20.
    const int total = talents ? talents->NodesCount() : 0;
    _talentsLabel->SetEnabled(total > 0);
    _talentsLabel->SetText(TextsManager::GetTextFormat("operator_talents_count_label", worn.talents.size(), total));
}

void KillerView::ShowClanFlag(Data::ClanFlagId id, const std::string& tag) {
    // An id without data, such as the default one of a player in no clan, is replaced by the empty
    // flag. The tag is passed on in both cases.
    _clanFlag->Load(ClanFlagIdExtensions::GetData(id) ? id : ClansConfig::Instance().emptyClanFlag, tag);
}

void KillerView::DisplayKillerWeaponInfo(const CharacterSpawnData::Weapon& weapon) {
    const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
    // SetData has already switched the group on for a valid id. An id that no weapon belongs to
    // switches it off again.
    if (!data)
        return _weaponNameGroup->SetActive(false);
    const auto* collectible = CollectibleWeaponIdExtensions::GetData(weapon.collectibleWeaponId);
    // A collectible replaces the first part of the name and the weapon's last part stays, so the
    // player still sees which weapon it is.
    _weaponNameLabel->SetText((collectible ? collectible->GetFormattedName() : data->GetFormattedFirstName(false)) +
                              " " + data->GetFormattedLastName());
    _collectibleStar->SetActive(collectible);
    _weaponLevelLabel->SetText(Engine::Format("{0} {1}", TextsManager::GetText("startscreen_level"), weapon.level));
    // The collectible brings its own shape. Without one the geometry id stays at its default,
    // while skin and modules are taken from the weapon in both cases.
    const RenderWeaponDisplayData shown{.id = weapon.id.Value(),
                                        .geometryId = collectible ? collectible->geometryId : Data::WeaponGeometryId(),
                                        .skinId = weapon.skinId,
                                        .modules = weapon.modulesIds};
    _weaponView->Prepare(ERenderSceneType::Static_SingleWeaponDefault, shown);
}

void KillerView::DisplayOtherCause(const DeathCause& cause) {
    _weaponNameLabel->SetText(cause.name);
    _collectibleStar->SetActive(false);
    // A gun prepared for an earlier death would otherwise remain next to the new cause.
    _weaponView->Release();
}

void KillerView::ShowModules(const std::vector<Data::ModuleId>& modules) {
    // The loop goes over the places and not the modules. With four places and two known modules,
    // the last two are hidden and released. Modules beyond the last place are not shown.
    for (std::size_t i = 0; i < _weaponModulesViews.size(); ++i) {
        const bool isThere = i < modules.size() && ModuleIdExtensions::GetData(modules[i]);
        StaticRenderView& view = *_weaponModulesViews[i];
        view.SetObjectActive(isThere);
        if (isThere)
            view.Prepare(ERenderSceneType::Static_SingleModuleDefault, RenderModuleDisplayData{modules[i]});
        else
            view.Release();
    }
}

// Enemies show their weapon. A team mate shrugs, and who did it himself hides his face.
void KillerView::PrepareRender(const CharacterSpawnData& loadout, const CharacterSpawnData::Weapon& weapon,
                               Relation relation, bool isSecondary) {
    using Options = RenderCharacterDisplayOptions;
    RenderCharacterDisplayData display;
    display.character.heroSkinId = loadout.hero.skinId;
    display.character.hatId = loadout.hero.hatId;
    // The idle animation is the start value, and stays for enemies and for zombies whose skin
    // doesn't override the pose.
    display.options.animation = Options::AnimationDisplayInfo::DynamicIdle();
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(loadout.hero.skinId);
    if (relation == Relation::Ally)
        display.options.animation = {true, "GUI_Shrug_Idle_Start"};
    else if (relation == Relation::Self)
        display.options.animation = {true, "GUI_Facepalm_Idle_Start"};
    else if (relation == Relation::Zombie && skin && skin->overrideLeaderPose)
        display.options.animation = {true, skin->specialAnimationName};
    // The weapon is handed over for enemies and zombies alone. For the other relations the display
    // names none, so that the figure's hands are free for the gesture.
    if (relation == Relation::Enemy || relation == Relation::Zombie) {
        display.options.weaponDisplayFallback =
            isSecondary ? Options::EWeaponDisplayType::Secondary : Options::EWeaponDisplayType::Primary;
        display.character.weaponId = weapon.id;
        display.character.weaponSkinId = weapon.skinId;
        display.character.weaponModules = weapon.modulesIds;
        if (const auto* collectible = CollectibleWeaponIdExtensions::GetData(weapon.collectibleWeaponId))
            display.character.weaponGeometryId = collectible->geometryId;
    }
    // Made at the first death and kept for later ones, as it survives Clear. The handler of
    // emotions therefore tests for it, since it may be called before.
    if (!_killerRenderCaptureWrapper)
        _killerRenderCaptureWrapper = std::make_unique<DynamicCharactersRenderCaptureWrapper>(_characterView);
    // The scene is rendered at the size of the view, with fractions cut off: 512.7 becomes 512.
    // The layout must have given the view its size by now.
    const Engine::Vector2 size = _characterView->GetRectTransform().Size();
    _killerRenderCaptureWrapper->PrepareDynamicScene(ERenderSceneType::Dynamic_BattleKiller, {display},
                                                     static_cast<int>(size.x), static_cast<int>(size.y));
}

void KillerView::UpdateView() {
    // Until the scene is prepared there is nothing to draw, so calls before that, or after Clear
    // has released it, do nothing.
    if (_killerRenderCaptureWrapper && _killerRenderCaptureWrapper->IsScenePrepared())
        _killerRenderCaptureWrapper->RequestDynamicRender();
}

void KillerView::OnDestroy() {
    // The battle may outlast this view and would go on calling a handler of a destroyed object.
    ListenToKiller(false);
    _killerRenderCaptureWrapper.reset();
}

void KillerView::Clear() {
    ListenToKiller(false);
    // With no killer remembered, a late emotion can't be matched to the one of the last death.
    _killer = nullptr;
    // A scene that was not prepared has nothing to give back, so Clear may be called before any
    // SetData or twice in a row.
    if (_killerRenderCaptureWrapper && _killerRenderCaptureWrapper->IsScenePrepared()) {
        _killerRenderCaptureWrapper->Release();
        // The manager may already be gone when the match is torn down. The wrapper has released
        // its share before the scene itself is destroyed.
        if (RenderCaptureManager* manager = RenderCaptureManager::Instance())
            manager->DestroyScene(ERenderSceneType::Dynamic_BattleKiller);
    }
    // An empty list makes the loop release the picture in every module place.
    ShowModules({});
    _weaponView->Release();
    _clanFlag->Unload();
    SetObjectActive(false);
}

} // namespace Game::UI::GameScreenComponents
