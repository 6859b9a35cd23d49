package com.dorvexa.vorlane.net;

import android.app.Activity;
import android.net.ConnectivityManager;
import android.net.Network;
import android.net.NetworkCapabilities;

/** Type of the active network connection. Needs the permission android.permission.ACCESS_NETWORK_STATE. */
public final class NetworkBridge {
    private NetworkBridge() {}

    /** "cellular", "wifi" for any other network, or "none". Called on the game's thread. */
    public static String kind(Activity activity) {
        ConnectivityManager networks = activity.getSystemService(ConnectivityManager.class);
        Network active = networks == null ? null : networks.getActiveNetwork();
        NetworkCapabilities capabilities = active == null ? null : networks.getNetworkCapabilities(active);
        if (capabilities == null || !capabilities.hasCapability(NetworkCapabilities.NET_CAPABILITY_INTERNET)) {
            return "none";
        }
        return capabilities.hasTransport(NetworkCapabilities.TRANSPORT_CELLULAR) ? "cellular" : "wifi";
    }
}
