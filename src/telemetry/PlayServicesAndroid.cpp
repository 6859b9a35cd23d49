// JNI bridge to android/…/PlayServicesBridge.java, which finds the function at the end by its name.

#include "telemetry/PlayServices.h"

#ifdef __ANDROID__

#include "engine/AndroidJava.h"

namespace Vorlane {
namespace {

// Answers still awaited. The number from Add travels through Java and comes back in the exported
// function below, which has nothing else to find its request by.
AndroidJava::Requests<PlayServices::Result> storeRequests;

constexpr const char* BridgeName = "com.dorvexa.vorlane.play.PlayServicesBridge";
constexpr const char* CallbackName = "com.dorvexa.vorlane.play.PlayServicesBridge$GameCallback";
constexpr const char* UpdateArguments =
    "(Landroid/app/Activity;ZLcom/dorvexa/vorlane/play/PlayServicesBridge$Callback;)V";
constexpr const char* ReviewArguments =
    "(Landroid/app/Activity;Lcom/dorvexa/vorlane/play/PlayServicesBridge$Callback;)V";

// True means that the Java method was called, not that the player saw a dialog. False means that a
// class or method wasn't found and no Java object holds the number, so the caller must answer the
// request itself.
bool ShowDialog(JNIEnv* java, jobject activity, PlayServices::Dialog dialog, jlong number) {
    const jclass bridge = AndroidJava::FindClass(java, activity, BridgeName);
    // JNI permits very few calls while an exception is pending, so the second lookup is skipped
    // when the first one failed.
    const jclass callback = java->ExceptionCheck() ? nullptr : AndroidJava::FindClass(java, activity, CallbackName);
    if (java->ExceptionCheck()) return false;
    const bool review = dialog == PlayServices::Dialog::Review;
    // Name and signature must match the Java method exactly. Starting and resuming an update share
    // one method and differ in its boolean, the Z in the signature.
    const jmethodID show = java->GetStaticMethodID(bridge, review ? "requestReview" : "startImmediateUpdate",
                                                   review ? ReviewArguments : UpdateArguments);
    const jmethodID make = show ? java->GetMethodID(callback, "<init>", "(J)V") : nullptr;
    if (!make) return false;
    const jobject answer = java->NewObject(callback, make, number);
    if (review)
        java->CallStaticVoidMethod(bridge, show, activity, answer);
    else
        java->CallStaticVoidMethod(bridge, show, activity, jboolean(dialog == PlayServices::Dialog::ResumeUpdate),
                                   answer);
    return true;
}

}  // namespace

void PlayServices::UseThisDevice() {
    Platform = [](Dialog dialog, std::function<void(Result)> answer) {
        const jlong number = storeRequests.Add(std::move(answer));
        const bool shown = AndroidJava::Call(
            [&](JNIEnv* java, jobject activity) { return ShowDialog(java, activity, dialog, number); });
        // Completes the request at once; otherwise the caller would wait for its whole timeout.
        if (!shown) storeRequests.Complete(number, {"unavailable", "the bridge can't be reached"});
    };
}

}  // namespace Vorlane

// In a JNI name, _00024 stands for the $ of a nested class. Renaming the Java package, class or
// method breaks the link unless this name changes too.
extern "C" JNIEXPORT void JNICALL Java_com_dorvexa_vorlane_play_PlayServicesBridge_00024GameCallback_answered(
    JNIEnv* java, jclass, jlong number, jstring code, jstring message) {
    Vorlane::storeRequests.Complete(
        number, {Vorlane::AndroidJava::Text(java, code), Vorlane::AndroidJava::Text(java, message)});
}

#else

void Vorlane::PlayServices::UseThisDevice() {}  // no store on a desktop

#endif
