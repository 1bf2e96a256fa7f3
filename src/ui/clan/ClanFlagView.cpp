#include "ui/clan/ClanFlagView.h"

#include "config/ids/IdExtensions.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClansConfig.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(ClanFlagView, Engine::Component, FIELD(_clanTagLabel), FIELD(_clanFlagImage))

void ClanFlagView::Load(Data::ClanFlagId flagId, const std::string& clanTag) {
    const ClanFlagData* flag = ClanFlagIdExtensions::GetDataOrDefault(flagId);
    if (!flagId.IsValidValue() || !flag)
        return Engine::Log::Info("You trying to set not valid flagId. FlagId.Value: {0}", flagId.Value());
    _clanFlagImage->Load(flag->SpriteAssetReference());
    const auto* tagged = dynamic_cast<const TaggedClanFlagData*>(flag);
    _clanTagLabel->SetEnabled(tagged && !clanTag.empty());
    if (_clanTagLabel->IsEnabled())
        SetupFlagLabel(*_clanTagLabel, clanTag, *tagged);
}

void ClanFlagView::Unload() {
    _clanTagLabel->SetText("");
    _clanFlagImage->Unload();
}

void ClanFlagView::SetupFlagLabel(CustomText& label, const std::string& clanTag, const TaggedClanFlagData& flag) {
    label.SetResizeTextForBestFit(true);
    if (flag.Font())
        label.SetFont(flag.Font());
    label.SetFontSize(flag.FontSize());
    label.SetResizeTextMaxSize(flag.FontSize());
    label.GetRectTransform().SetSizeDelta(flag.LabelSize());
    label.GetRectTransform().SetAnchoredPosition(flag.Position());
    label.SetText(ClansConfig::FormatClanTag(clanTag, flag.TagColor()));
}

} // namespace Game::UI
