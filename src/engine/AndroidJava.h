#pragma once
// Helpers for calling Java, for example for the phone's own dialogs. Only for Android.

#include <SDL_system.h>
#include <jni.h>

#include <functional>
#include <map>
#include <mutex>
#include <string>

#include "engine/Time.h"

namespace Vorlane::AndroidJava {

/// Callbacks that wait for an answer from Java, by request number. Each is called once, on Java's thread.
template <class Result>
class Requests {
public:
    using Answer = std::function<void(Result)>;

    jlong Add(Answer answer) {
        const std::lock_guard lock(mutex);
        open[++last] = std::move(answer);
        return last;
    }
    void Complete(jlong number, Result result) {
        std::unique_lock lock(mutex);
        auto request = open.extract(number);
        lock.unlock();
        if (request) request.mapped()(std::move(result));
    }

private:
    std::mutex mutex;
    std::map<jlong, Answer> open;
    jlong last = 0;
};

inline std::string Text(JNIEnv* java, jstring text) {
    if (!text) return {};
    const char* bytes = java->GetStringUTFChars(text, nullptr);
    std::string copy = bytes ? bytes : "";
    if (bytes) java->ReleaseStringUTFChars(text, bytes);
    return copy;
}

/// Uses the activity's class loader: a native thread's own loader doesn't know the game's classes.
inline jclass FindClass(JNIEnv* java, jobject activity, const char* name) {
    const jclass activityClass = java->GetObjectClass(activity);
    const jmethodID getLoader = java->GetMethodID(activityClass, "getClassLoader", "()Ljava/lang/ClassLoader;");
    const jobject loader = java->CallObjectMethod(activity, getLoader);
    const jmethodID load =
        java->GetMethodID(java->GetObjectClass(loader), "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;");
    return jclass(java->CallObjectMethod(loader, load, java->NewStringUTF(name)));
}

struct StaticMethod {
    jclass owner = nullptr;
    jmethodID id = nullptr;
    explicit operator bool() const { return id; }
};

/// Empty, with Java's exception pending, when the class or its method is missing.
inline StaticMethod FindStatic(JNIEnv* java, jobject activity, const char* owner, const char* name,
                               const char* signature) {
    const jclass found = FindClass(java, activity, owner);
    return java->ExceptionCheck() ? StaticMethod{}
                                  : StaticMethod{found, java->GetStaticMethodID(found, name, signature)};
}

/// Calls `ask(java, activity)`, which returns false if the Java call failed, and frees the local references that it
/// made. False if anything failed.
template <class Ask>
bool Call(Ask ask) {
    auto* java = static_cast<JNIEnv*>(SDL_AndroidGetJNIEnv());
    if (!java || java->PushLocalFrame(24) != 0) return false;
    const auto activity = jobject(SDL_AndroidGetActivity());
    const bool reached = activity && ask(java, activity) && !java->ExceptionCheck();
    java->ExceptionClear();
    java->PopLocalFrame(nullptr);
    return reached;
}

/// An answer from Java that is asked for again only after `seconds`: a call into Java is too slow for every frame.
template <class Answer>
class CachedAnswer {
public:
    explicit CachedAnswer(double seconds) : seconds(seconds) {}

    template <class Ask>
    const Answer& Get(Ask ask) {
        if (const double now = Time::RealNow(); now >= askAgainAt) {
            askAgainAt = now + seconds;
            answer = ask();
        }
        return answer;
    }

private:
    const double seconds;
    double askAgainAt = 0;
    Answer answer{};
};

}  // namespace Vorlane::AndroidJava
