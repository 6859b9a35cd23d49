#pragma once
#include <gtest/gtest.h>

#include "base/Files.h"
#include "cards/Catalogue.h"

namespace Vorlane {

/// The game's own catalogue, as the app loads it.
class WithCatalogue : public testing::Test {
protected:
    void SetUp() override {
        const auto text = Files::ReadText("content/Collection/Catalogue.json");
        ASSERT_TRUE(text && CollectionCatalog::Load(*text));
    }
};

}  // namespace Vorlane
