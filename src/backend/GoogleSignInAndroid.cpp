// The way to android/…/GoogleSignInBridge.java. Java finds the two functions at the end by their names.

#ifdef __ANDROID__

#include <SDL_system.h>
#include <jni.h>

#include <map>
#include <mutex>

#include "backend/GoogleSignIn.h"

namespace Vorlane {
namespace {

using Answer = std::function<void(GoogleSignIn::Result)>;

struct Requests {
    std::mutex gate;
    std::map<jlong, Answer> open;
    jlong last = 0;

    jlong Add(Answer answer) {
        const std::lock_guard lock(gate);
        open[++last] = std::move(answer);
        return last;
    }
    void End(jlong number, GoogleSignIn::Result result) {
        std::unique_lock lock(gate);
        auto request = open.extract(number);
        lock.unlock();
        if (request) request.mapped()(std::move(result));
    }
};
Requests requests;

std::string Text(JNIEnv* java, jstring text) {
    if (!text) return {};
    const char* bytes = java->GetStringUTFChars(text, nullptr);
    std::string copy = bytes ? bytes : "";
    if (bytes) java->ReleaseStringUTFChars(text, bytes);
    return copy;
}

constexpr const char* bridgeName = "com.dorvexa.vorlane.auth.GoogleSignInBridge";
constexpr const char* callbackName = "com.dorvexa.vorlane.auth.GoogleSignInBridge$GameCallback";

/// The activity's own loader knows the game's classes; the one of a native thread doesn't.
jclass FindClass(JNIEnv* java, jobject activity, const char* name) {
    const jclass activityClass = java->GetObjectClass(activity);
    const jmethodID getLoader = java->GetMethodID(activityClass, "getClassLoader", "()Ljava/lang/ClassLoader;");
    const jobject loader = java->CallObjectMethod(activity, getLoader);
    const jmethodID load =
        java->GetMethodID(java->GetObjectClass(loader), "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;");
    return jclass(java->CallObjectMethod(loader, load, java->NewStringUTF(name)));
}

bool ShowDialog(JNIEnv* java, const std::string& webClientId, jlong number) {
    const auto activity = jobject(SDL_AndroidGetActivity());
    if (!activity) return false;
    const jclass bridge = FindClass(java, activity, bridgeName);
    const jclass callback = java->ExceptionCheck() ? nullptr : FindClass(java, activity, callbackName);
    if (java->ExceptionCheck()) return false;
    const jmethodID signIn = java->GetStaticMethodID(
        bridge, "signIn",
        "(Landroid/app/Activity;Ljava/lang/String;Lcom/dorvexa/vorlane/auth/GoogleSignInBridge$Callback;)V");
    const jmethodID make = signIn ? java->GetMethodID(callback, "<init>", "(J)V") : nullptr;
    if (!make) return false;
    java->CallStaticVoidMethod(bridge, signIn, activity, java->NewStringUTF(webClientId.c_str()),
                               java->NewObject(callback, make, number));
    return !java->ExceptionCheck();
}

}  // namespace

void GoogleSignIn::UseThisDevice() {
#ifdef VORLANE_GOOGLE_CLIENT
    webClientId = VORLANE_GOOGLE_CLIENT;
#endif
    Platform = [](const std::string& webClientId, Answer answer) {
        const jlong number = requests.Add(std::move(answer));
        auto* java = static_cast<JNIEnv*>(SDL_AndroidGetJNIEnv());
        if (java->PushLocalFrame(16) == 0) {
            const bool shown = ShowDialog(java, webClientId, number);
            java->ExceptionClear();
            java->PopLocalFrame(nullptr);
            if (shown) return;
        }
        requests.End(number, {.message = "The bridge to Google's sign-in can't be reached"});
    };
}

}  // namespace Vorlane

using Vorlane::GoogleSignIn;

extern "C" JNIEXPORT void JNICALL Java_com_dorvexa_vorlane_auth_GoogleSignInBridge_00024GameCallback_succeeded(
    JNIEnv* java, jclass, jlong number, jstring idToken) {
    Vorlane::requests.End(number, {GoogleSignIn::Status::Success, Vorlane::Text(java, idToken), ""});
}

extern "C" JNIEXPORT void JNICALL Java_com_dorvexa_vorlane_auth_GoogleSignInBridge_00024GameCallback_failed(
    JNIEnv* java, jclass, jlong number, jstring code, jstring message) {
    const std::string why = Vorlane::Text(java, code);
    const auto status = why == "cancelled"    ? GoogleSignIn::Status::Cancelled
                        : why == "no_account" ? GoogleSignIn::Status::NoAccount
                                              : GoogleSignIn::Status::Failed;
    Vorlane::requests.End(number, {status, "", Vorlane::Text(java, message)});
}

#else

#include "backend/GoogleSignIn.h"

void Vorlane::GoogleSignIn::UseThisDevice() {}  // a desktop has none

#endif
