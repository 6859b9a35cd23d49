/*
 * Offers the component's settings as the match's context through MatchServices. Creation registers
 * a Service that points back to the component, and destruction takes it away.
 */
#include "match_scene/OfflineMatchContextProvider.h"

#include "match_scene/MatchLaunchRequest.h"

namespace Vorlane::Match::Runtime {

namespace {

struct Service : IMatchContextProvider {
    explicit Service(OfflineMatchContextProvider& provider) : provider(provider) {}
    std::optional<MatchContext> BuildContext() override {
        // The Service is shared and may outlive the component, so the reference is tested on each
        // call.
        if (provider) return provider->BuildContext();
        return {};
    }
    Ref<OfflineMatchContextProvider> provider;
};

}  // namespace

void OfflineMatchContextProvider::OnCreated() {
    // A provider that is already registered keeps its place.
    if (MatchServices::ContextProvider) return;
    service = std::make_shared<Service>(*this);
    MatchServices::ContextProvider = service;
}

void OfflineMatchContextProvider::OnDestroyed() {
    // Clears only its own entry, as another provider may have been set since.
    if (service && MatchServices::ContextProvider == service) MatchServices::ContextProvider = nullptr;
}

MatchContext OfflineMatchContextProvider::BuildContext() const {
    MatchContext context;
    // A launch request goes before the values set on the component.
    if (MatchLaunchRequest::TryApply(context)) return context;
    context.opponentKind = opponentKind;
    context.teamIdSlot0 = teamIdSlot0;
    context.teamIdSlot1 = teamIdSlot1;
    context.teamNameSlot0 = teamNameSlot0;
    context.teamNameSlot1 = teamNameSlot1;
    context.playerNameSlot0 = playerNameSlot0;
    context.playerNameSlot1 = playerNameSlot1;
    return context;
}

}  // namespace Vorlane::Match::Runtime
