#pragma once
#include "backend/GoogleSignIn.h"

namespace Vorlane {

/// On Android alone: sets `GoogleSignIn::Platform`.
void UseAndroidGoogleSignIn();

}  // namespace Vorlane
