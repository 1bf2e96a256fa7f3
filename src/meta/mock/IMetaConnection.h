#pragma once

#include "engine/base/Function.h"

#include <memory>

namespace Meta {

class AbstractEvent;
class AbstractRequest;
class AbstractResponse;

using ResponseCallback = Engine::Function<void(AbstractResponse&)>;
using FailureCallback = Engine::Function<void()>;

namespace Mock {

// The connection as the developers' mock tool uses it.
class IMetaConnection {
public:
    virtual ~IMetaConnection() = default;

    virtual void InvokeEvent(std::unique_ptr<AbstractEvent> event) = 0;
    virtual void Send(std::unique_ptr<AbstractRequest> request, ResponseCallback responseCallback,
                      FailureCallback failureCallback) = 0;
};

} // namespace Mock
} // namespace Meta
