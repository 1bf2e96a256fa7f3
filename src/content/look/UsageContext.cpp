/*
 * Registers the placement records for reflection and finds a model's placement by context.
 */
#include "content/look/UsageContext.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(TransformSettings, Engine::NoBase, FIELD(position), FIELD(eulerAngles), FIELD(scale))
REFLECT(UsageContextTransformSettings, Engine::NoBase, FIELD(usageContext), FIELD(settings))

const TransformSettings* UsageContextTransformSettings::Find(const std::vector<UsageContextTransformSettings>& list,
                                                             UI::UsageContext context) {
    for (const UsageContextTransformSettings& entry : list)
        if (entry.usageContext == context)
            return &entry.settings;
    // A miss while looking for Default ends in null, so the recursion goes one level deep at most.
    // The result points into the list.
    return context == UI::UsageContext::Default ? nullptr : Find(list, UI::UsageContext::Default);
}

} // namespace Game
