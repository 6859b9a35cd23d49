package com.dorvexa.vorlane.display;

import android.app.Activity;
import android.view.DisplayCutout;
import android.view.View;
import android.view.WindowInsets;

/** The parts of the screen beside or below a notch. */
public final class ScreenCutout {
    private ScreenCutout() {}

    /** Left, top, right and bottom, as fractions of the window's width and height. Called on the game's thread. */
    public static float[] insets(Activity activity) {
        View decor = activity.getWindow().getDecorView();
        WindowInsets insets = decor.getRootWindowInsets();
        DisplayCutout cutout = insets == null ? null : insets.getDisplayCutout();
        if (cutout == null || decor.getWidth() < 1 || decor.getHeight() < 1) return new float[4];
        float width = decor.getWidth();
        float height = decor.getHeight();
        return new float[] {cutout.getSafeInsetLeft() / width, cutout.getSafeInsetTop() / height,
                cutout.getSafeInsetRight() / width, cutout.getSafeInsetBottom() / height};
    }
}
