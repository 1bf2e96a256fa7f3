#pragma once

#include <gtest/gtest.h>

// For tests that compare a record's bytes in a data patch. Whoever adds a field reads in their failure what to do.
struct PatchAdvice : testing::ScopedTrace {
    PatchAdvice()
        : ScopedTrace(__FILE__, __LINE__, R"(The fields that a record has in data patches, or their order, have changed.
- A new field that the meta server needn't change: mark it NoPatch in the record's REFLECT. These bytes stay as they are.
- One that it has to change: write the new bytes here, and raise DataPatchImpl::FORMAT_VERSION. Clients then refuse the
  patches of servers that don't know the field, and forget the one that they have stored.)") {}
};
