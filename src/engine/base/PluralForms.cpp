#include "engine/base/PluralForms.h"

#include "engine/base/Icu.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

namespace {

struct Release {
    void operator()(UPluralRules* rules) const { uplrules_close(rules); }
    void operator()(UEnumeration* names) const { uenum_close(names); }
};

struct Plurals {
    explicit Plurals(const char* language) {
        UErrorCode status = U_ZERO_ERROR;
        rules.reset(uplrules_open(language, &status));
        const std::unique_ptr<UEnumeration, Release> names(uplrules_getKeywords(rules.get(), &status));
        std::vector<std::u16string> known;
        while (const UChar* name = uenum_unext(names.get(), nullptr, &status))
            known.emplace_back(name);
        for (const std::u16string_view name : {u"one", u"two", u"few", u"many", u"other", u"zero"})
            if (std::ranges::find(known, name) != known.end())
                forms.push_back(name);
        if (U_FAILURE(status))
            Log::Error("The plurals of {0} can't be read: {1}", language, u_errorName(status));
    }

    std::unique_ptr<UPluralRules, Release> rules;
    std::vector<std::u16string_view> forms; // those that the language has
};

} // namespace

std::size_t PluralFormOf(const char* language, double number) {
    thread_local std::map<std::string, Plurals, std::less<>> known;
    const auto found = known.find(std::string_view(language));
    const Plurals& plurals = found != known.end() ? found->second : known.try_emplace(language, language).first->second;
    UChar name[16] = {};
    UErrorCode status = U_ZERO_ERROR;
    uplrules_select(plurals.rules.get(), number, name, 16, &status);
    const auto form = std::ranges::find(plurals.forms, std::u16string_view(name));
    return static_cast<std::size_t>(form - plurals.forms.begin());
}

} // namespace Engine
