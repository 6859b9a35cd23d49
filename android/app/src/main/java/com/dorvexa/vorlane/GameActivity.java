package com.dorvexa.vorlane;

import android.app.AlertDialog;
import android.content.pm.PackageInfo;
import android.content.pm.PackageManager;
import android.content.res.AssetManager;
import android.os.Bundle;
import android.system.ErrnoException;
import android.system.Os;
import android.util.Base64;
import android.util.Log;
import android.view.MotionEvent;
import android.view.WindowManager;
import java.io.File;
import java.io.FileOutputStream;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.nio.charset.StandardCharsets;
import java.security.GeneralSecurityException;
import java.security.KeyStore;
import java.util.Collections;
import java.util.concurrent.locks.LockSupport;
import org.libsdl.app.SDLActivity;

/** Starts the game (libgame.so) and unpacks the files that it reads. */
public class GameActivity extends SDLActivity {
    /** Name of the manifest entry with the server's https address. Without one, the game uses its embedded server. */
    private static final String SERVER = "com.dorvexa.vorlane.SERVER";

    @Override
    protected String[] getLibraries() {
        return new String[] {"SDL2", "game"};
    }

    @Override
    protected String getMainFunction() {
        return "RunGame";
    }

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        WindowManager.LayoutParams look = getWindow().getAttributes();  // also draw beside the notch
        look.layoutInDisplayCutoutMode = WindowManager.LayoutParams.LAYOUT_IN_DISPLAY_CUTOUT_MODE_SHORT_EDGES;
        look.preferredRefreshRate = 60;  // the game's own: a faster screen would only cost power
        getWindow().setAttributes(look);
        super.onCreate(savedInstanceState);
    }

    /** Android cancels touches for its own gestures. SDL would report them as lifted fingers, which shoot and buy. */
    @Override
    public boolean dispatchTouchEvent(MotionEvent event) {
        if (event.getActionMasked() == MotionEvent.ACTION_CANCEL) touchesCancelled();
        return super.dispatchTouchEvent(event);
    }

    private static native void touchesCancelled();

    /** SDL calls this on the game's thread just before the game starts, so slow work is fine here. */
    @Override
    protected String[] getArguments() {
        try {
            File content = unpackContent();
            Os.setenv("SSL_CERT_FILE", certificates().getPath(), true);
            String server = server();
            return server == null ? new String[] {"--content", content.getPath()}
                    : new String[] {"--content", content.getPath(), "--server", server};
        } catch (IOException error) {
            Log.e("vorlane", "The game's files can't be written", error);
            throw askForStorage();
        } catch (GeneralSecurityException | ErrnoException | PackageManager.NameNotFoundException error) {
            throw new IllegalStateException("The game's files can't be prepared", error);
        }
    }

    /** Says that the storage is full and ends the game. Never returns, as the game can't start without its files. */
    private Error askForStorage() {
        runOnUiThread(() -> new AlertDialog.Builder(this)
                .setMessage(R.string.storage_full)
                .setCancelable(false)
                .setPositiveButton(android.R.string.ok, (dialog, button) -> {
                    finishAndRemoveTask();
                    System.exit(0);
                })
                .show());
        while (true) LockSupport.park();
    }

    private String server() throws PackageManager.NameNotFoundException {
        Bundle entries = getPackageManager()
                .getApplicationInfo(getPackageName(), PackageManager.GET_META_DATA).metaData;
        String server = entries == null ? null : entries.getString(SERVER);
        return server == null || server.isEmpty() ? null : server;
    }

    /** Unpacks the content once for each installed version. An interrupted copy has another name and is repeated. */
    private File unpackContent() throws IOException, PackageManager.NameNotFoundException {
        PackageInfo installed = getPackageManager().getPackageInfo(getPackageName(), 0);
        File all = new File(getNoBackupFilesDir(), "content");
        File content = new File(all, String.valueOf(installed.lastUpdateTime));
        if (content.isDirectory()) return content;
        delete(all);
        File unfinished = new File(all, "begun");
        try {
            unpack(getAssets(), "resources", unfinished);
            if (!unfinished.renameTo(content)) throw new IOException("Can't rename " + unfinished);
        } catch (IOException error) {
            delete(all);  // leaves the phone the little storage that it has
            throw error;
        }
        return content;
    }

    private static void unpack(AssetManager assets, String from, File to) throws IOException {
        String[] names = assets.list(from);
        if (names == null || names.length == 0) {  // assets have no empty folders: this is a file
            try (InputStream in = assets.open(from); OutputStream out = new FileOutputStream(to)) {
                byte[] part = new byte[1 << 16];
                for (int size; (size = in.read(part)) > 0;) out.write(part, 0, size);
            }
            return;
        }
        if (!to.mkdirs()) throw new IOException("Can't make " + to);
        for (String name : names) unpack(assets, from + "/" + name, new File(to, name));
    }

    private static void delete(File file) {
        File[] inside = file.listFiles();
        if (inside != null) for (File each : inside) delete(each);
        file.delete();
    }

    /**
     * The phone's trusted certificates as a PEM file, which OpenSSL can read. Written at each start, since they change
     * with Android's updates; while the storage is full, the older file serves.
     */
    private File certificates() throws IOException, GeneralSecurityException {
        File file = new File(getNoBackupFilesDir(), "certificates.pem");
        File unfinished = new File(getNoBackupFilesDir(), "certificates.new");
        try {
            writeCertificates(unfinished);
            if (!unfinished.renameTo(file)) throw new IOException("Can't rename " + unfinished);
        } catch (IOException error) {
            unfinished.delete();
            if (!file.exists()) throw error;
        }
        return file;
    }

    private static void writeCertificates(File file) throws IOException, GeneralSecurityException {
        KeyStore store = KeyStore.getInstance("AndroidCAStore");
        store.load(null, null);
        try (FileOutputStream out = new FileOutputStream(file)) {
            for (String name : Collections.list(store.aliases())) {
                if (!name.startsWith("system:")) continue;
                String lines = Base64.encodeToString(store.getCertificate(name).getEncoded(), Base64.DEFAULT);
                String text = "-----BEGIN CERTIFICATE-----\n" + lines + "-----END CERTIFICATE-----\n";
                out.write(text.getBytes(StandardCharsets.US_ASCII));
            }
            out.getFD().sync();
        }
    }
}
