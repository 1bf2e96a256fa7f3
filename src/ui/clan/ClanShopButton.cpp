#include "ui/clan/ClanShopButton.h"

#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "social/clan/ActiveClanSale.h"

#include <utility>

namespace Game::UI {

REFLECT(ClanShopButton, Engine::Component, FIELD(_clanShopbuttonLabel), FIELD(_background), FIELD(_border),
        FIELD(_glowFx))

void ClanShopButton::Awake() {
    _defaultTextColor = _clanShopbuttonLabel->GetColor();
}

void ClanShopButton::OnEnable() {
    _shownSecond = 0;
}

void ClanShopButton::Update() {
    if (const int now = Meta::ServerTime::UtcNowTimestamp(); std::exchange(_shownSecond, now) == now)
        return;
    const ActiveClanSaleState& sale = ActiveClanSaleState::Instance();
    _glowFx->SetActive(sale.IsActive());
    _background->SetEnabled(sale.IsActive());
    _border->SetEnabled(!sale.IsActive());
    _clanShopbuttonLabel->SetColor(sale.IsActive() ? Engine::Color::Black() : _defaultTextColor);
    _clanShopbuttonLabel->SetText(sale.IsActive() ? TextsManager::GetText("clan_sale_default_name") + "\n" +
                                                        Utils::TimeFormatter::Format(sale.TimeLeft())
                                                  : TextsManager::GetText("teaser_caption_clan_shop"));
}

} // namespace Game::UI
