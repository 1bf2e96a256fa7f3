#pragma once

#include "content/look/IAlertableScrollItem.h"
#include "engine/reflect/Reflected.h"

#include <memory>
#include <type_traits>
#include <typeinfo>
#include <vector>

namespace Game::UI {

// What a list shows in one place: an object of any class that lives elsewhere, or a value of its own. Copies are the
// same record.
class ScrollRecord {
public:
    ScrollRecord() = default;
    // The object must live as long as the list has it.
    template <class T>
    ScrollRecord(T* object) : ScrollRecord(std::shared_ptr<T>(std::shared_ptr<T>(), object)) {}
    template <class T>
    ScrollRecord(std::shared_ptr<T> object)
        : _object(std::const_pointer_cast<std::remove_const_t<T>>(object)), _type(&typeid(T)),
          _isConst(std::is_const_v<T>) {
        if constexpr (std::is_base_of_v<Engine::Reflected, T>)
            _reflected = const_cast<std::remove_const_t<T>*>(object.get());
        if constexpr (std::is_polymorphic_v<T>)
            _alertable = dynamic_cast<const IAlertableScrollItem*>(object.get());
    }

    // Pointers stay pointers, values are copied.
    template <class T>
    static std::vector<ScrollRecord> ListOf(const std::vector<T>& items) {
        std::vector<ScrollRecord> records;
        records.reserve(items.size());
        for (const T& item : items)
            if constexpr (std::is_convertible_v<T, ScrollRecord>)
                records.emplace_back(item);
            else
                records.emplace_back(std::make_shared<T>(item));
        return records;
    }

    explicit operator bool() const { return _object != nullptr; }
    bool operator==(const ScrollRecord& other) const { return _object == other._object; }

    // Null when it is of another class. Reflected objects are found by any of their bases.
    template <class T>
    T* TryAs() const {
        if (_isConst && !std::is_const_v<T>)
            return nullptr;
        if (_type && *_type == typeid(T))
            return static_cast<T*>(_object.get());
        if constexpr (std::is_polymorphic_v<T>)
            return dynamic_cast<T*>(_reflected);
        else
            return nullptr;
    }
    // Null when there is none. To ask for another class is a mistake.
    template <class T>
    T* As() const {
        T* object = TryAs<T>();
        if (!object && _object)
            throw std::bad_cast();
        return object;
    }
    bool HasAlert() const { return _alertable && _alertable->HasAlert(); }

private:
    std::shared_ptr<void> _object;
    const std::type_info* _type = nullptr;
    Engine::Reflected* _reflected = nullptr;
    const IAlertableScrollItem* _alertable = nullptr;
    bool _isConst = false;
};

} // namespace Game::UI
