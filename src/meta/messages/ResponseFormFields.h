/*
 * Defines the field tables, type objects and GetType of the reply templates. They stand in a
 * header because a template's definitions must be visible where it is instantiated, so the .cpp
 * files whose requests use these forms include it. The tables follow the inheritance chain: each
 * names its base and adds just its own fields, so ClaimResponse gets result and account from its
 * bases.
 */
#pragma once

#include "engine/reflect/Reflect.h"
#include "meta/messages/ResponseForms.h"

namespace Meta {

// Serves the forms with a single template parameter. The array ends with an empty Field, so it
// can't have zero length, and the count subtracts it again: ClaimResponse has two fields, an array
// of three, and a count of 3 - 1 = 2.
#define REFLECT_FORM(C, Base, ...)                                                                                     \
    template <class ResponseType>                                                                                      \
    const Engine::Field C<ResponseType>::reflectedFields[] = {__VA_ARGS__, Engine::Field{}};                           \
    template <class ResponseType>                                                                                      \
    const Engine::Type& C<ResponseType>::GetType() const {                                                             \
        return StaticType;                                                                                             \
    }                                                                                                                  \
    template <class ResponseType>                                                                                      \
    constinit const Engine::Type C<ResponseType>::StaticType =                                                         \
        Engine::Detail::ClassType<C, Base>(reflectedFields, sizeof(reflectedFields) / sizeof(Engine::Field) - 1);

// ResponseType{} is the enumerator with value zero, whatever its name, so rewards and
// inboxMessageId come along when result is zero. An enumeration with another outcome at zero would
// break this.
REFLECT_FORM(ResultResponse, AbstractResponse, FIELD(result))
REFLECT_FORM(ResultAccountResponse, ResultResponse<ResponseType>, FIELD(account))
REFLECT_FORM(ClaimResponse, ResultAccountResponse<ResponseType>, FIELD(rewards, WHEN(self.result == ResponseType{})),
             FIELD(inboxMessageId, WHEN(self.result == ResponseType{})))
REFLECT_FORM(BuyResponse, UpdatingResponse<ResponseType>, FIELD(rewards, WHEN(self.result == ResponseType{})),
             FIELD(inboxMessageId, WHEN(self.result == ResponseType{})))
REFLECT_FORM(ClanResponse, ResultResponse<ResponseType>, FIELD(membershipVersion), FIELD(clan))
REFLECT_FORM(ClanAccountResponse, ClanResponse<ResponseType>, FIELD(account))
#undef REFLECT_FORM

template <class ResponseType, ResponseType outdated>
const Engine::Field UpdatingResponse<ResponseType, outdated>::reflectedFields[] = {
    FIELD(patch, WHEN(self.result == outdated))};
// Written out because the macro can't handle the second parameter, outdated. There is no closing
// empty Field here and the count is the literal 1, so a further field means raising that number
// too.
template <class ResponseType, ResponseType outdated>
constinit const Engine::Type UpdatingResponse<ResponseType, outdated>::StaticType =
    Engine::Detail::ClassType<UpdatingResponse, ResultAccountResponse<ResponseType>>(reflectedFields, 1);

template <class ResponseType, ResponseType outdated>
const Engine::Type& UpdatingResponse<ResponseType, outdated>::GetType() const {
    // Being virtual, this gives the type of the actual reply even through a reference to
    // AbstractResponse.
    return StaticType;
}

} // namespace Meta
