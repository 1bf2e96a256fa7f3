#pragma once

#include "engine/assets/ConfigAsset.h"

namespace Utils::ConfigAssets::Values {

// Single values as assets of their own, so that several places can refer to the same one.

template <class V>
class IValueContainer {
public:
    virtual ~IValueContainer() = default;
    virtual const V& Value() const = 0;
};

template <class V>
class AbstractConstant : public Engine::ConfigAsset, public IValueContainer<V> {
public:
    const V& Value() const override { return _value; }

protected:
    V _value{};
};

// Can be changed for the rest of the run.
template <class V>
class AbstractVariable : public Engine::ConfigAsset, public IValueContainer<V> {
public:
    const V& Value() const override { return _value; }
    void SetValue(V value) { _value = std::move(value); }

protected:
    V _value{};
};

class FloatConstant : public AbstractConstant<float> {
    REFLECTED(FloatConstant)
};

} // namespace Utils::ConfigAssets::Values
