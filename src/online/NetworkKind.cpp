/*
 * Names the type of network by asking Java on Android, and elsewhere by checking only whether the
 * device is online.
 */
#include "online/NetworkKind.h"

#include "engine/Input.h"

#ifdef __ANDROID__

#include "engine/AndroidJava.h"

/// Asks android/…/NetworkBridge.java. If that fails, only whether there is a network is known.
std::string Vorlane::NetworkKind() {
    std::string kind;
    AndroidJava::Call([&](JNIEnv* java, jobject activity) {
        const auto ask = AndroidJava::FindStatic(java, activity, "com.dorvexa.vorlane.net.NetworkBridge", "kind",
                                                 "(Landroid/app/Activity;)Ljava/lang/String;");
        if (!ask) return false;
        const auto answer = jstring(java->CallStaticObjectMethod(ask.owner, ask.id, activity));
        // After a Java exception the returned reference can't be used, so the text stays empty and
        // the fallback below decides.
        if (!java->ExceptionCheck()) kind = AndroidJava::Text(java, answer);
        return !kind.empty();
    });
    return !kind.empty() ? kind : Device::Online() ? "wifi" : "none";
}

#else

std::string Vorlane::NetworkKind() {
    return Device::Online() ? "wifi" : "none";
}

#endif
