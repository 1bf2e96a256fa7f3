#pragma once

#include "battle/KillerData.h"
#include "content/loadout/CharacterSpawnData.h"
#include "engine/scene/Component.h"
#include "ui/preview/RenderCaptureWrapper.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
enum class CharacterRelationsType : std::uint8_t;
class HeroEmotionData;
} // namespace Game

namespace Game::UI {
class AsynchronousRawImage;
class AvatarView;
class ClanFlagView;
class CustomCanvasGroup;
class LocalizationText;
class StaticRenderView;
struct DeathCause;
} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Who eliminated the player, alive and in the pose that fits, and with what.
class KillerView : public Engine::Component {
    REFLECTED(KillerView)

public:
    // Without a killer it is about the player himself.
    void SetData(const KillerData& data);
    // In every frame in which it is seen.
    void UpdateView();
    void Clear();

    void OnDestroy() override;

private:
    // What he still has to say, or to perform.
    void HandleHeroEmotionMessage(Data::HeroEmotionId emotionId, Character* sender);
    void ListenToKiller(bool isOn);
    void InitKillerInfo(const Character& killer, const KillerData& data);
    void DisplayKillerWeaponInfo(const CharacterSpawnData::Weapon& weapon);
    void DisplayOtherCause(const DeathCause& cause);
    void ShowModules(const std::vector<Data::ModuleId>& modules);
    void ShowClanFlag(Data::ClanFlagId id, const std::string& tag);
    void ShowQuickMessage(const HeroEmotionData& emotion) const;
    void PrepareRender(const CharacterSpawnData& loadout, const CharacterSpawnData::Weapon& weapon,
                       CharacterRelationsType relation, bool isSecondary);

    AsynchronousRawImage* _characterView = nullptr;
    LocalizationText* _titleLabel = nullptr;
    Engine::UIText* _killerNameLabel = nullptr;
    Engine::UIText* _killerStatsLabel = nullptr; // the hero and his level
    Engine::UIText* _talentsLabel = nullptr;
    Engine::SceneObject* _weaponNameGroup = nullptr;
    Engine::UIText* _weaponNameLabel = nullptr; // or of what else it was
    Engine::UIText* _weaponLevelLabel = nullptr;
    Engine::SceneObject* _collectibleStar = nullptr;
    Engine::UIImage* _causeImage = nullptr; // of all but guns
    StaticRenderView* _weaponView = nullptr;
    std::vector<StaticRenderView*> _weaponModulesViews;
    AvatarView* _killerAvatarView = nullptr;
    Engine::UIImage* _killerFlagImage = nullptr; // of his country
    ClanFlagView* _clanFlag = nullptr;
    Engine::UIImage* _chatWheelIcon = nullptr;
    Engine::UIImage* _chatWheelIconBubble = nullptr;
    CustomCanvasGroup* _chatWheelIconCanvasGroup = nullptr;

    Engine::Ref<Character> _killer;
    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _killerRenderCaptureWrapper;
};

} // namespace Game::UI::GameScreenComponents
