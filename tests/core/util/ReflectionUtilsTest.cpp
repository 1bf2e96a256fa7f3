/*
 * Checks access to fields by a path of names such as inner/a. One test lists the paths of a type
 * without having an object, the other reads and writes values in a real object. The small records
 * below cover a plain value, a nested record, an owned pointer, a list and a type that contains
 * itself.
 */
#include "core/util/ReflectionUtils.h"

#include <gmock/gmock.h>

#include <memory>

using namespace Utils::Reflection;
using testing::ElementsAre;

namespace {

struct Inner {
    REFLECTED_RECORD(Inner)
    std::string a, b;
};
REFLECT(Inner, Engine::NoBase, FIELD(a), FIELD(b))

struct Outer {
    REFLECTED_RECORD(Outer)
    int x = 0;
    Inner inner;
    std::unique_ptr<Inner> owned;
    std::vector<Inner> list;
};
REFLECT(Outer, Engine::NoBase, FIELD(x), FIELD(inner), FIELD(owned), FIELD(list))

struct Endless {
    REFLECTED_RECORD(Endless)
    std::unique_ptr<Endless> next;
};
REFLECT(Endless, Engine::NoBase, FIELD(next))

TEST(ReflectionUtilsTest, PathsAreListedBeforeThoseBelowThem) {
    std::vector<std::string> texts;
    for (const ReflectionPath& path : ReflectionUtils::CollectFieldsPaths(Outer::StaticType))
        texts.push_back(path.ToString());
    // A parent comes directly before its own fields. The walk follows types, so it goes through
    // the owned pointer although no object exists, but it doesn't enter the list.
    EXPECT_THAT(texts, ElementsAre("x", "inner", "inner/a", "inner/b", "owned", "owned/a", "owned/b", "list"));
    EXPECT_THROW(ReflectionUtils::CollectFieldsPaths(Endless::StaticType), std::logic_error);
    EXPECT_EQ(ReflectionPath().ToString(), "[empty path]");
}

TEST(ReflectionUtilsTest, ValuesAreReadAndWrittenByPath) {
    const ReflectionPath a({"inner", "a"}), owned({"owned", "b"});
    Outer outer;
    EXPECT_EQ(ReflectionUtils::GetField(Outer::StaticType, a)->type, Engine::TypeOf<std::string>::value);
    // An unknown name gives null here, not an exception.
    EXPECT_EQ(ReflectionUtils::GetField(Outer::StaticType, ReflectionPath({"inner", "none"})), nullptr);

    ReflectionUtils::SetFieldValue(outer, a, std::string("new"));
    EXPECT_EQ(outer.inner.a, "new");
    EXPECT_EQ(*ReflectionUtils::GetFieldValue(outer, a).As<std::string>(), "new");
    // As returns null when the value has another type, so a caller has to check before using the
    // result.
    EXPECT_EQ(ReflectionUtils::GetFieldValue(outer, a).As<int>(), nullptr);

    EXPECT_THROW(ReflectionUtils::SetFieldValue(outer, a, 5), std::invalid_argument);
    // The pointer is still empty, so there is no object to write into and the call throws. It
    // doesn't create one; the same path works once owned is filled below.
    EXPECT_THROW(ReflectionUtils::SetFieldValue(outer, owned, std::string()), std::invalid_argument);
    EXPECT_THROW(ReflectionUtils::GetFieldValue(outer, ReflectionPath()), std::invalid_argument);
    outer.owned = std::make_unique<Inner>();
    ReflectionUtils::SetFieldValue(outer, owned, std::string("deep"));
    EXPECT_EQ(outer.owned->b, "deep");
}

} // namespace
