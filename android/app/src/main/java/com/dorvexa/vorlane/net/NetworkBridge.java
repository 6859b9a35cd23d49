package com.dorvexa.vorlane.net;

import android.app.Activity;
import android.net.ConnectivityManager;
import android.net.Network;
import android.net.NetworkCapabilities;

/** Tells the game over what it reaches its server. Needs the permission android.permission.ACCESS_NETWORK_STATE. */
public final class NetworkBridge {
    private NetworkBridge() {}

    /** "wifi" for any local network, "cellular", or "none". Called by the game's thread. */
    public static String kind(Activity activity) {
        ConnectivityManager networks = activity.getSystemService(ConnectivityManager.class);
        Network active = networks == null ? null : networks.getActiveNetwork();
        NetworkCapabilities able = active == null ? null : networks.getNetworkCapabilities(active);
        if (able == null || !able.hasCapability(NetworkCapabilities.NET_CAPABILITY_INTERNET)) return "none";
        return able.hasTransport(NetworkCapabilities.TRANSPORT_CELLULAR) ? "cellular" : "wifi";
    }
}
