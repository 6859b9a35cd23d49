// The part of InputSource and TextInput that uses SDL.

#include <SDL.h>

#include <algorithm>
#include <vector>

#include "engine/AudioDevice.h"
#include "engine/WorldState.h"

namespace Vorlane {

namespace {

constexpr int MouseTouch = 0;  // fingers count from 1

std::vector<SDL_FingerID> fingersDown;  // SDL's id + 1; 0: free
uint32_t lastPoll = 0, thisPoll = 0;    // when PollWindow was called, as SDL_GetTicks

/// Maps SDL's finger ids to small numbers, which stay the same while the finger is down.
int FingerNumber(SDL_FingerID id, bool lifted) {
    auto place = std::find(fingersDown.begin(), fingersDown.end(), id + 1);
    if (place == fingersDown.end()) place = std::find(fingersDown.begin(), fingersDown.end(), 0);
    if (place == fingersDown.end()) place = fingersDown.insert(place, 0);
    *place = lifted ? 0 : id + 1;
    return int(place - fingersDown.begin()) + 1;
}

/// Seconds since an event happened. On desktops, SDL dates events only when they are polled, so these may be as old as
/// the poll before.
float AgeOf(uint32_t timestamp) {
    const uint32_t happened = int32_t(timestamp - thisPoll) >= 0 ? lastPoll : timestamp;
    return float(thisPoll - happened) / 1000;
}

Vec2 PixelsOf(uint32_t windowId, int x, int y) {
    int width = 1, height = 1;
    if (SDL_Window* window = SDL_GetWindowFromID(windowId)) SDL_GetWindowSize(window, &width, &height);
    const Vec2 size = Screen::Size();
    return {float(x) * size.x / float(width), size.y - float(y) * size.y / float(height)};
}

void ReportTouch(int finger, TouchPhase phase, Vec2 pixels, uint32_t timestamp) {
    World::Current().Internals().input.Add({.kind = InputState::Report::Finger,
                                            .touch = {finger, phase, pixels, Vec2(0), finger == MouseTouch},
                                            .age = AgeOf(timestamp)});
}

void ReportFinger(const SDL_TouchFingerEvent& finger, TouchPhase phase) {
    const Vec2 size = Screen::Size();
    const int number = FingerNumber(finger.fingerId, phase == TouchPhase::Ended);
    ReportTouch(number, phase, {finger.x * size.x, (1 - finger.y) * size.y}, finger.timestamp);
}

void CancelFingers() {
    for (size_t i = 0; i < fingersDown.size(); ++i)
        if (fingersDown[i]) InputSource::Touch(int(i) + 1, TouchPhase::Cancelled, Vec2(0));
}

void ReportButton(const SDL_MouseButtonEvent& button, TouchPhase phase) {
    if (button.which == SDL_TOUCH_MOUSEID || button.button != SDL_BUTTON_LEFT) return;
    ReportTouch(MouseTouch, phase, PixelsOf(button.windowID, button.x, button.y), button.timestamp);
}

void ReportMotion(const SDL_MouseMotionEvent& motion) {
    if (motion.which == SDL_TOUCH_MOUSEID) return;
    const Vec2 pixels = PixelsOf(motion.windowID, motion.x, motion.y);
    InputSource::MouseMoved(pixels);
    if (motion.state & SDL_BUTTON_LMASK) ReportTouch(MouseTouch, TouchPhase::Moved, pixels, motion.timestamp);
}

void ReportKey(SDL_Keycode key) {
    switch (key) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK: return InputSource::Back();
        case SDLK_BACKSPACE: return InputSource::Key({Keystroke::Backspace, ""});
        case SDLK_DELETE: return InputSource::Key({Keystroke::Delete, ""});
        case SDLK_LEFT: return InputSource::Key({Keystroke::Left, ""});
        case SDLK_RIGHT: return InputSource::Key({Keystroke::Right, ""});
        case SDLK_HOME: return InputSource::Key({Keystroke::Home, ""});
        case SDLK_END: return InputSource::Key({Keystroke::End, ""});
        case SDLK_RETURN:
        case SDLK_KP_ENTER: return InputSource::Key({Keystroke::Enter, ""});
        default: return;
    }
}

void ReportWindow(const SDL_WindowEvent& window) {
    if (window.event == SDL_WINDOWEVENT_FOCUS_GAINED) InputSource::Focus(true);
    if (window.event == SDL_WINDOWEVENT_FOCUS_LOST) InputSource::Focus(false);
}

}  // namespace

bool InputSource::PollWindow() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return true;
    lastPoll = std::exchange(thisPoll, SDL_GetTicks());
    for (SDL_Event event; SDL_PollEvent(&event);) {
        switch (event.type) {
            case SDL_QUIT:
            case SDL_APP_TERMINATING: return false;
            // The phone dropped the graphics context in the background, and all textures with it. The next start loads
            // them again, and goes back to the match as after a kill.
            case SDL_RENDER_DEVICE_RESET: return false;
            case SDL_FINGERDOWN: ReportFinger(event.tfinger, TouchPhase::Began); break;
            case SDL_FINGERMOTION: ReportFinger(event.tfinger, TouchPhase::Moved); break;
            case SDL_FINGERUP: ReportFinger(event.tfinger, TouchPhase::Ended); break;
            case SDL_USEREVENT: CancelFingers(); break;  // see touchesCancelled
            case SDL_MOUSEBUTTONDOWN: ReportButton(event.button, TouchPhase::Began); break;
            case SDL_MOUSEBUTTONUP: ReportButton(event.button, TouchPhase::Ended); break;
            case SDL_MOUSEMOTION: ReportMotion(event.motion); break;
            case SDL_MOUSEWHEEL: Wheel(event.wheel.preciseY); break;
            case SDL_KEYDOWN: ReportKey(event.key.keysym.sym); break;
            case SDL_TEXTINPUT: Key({Keystroke::Text, event.text.text}); break;
            case SDL_WINDOWEVENT: ReportWindow(event.window); break;
            case SDL_APP_WILLENTERBACKGROUND: Focus(false); break;
            // Event polling blocks in the background: report the lost focus first.
            case SDL_APP_DIDENTERBACKGROUND: AudioDevice::Sleep(true); return true;
            case SDL_APP_DIDENTERFOREGROUND:
                AudioDevice::Sleep(false);
                Focus(true);
                break;
        }
    }
    return true;
}

/// SDL isn't told where the input field is, or the system would push the whole picture up.
void TextInput::Open() {
    World::Current().Internals().input.textOpen = true;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StartTextInput();
}

void TextInput::Close() {
    World::Current().Internals().input.textOpen = false;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
}

/// The system ends text input when the player closes the soft keyboard.
bool TextInput::IsOpen() {
    return World::Current().Internals().input.textOpen && (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_IsTextInputActive());
}

}  // namespace Vorlane

#ifdef __ANDROID__
#include <jni.h>

/// Called just before SDL, which reports cancelled touches as lifted fingers.
extern "C" JNIEXPORT void JNICALL Java_com_dorvexa_vorlane_GameActivity_touchesCancelled(JNIEnv*, jclass) {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}
#endif
