#pragma once
#include <gtest/gtest.h>

#include "base/Files.h"
#include "cards/Catalogue.h"
#include "server/EmbeddedServer.h"

namespace Vorlane {

/// The game's real catalogue and prices, loaded as every server does.
inline ServerSettings GameSettings() {
    EXPECT_TRUE(CollectionCatalog::Load(Files::ReadText("content/Collection/Catalogue.json").value_or("")));
    return ServerSettings::Read(Files::ReadText("content/server.json").value_or(""));
}

inline std::shared_ptr<EmbeddedServer> ServeInSameFrame(ServerOptions options) {
    return std::make_shared<EmbeddedServer>([options = std::move(options)] { return options; },
                                            EmbeddedServer::Pace::SameFrame);
}

/// Fixed random seed, test hooks enabled, and the test's own clock. Collects the mails that are sent.
inline ServerOptions TestOptions(std::vector<Mail>& mails, const double& now) {
    return {.settings = GameSettings(),
            .services = {.sendMail = [&mails](const Mail& mail) { mails.push_back(mail); }},
            .clock = [&now] { return now; },
            .seed = 7,
            .testHooks = true};
}

}  // namespace Vorlane
