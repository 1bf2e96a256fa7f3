#pragma once

#include "shop/VipCurrencyRefusals.h"
#include "shop/VipShopData.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ScreenView.h"
#include "ui/widgets/info/CurrencyInfoLabel.h"

namespace Engine {
class Button;
class Canvas;
class RectTransform;
class ScrollRect;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class FormattedTimer;

// A page for the VIP shops of one look.
class VipShopInfoView : public AbstractScreenView {
    REFLECTED(VipShopInfoView)

public:
    bool Enabled() const;
    float Height() const;
    virtual void SetData(const VipShopData& shop);

private:
    Engine::Canvas* _canvas = nullptr;
    VipShopVisualData* _visualData = nullptr;
};

// Of one that pays for spent gold.
class GoldShopInfoView : public VipShopInfoView {
    REFLECTED(GoldShopInfoView)

public:
    void SetData(const VipShopData& shop) override;

private:
    Engine::UIText* _conversionLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr;
    std::string _infoLabelLocalizationKey;
};

// What a VIP shop is, and how the player gets its currency.
class VipShopInfoScreen : public AbstractScreen {
    REFLECTED(VipShopInfoScreen)

public:
    // Before it is opened, unless it is about the running one.
    void SetData(const VipShopData& shop) { _data = &shop; }

    void Enable(const EnableSate& state) override { OnDataChanged(); }
    void OnDataChanged() override;
    void OnHomeButtonClicked() override { OnBackButtonClicked(); } // to the shop
    void UpdateScreen() override;
    bool HasEnded() const override { return !_data; }

private:
    int SecondsLeft() const;

    Engine::RectTransform* _content = nullptr;
    Engine::UIText* _titleLabel = nullptr;
    FormattedTimer* _formattedTimer = nullptr;
    std::vector<VipShopInfoView*> _pages;

    const VipShopData* _data = nullptr;
    int _secondsRemaining = 0;
};

// The VIP currency, and how far the player is on the way to more: spending brings him some, which he claims.
class VipCurrencyInfoLabel : public CurrencyInfoLabel {
    REFLECTED(VipCurrencyInfoLabel)

protected:
    void Initialize() override;

private:
    void UpdateProgress();
    void Claim();

    Engine::UIImage* _progressBar = nullptr;
    Engine::UIText* _progressLabel = nullptr;
    Engine::SceneObject* _progressGroup = nullptr;
    Engine::Button* _claimButton = nullptr;
    std::vector<VipShopData::ErrorResponseText> _errorResponseTexts;
};

} // namespace Game::UI
