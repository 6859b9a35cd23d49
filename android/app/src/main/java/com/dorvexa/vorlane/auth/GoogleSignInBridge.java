package com.dorvexa.vorlane.auth;

import android.app.Activity;
import android.os.CancellationSignal;
import androidx.credentials.Credential;
import androidx.credentials.CredentialManager;
import androidx.credentials.CredentialManagerCallback;
import androidx.credentials.CustomCredential;
import androidx.credentials.GetCredentialRequest;
import androidx.credentials.GetCredentialResponse;
import androidx.credentials.exceptions.GetCredentialCancellationException;
import androidx.credentials.exceptions.GetCredentialException;
import androidx.credentials.exceptions.NoCredentialException;
import com.google.android.libraries.identity.googleid.GetSignInWithGoogleOption;
import com.google.android.libraries.identity.googleid.GoogleIdTokenCredential;

/** Shows Google's sign-in dialog and passes the id token to the game. Each callback is called once. */
public final class GoogleSignInBridge {
    private GoogleSignInBridge() {}

    public interface Callback {
        void onSuccess(String idToken);

        /** The code is "cancelled", "no_account" or "failed". */
        void onError(String code, String message);
    }

    /** Called on the game's thread. */
    public static void signIn(Activity activity, String webClientId, Callback callback) {
        activity.runOnUiThread(() -> {
            try {
                show(activity, webClientId, callback);
            } catch (RuntimeException error) {
                callback.onError("failed", error.getMessage());
            }
        });
    }

    private static void show(Activity activity, String webClientId, Callback callback) {
        GetCredentialRequest request = new GetCredentialRequest.Builder()
                .addCredentialOption(new GetSignInWithGoogleOption.Builder(webClientId).build())
                .build();
        CredentialManager.create(activity).getCredentialAsync(
                activity, request, new CancellationSignal(), activity.getMainExecutor(),
                new CredentialManagerCallback<GetCredentialResponse, GetCredentialException>() {
                    @Override
                    public void onResult(GetCredentialResponse response) {
                        answer(callback, response.getCredential());
                    }

                    @Override
                    public void onError(GetCredentialException error) {
                        callback.onError(codeOf(error), error.getMessage());
                    }
                });
    }

    private static void answer(Callback callback, Credential credential) {
        if (credential instanceof CustomCredential
                && credential.getType().equals(GoogleIdTokenCredential.TYPE_GOOGLE_ID_TOKEN_CREDENTIAL)) {
            callback.onSuccess(GoogleIdTokenCredential.createFrom(credential.getData()).getIdToken());
        } else {
            callback.onError("failed", "Not a Google identity");
        }
    }

    private static String codeOf(GetCredentialException error) {
        if (error instanceof GetCredentialCancellationException) return "cancelled";
        return error instanceof NoCredentialException ? "no_account" : "failed";
    }

    /** Passes the result to the game's C++ code. */
    static final class GameCallback implements Callback {
        private final long request;

        GameCallback(long request) {
            this.request = request;
        }

        @Override
        public void onSuccess(String idToken) {
            succeeded(request, idToken);
        }

        @Override
        public void onError(String code, String message) {
            failed(request, code, message);
        }

        private static native void succeeded(long request, String idToken);

        private static native void failed(long request, String code, String message);
    }
}
