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

/// Fixed random seed, test hooks enabled, and the test's own clock. Collects the mails that are sent. The token
/// "google:ada" signs in the Google user "ada".
inline ServerOptions TestOptions(std::vector<Mail>& mails, const double& now) {
    const auto checkGoogleToken = [](const std::string& token) -> std::optional<GoogleIdentity> {
        if (!token.starts_with("google:")) return {};
        return GoogleIdentity{token.substr(7), "https://lh3.googleusercontent.com/a=s96-c"};
    };
    return {.settings = GameSettings(),
            .services = {.sendMail = [&mails](const Mail& mail) { mails.push_back(mail); },
                         .checkGoogleToken = checkGoogleToken},
            .clock = [&now] { return now; },
            .seed = 7,
            .testHooks = true};
}

}  // namespace Vorlane
