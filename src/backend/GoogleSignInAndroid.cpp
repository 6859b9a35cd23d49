// JNI bridge to android/…/GoogleSignInBridge.java, which finds the two functions at the end by their names.

#include "backend/GoogleSignIn.h"

#ifdef __ANDROID__

#include "engine/AndroidJava.h"

namespace Vorlane {
namespace {

// Holds the answer of each dialog under a number. Only this number goes through Java, and
// `succeeded` or `failed` brings it back to find the waiting answer.
AndroidJava::Requests<GoogleSignIn::Result> requests;

constexpr const char* BridgeName = "com.dorvexa.vorlane.auth.GoogleSignInBridge";
constexpr const char* CallbackName = "com.dorvexa.vorlane.auth.GoogleSignInBridge$GameCallback";

bool ShowDialog(JNIEnv* java, jobject activity, const std::string& webClientId, jlong number) {
    const jclass bridge = AndroidJava::FindClass(java, activity, BridgeName);
    // After a failed lookup a Java exception is pending, and JNI forbids most calls until it is
    // dealt with, so the second lookup is skipped.
    const jclass callback = java->ExceptionCheck() ? nullptr : AndroidJava::FindClass(java, activity, CallbackName);
    if (java->ExceptionCheck()) return false;
    const jmethodID signIn = java->GetStaticMethodID(
        bridge, "signIn",
        "(Landroid/app/Activity;Ljava/lang/String;Lcom/dorvexa/vorlane/auth/GoogleSignInBridge$Callback;)V");
    // A missing method gives a null id, and then nothing may be called with it. `(J)V` is a
    // constructor that takes one Java long, the request's number.
    const jmethodID make = signIn ? java->GetMethodID(callback, "<init>", "(J)V") : nullptr;
    if (!make) return false;
    java->CallStaticVoidMethod(bridge, signIn, activity, java->NewStringUTF(webClientId.c_str()),
                               java->NewObject(callback, make, number));
    return true;
}

}  // namespace

void GoogleSignIn::UseThisDevice() {
#ifdef VORLANE_GOOGLE_CLIENT
    webClientId = VORLANE_GOOGLE_CLIENT;
#endif
    Platform = [](const std::string& webClientId, std::function<void(Result)> answer) {
        // The answer is stored before the dialog is shown, because a callback on another thread
        // may come before `Call` returns.
        const jlong number = requests.Add(std::move(answer));
        const bool shown = AndroidJava::Call(
            [&](JNIEnv* java, jobject activity) { return ShowDialog(java, activity, webClientId, number); });
        // No callback will come for this number, so it is answered here, with `Unavailable`, the
        // default status of `Result`.
        if (!shown) requests.Complete(number, {.message = "The bridge to Google's sign-in can't be reached"});
    };
}

}  // namespace Vorlane

using Vorlane::GoogleSignIn;

// JNI finds the function by this exact name, in which `_00024` stands for the `$` of the nested
// class. A renamed package, class or method needs the same change here.
extern "C" JNIEXPORT void JNICALL Java_com_dorvexa_vorlane_auth_GoogleSignInBridge_00024GameCallback_succeeded(
    JNIEnv* java, jclass, jlong number, jstring idToken) {
    Vorlane::requests.Complete(number, {GoogleSignIn::Status::Success, Vorlane::AndroidJava::Text(java, idToken), ""});
}

extern "C" JNIEXPORT void JNICALL Java_com_dorvexa_vorlane_auth_GoogleSignInBridge_00024GameCallback_failed(
    JNIEnv* java, jclass, jlong number, jstring code, jstring message) {
    const std::string why = Vorlane::AndroidJava::Text(java, code);
    // Only these two codes get a status of their own; another code counts as `Failed`, and just
    // its message is passed on.
    const auto status = why == "cancelled"    ? GoogleSignIn::Status::Cancelled
                        : why == "no_account" ? GoogleSignIn::Status::NoAccount
                                              : GoogleSignIn::Status::Failed;
    Vorlane::requests.Complete(number, {status, "", Vorlane::AndroidJava::Text(java, message)});
}

#else

void Vorlane::GoogleSignIn::UseThisDevice() {}  // no such dialog on a desktop

#endif
