#include "boot/BootRoom.h"

#include "backend/BackendSession.h"
#include "backend/GoogleSignIn.h"
#include "boot/LoadingManager.h"
#include "boot/LogoFadeManager.h"
#include "boot/StartScreenUI.h"
#include "engine/Renderers.h"
#include "engine/World.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "player/AccountService.h"
#include "player/AvatarService.h"
#include "ui/MatchUi.h"
#include "ui/RemotePicture.h"
#include "ui/Window.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;
using Match::Runtime::Matches;

namespace {

/// Another phone has ended this session. The loading screen opens the start screen by itself.
void ReturnToStart(BackendSession::SignOutReason why) {
    AccountService::NoteSignOut(why);
    const bool leavesStart = LoadingCurtain::IsVisible();  // a new player is on the way to the home
    if (!leavesStart && (Scenes::FindFirst<StartScreenUI>() || Scenes::FindFirst<LoadingManager>())) return;
    Matches::Forget();  // including a match that is being prepared, which would load after the start screen
    LoadingCurtain::AbortPreparation();
    Scenes::Load("Start");  // ends all windows; closing them would let a finished match go on to the home screen
}

}  // namespace

void BuildSceneLogo(Scene& scene) {
    scene.Add("Camera").Add<Camera>().background = MatchUi::Background;
    scene.Add("Chargement").Add<LoadingManager>();
    LogoFadeManager::Show();
}

void BuildStart(Scene& scene) {
    scene.Add("Camera").Add<Camera>().background = MatchUi::Background;
    Ui::Root("StartScreenUI", 0).AddSibling<StartScreenUI>();
}

void InstallAccounts() {
    GoogleSignIn::UseThisDevice();
    The<BackendSession>().SignedOutByServer.Add(&ReturnToStart);
    The<BackendSession>().AccountChanging.Add(&Windows::WithdrawAll);
    The<AvatarService>().PictureLeft.Add(&RemotePictures::Forget);
}

}  // namespace Vorlane
