#include "meta/TestMetaConnection.h"

#include "engine/reflect/Reflect.h"
#include "meta/MessageTypes.h"

#include <algorithm>

REFLECT(TestMetaConnection, Meta::ServerConnection)

void TestMetaConnection::Send(std::unique_ptr<Meta::AbstractRequest> request, Meta::ResponseCallback responseCallback,
                              Meta::FailureCallback failureCallback) {
    _asked.push_back({std::move(request), std::move(responseCallback), std::move(failureCallback)});
}

TestMetaConnection::Asked TestMetaConnection::Take(Meta::RequestType type) {
    const auto found =
        std::ranges::find_if(_asked, [type](const Asked& asked) { return asked.request->Type() == type; });
    if (found == _asked.end())
        return {};
    Asked asked = std::move(*found);
    _asked.erase(found);
    return asked;
}
