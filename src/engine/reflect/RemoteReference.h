#pragma once

#include "engine/reflect/Reflect.h"

namespace Engine {

// A record can name objects of a class that its own file doesn't include, such as the template of a picture:
//     REMOTE_REFERENCE(Game::UI::AvatarFrameVisual)           above the record's field list
//     DEFINE_REMOTE_REFERENCE(Game::UI::AvatarFrameVisual)    beside that class
// Both stand outside of all namespaces.
template <class T>
struct RemoteReference {
    static const Type type;
};

} // namespace Engine

#define REMOTE_REFERENCE(T)                                                                                            \
    template <>                                                                                                        \
    const ::Engine::Type Engine::RemoteReference<T>::type;                                                             \
    template <>                                                                                                        \
    struct Engine::TypeOf<T*> {                                                                                        \
        static constexpr const Type* value = &RemoteReference<T>::type;                                                \
    };

#define DEFINE_REMOTE_REFERENCE(T)                                                                                     \
    template <>                                                                                                        \
    constinit const ::Engine::Type Engine::RemoteReference<T>::type = ::Engine::Detail::ReferenceType<T, T*>::t;
