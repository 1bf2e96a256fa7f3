#include "content/look/CompetitionUISettings.h"

#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/RemoteReference.h"
#include "engine/text/Font.h"

REMOTE_REFERENCE(Game::UI::AsynchronousParallax)

namespace Game::UI {

REFLECT(BannerUISettings, Engine::ConfigAsset, FIELD(backgroundImageAssetReference),
        FIELD(miniBackgroundImageAssetReference), FIELD(nameLocKey), FIELD(nameFont), FIELD(nameFontSize),
        FIELD(titlePosition), FIELD(titleRectSize), FIELD(nameColor), FIELD(blankBackgroundColor),
        FIELD(indicatorAnchoredPosition), FIELD(miniIndicatorAnchoredPosition), FIELD(readyLabelPosition),
        FIELD(miniReadyLabelPosition))
REFLECT(CompetitionUISettings, Engine::ConfigAsset, FIELD(_nameLocalizationKey), FIELD(_mainRewardLocalizationKey),
        FIELD(_extraRewardLocalizationKey), FIELD(_competitionInfoLocalizationKey),
        FIELD(_competitionDescriptionLocalizationKey), FIELD(_generalColor), FIELD(_bgReference), FIELD(_bgColor),
        FIELD(_currencyVisuals), FIELD(_popupButtonLabelLocalizationKey), FIELD(_popupResultButtonLabelLocalizationKey),
        FIELD(_popupSubtitleLocalizationKey), FIELD(_popupResultSubtitleLocalizationKey),
        FIELD(_popupDescriptionLocalizationKey), FIELD(_popupResultDescriptionLocalizationKey),
        FIELD(_tipsPopupLocalizationKey), FIELD(popupParallax), FIELD(nameAssetReference),
        FIELD(backgroundImageAssetReference), FIELD(iconImageAssetReference), FIELD(rewardIconImageAssetReference),
        FIELD(playButtonIconSprite), FIELD(bannerUISettings))

#define TEXT(Name, key)                                                                                                \
    std::string CompetitionUISettings::Name() const {                                                                  \
        return TextsManager::GetText(key);                                                                             \
    }
TEXT(NameString, _nameLocalizationKey)
TEXT(MainRewardString, _mainRewardLocalizationKey)
TEXT(ExtraRewardString, _extraRewardLocalizationKey)
TEXT(CompetitionInfoString, _competitionInfoLocalizationKey)
TEXT(CompetitionDescriptionString, _competitionDescriptionLocalizationKey)
TEXT(TipsPopupString, _tipsPopupLocalizationKey)
TEXT(PopupButtonLabel, _popupButtonLabelLocalizationKey)
TEXT(PopupResultButtonLabel, _popupResultButtonLabelLocalizationKey)
TEXT(PopupSubtitle, _popupSubtitleLocalizationKey)
TEXT(PopupResultSubtitle, _popupResultSubtitleLocalizationKey)
TEXT(PopupDescription, _popupDescriptionLocalizationKey)
TEXT(PopupResultDescription, _popupResultDescriptionLocalizationKey)
#undef TEXT

} // namespace Game::UI
