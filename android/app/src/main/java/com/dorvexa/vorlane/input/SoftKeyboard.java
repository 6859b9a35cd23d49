package com.dorvexa.vorlane.input;

import android.app.Activity;
import android.graphics.Rect;
import android.os.Build;
import android.view.View;
import android.view.WindowInsets;

/** How much of the game's picture the soft keyboard covers. */
public final class SoftKeyboard {
    private SoftKeyboard() {}

    /** Returned while the keyboard is open but its size isn't known. */
    public static final float UNKNOWN = -1;

    /**
     * The covered height in the game's pixels. Called on the game's thread, with the size of the game's picture.
     *
     * @param shown whether SDL considers the keyboard open. Used only if Android doesn't report it.
     */
    public static float coveredHeight(Activity activity, int width, int height, boolean shown) {
        View decor = activity.getWindow().getDecorView();
        int covered = 0;
        if (Build.VERSION.SDK_INT >= 30) {
            WindowInsets insets = decor.getRootWindowInsets();
            if (insets != null) {
                shown = insets.isVisible(WindowInsets.Type.ime());
                covered = shown ? insets.getInsets(WindowInsets.Type.ime()).bottom : 0;
            }
        } else {
            Rect visible = new Rect();
            decor.getWindowVisibleDisplayFrame(visible);
            int below = decor.getHeight() - visible.bottom;
            if (below > 0.15f * decor.getHeight()) {
                shown = true;
                covered = below;
            }
        }
        if (!shown) return 0;
        if (covered < 1 || decor.getWidth() < 1 || decor.getHeight() < 1) return UNKNOWN;
        float scale = width / (float) decor.getWidth();
        float margin = Math.max(decor.getHeight() * scale * 0.02f, 8);
        boolean windowShrank = (decor.getHeight() - covered) * scale + margin >= height;
        return windowShrank ? 0 : covered * scale;
    }
}
