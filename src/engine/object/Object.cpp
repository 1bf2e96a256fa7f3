#include "engine/object/Object.h"

#include "engine/base/Recycled.h"
#include "engine/reflect/Reflect.h"

#include <atomic>
#include <new>
#include <utility>

namespace Engine {

namespace {

std::uint64_t NextInstanceId() {
    // A serial number, not state: nothing depends on where it starts.
    static std::atomic<std::uint64_t> last{0};
    return ++last;
}

void End(LifeSign* life) {
    Recycler::GiveBack(life, sizeof(LifeSign));
}

} // namespace

REFLECT(Object, Reflected, FIELD(name, NoPatch))

Object::Object() : _instanceId(NextInstanceId()) {}

Object::~Object() {
    if (!_life)
        return;
    _life->object = nullptr;
    if (_life->watchers == 0)
        End(_life);
}

std::string Object::ToString() const {
    return name + " (" + std::string(GetType().SimpleName()) + ")";
}

LifeWatch::LifeWatch(const Object* object) {
    if (!object)
        return;
    auto& life = const_cast<Object*>(object)->_life;
    if (!life)
        life = new (Recycler::Take(sizeof(LifeSign))) LifeSign{const_cast<Object*>(object), 0};
    ++life->watchers;
    _life = life;
}

void LifeWatch::Release() {
    LifeSign* life = std::exchange(_life, nullptr);
    if (life && --life->watchers == 0 && !life->object)
        End(life);
}

} // namespace Engine
