#include "content/PurchaseProductId.h"

#include "engine/device/Device.h"

namespace Game {

REFLECT(PurchaseProductId, Data::AbstractData, FIELD(_isIosSupported), FIELD(productType), FIELD(euroCents),
        FIELD(usdCents), FIELD(rubCents), FIELD(productId), FIELD(overrideProductId))
REFLECT(PurchaseProductIdCollection, Data::AbstractDataCollection)

namespace {

bool IsOnIos() {
    return Engine::Device::Info().platform == Engine::Platform::IPhone;
}

} // namespace

bool PurchaseProductId::IsSupported() const {
    return _isIosSupported || !IsOnIos();
}

const std::string& PurchaseProductId::GetPlatformDependentProductId() const {
    return IsOnIos() && !overrideProductId.empty() ? overrideProductId : productId;
}

std::vector<std::string> PurchaseProductId::ProductIds() const {
    std::vector<std::string> ids{productId, overrideProductId};
    std::erase(ids, "");
    return ids;
}

} // namespace Game
