package com.dorvexa.vorlane.play;

import android.app.Activity;
import com.google.android.play.core.appupdate.AppUpdateInfo;
import com.google.android.play.core.appupdate.AppUpdateManager;
import com.google.android.play.core.appupdate.AppUpdateManagerFactory;
import com.google.android.play.core.appupdate.AppUpdateOptions;
import com.google.android.play.core.install.model.AppUpdateType;
import com.google.android.play.core.install.model.UpdateAvailability;
import com.google.android.play.core.review.ReviewManager;
import com.google.android.play.core.review.ReviewManagerFactory;

/**
 * Shows the store's dialogs for updates and reviews, and passes their results to the game. Each callback is called
 * once. The listeners aren't bound to the activity: it stops while the store's page covers it, and would remove them.
 */
public final class PlayServicesBridge {
    private PlayServicesBridge() {}

    public interface Callback {
        /** The code is "started", "cancelled" (there was nothing to show) or "failed", with a message. */
        void onResult(String code, String message);
    }

    /** With resume, only continues an update that has already started. Called on the game's thread. */
    public static void startImmediateUpdate(Activity activity, boolean resume, Callback callback) {
        onScreen(activity, callback, () -> {
            AppUpdateManager updates = AppUpdateManagerFactory.create(activity);
            updates.getAppUpdateInfo()
                    .addOnSuccessListener(info -> update(activity, updates, info, resume, callback))
                    .addOnFailureListener(error -> callback.onResult("failed", error.getMessage()));
        });
    }

    private static void update(
            Activity activity, AppUpdateManager updates, AppUpdateInfo info, boolean resume, Callback callback) {
        int wanted = resume ? UpdateAvailability.DEVELOPER_TRIGGERED_UPDATE_IN_PROGRESS
                : UpdateAvailability.UPDATE_AVAILABLE;
        if (info.updateAvailability() != wanted || !info.isUpdateTypeAllowed(AppUpdateType.IMMEDIATE)) {
            callback.onResult(resume ? "cancelled" : "failed", "No update to install");
            return;
        }
        updates.startUpdateFlow(info, activity, AppUpdateOptions.defaultOptions(AppUpdateType.IMMEDIATE))
                .addOnSuccessListener(result ->
                        callback.onResult(result == Activity.RESULT_OK ? "started" : "cancelled", null))
                .addOnFailureListener(error -> callback.onResult("failed", error.getMessage()));
    }

    /** The store decides whether the dialog really appears. Called on the game's thread. */
    public static void requestReview(Activity activity, Callback callback) {
        onScreen(activity, callback, () -> {
            ReviewManager reviews = ReviewManagerFactory.create(activity);
            reviews.requestReviewFlow()
                    .onSuccessTask(info -> reviews.launchReviewFlow(activity, info))
                    .addOnSuccessListener(nothing -> callback.onResult("started", null))
                    .addOnFailureListener(error -> callback.onResult("failed", error.getMessage()));
        });
    }

    private static void onScreen(Activity activity, Callback callback, Runnable show) {
        activity.runOnUiThread(() -> {
            try {
                show.run();
            } catch (RuntimeException error) {
                callback.onResult("failed", error.getMessage());
            }
        });
    }

    /** Passes the result to the game's C++ code. */
    static final class GameCallback implements Callback {
        private final long request;

        GameCallback(long request) {
            this.request = request;
        }

        @Override
        public void onResult(String code, String message) {
            answered(request, code, message);
        }

        private static native void answered(long request, String code, String message);
    }
}
