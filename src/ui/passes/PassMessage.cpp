/*
 * Shows the popup that explains a pass. Open gets the popup, tells it which of the two passes is
 * meant and shows it; Enable fills title, pictures, advice and effects from the settings of that
 * pass, so that one template serves both.
 */
#include "ui/passes/PassMessage.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassConfigs.h"
#include "progression/passes/PassInfo.h"
#include "ui/popups/GetPopup.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(PassMessage::PassImageView, Engine::NoBase, FIELD(image), FIELD(label), FIELD(sprite), FIELD(textKey))
REFLECT(PassMessage::PassMessageSettings, Engine::NoBase, FIELD(titleKey), FIELD(adviceKey), FIELD(passViews),
        FIELD(fxColor))
REFLECT(PassMessage, SimplePopupMessage, FIELD(_titleLabel), FIELD(_adviceLabel), FIELD(_fx),
        FIELD(_battlePassMessageSettings), FIELD(_clanPassMessageSettings))

void PassMessage::Open(bool isForClan) {
    auto& popup = GetPopup<PassMessage>("templates/screens/battlepass/PassPopup");
    // Enable chooses the settings by this, so it has to be set before Show. It is set at each
    // opening, or the choice of the last one would remain.
    popup._isForClan = isForClan;
    popup.Show(false);
}

void PassMessage::Enable() {
    const PassMessageSettings& settings = _isForClan ? _clanPassMessageSettings : _battlePassMessageSettings;
    const BattlePassInfo* battlePass = Account::Instance().GetBattlePassInfo();
    const ClanPassInfo* clanPass = Account::Instance().GetClanPassInfo();
    // The title carries the number of the player's pass. Without pass info it says 1, so the popup
    // can also be filled for a player who has none.
    const int number = _isForClan   ? (clanPass ? clanPass->passData->clanPassIdForUI : 1)
                       : battlePass ? battlePass->passData->battlePassIdForUI
                                    : 1;
    _titleLabel->SetText(TextsManager::GetTextFormat(settings.titleKey, number));
    for (const PassImageView& view : settings.passViews) {
        view.image->SetSprite(view.sprite);
        view.label->SetText(view.textKey);
    }
    _adviceLabel->SetText(TextsManager::GetTextFormat(settings.adviceKey, UIConfig::Instance().BattlePassColorHex()));
    for (Engine::Graphic* graphic : _fx)
        graphic->SetColor(settings.fxColor);
}

} // namespace Game::UI
