package com.dorvexa.vorlane.display;

import android.app.Activity;
import android.view.Display;

/** How often the screen shows a new picture. Android may change it at any time. */
public final class RefreshRate {
    private RefreshRate() {}

    /** Pictures a second, or 0 while there is no window. Called on the game's thread. */
    public static float now(Activity activity) {
        Display display = activity.getWindow().getDecorView().getDisplay();
        return display == null ? 0 : display.getRefreshRate();
    }
}
