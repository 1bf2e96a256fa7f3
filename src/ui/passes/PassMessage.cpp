#include "ui/passes/PassMessage.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassConfigs.h"
#include "progression/passes/PassInfo.h"
#include "ui/popups/GetPopup.h"

namespace Game::UI {

REFLECT(PassMessage, SimplePopupMessage, FIELD(_titleLabel), FIELD(_adviceLabel))

void PassMessage::Open() {
    GetPopup<PassMessage>("templates/screens/battlepass/PassPopup").Show(false);
}

void PassMessage::Enable() {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    _titleLabel->SetText(
        TextsManager::GetTextFormat("str_battlepass_top_title", info ? info->passData->battlePassIdForUI : 1));
    _adviceLabel->SetText(
        TextsManager::GetTextFormat("str_battlepass_bot_desc", UIConfig::Instance().BattlePassColorHex()));
}

} // namespace Game::UI
