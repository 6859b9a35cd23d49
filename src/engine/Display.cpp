#include "engine/Display.h"

#include <SDL.h>
#include <png.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <thread>

#include "base/Log.h"
#include "engine/FramePacer.h"
#include "engine/Gpu.h"
#include "engine/Input.h"
#include "engine/Renderer3D.h"
#include "engine/SmoothTarget.h"
#include "engine/UiWorld.h"
#include "engine/World.h"
#ifdef __ANDROID__
#include "engine/AndroidJava.h"
#endif

namespace Vorlane {
namespace {

struct Window {
    SDL_Window* handle = nullptr;
    SDL_GLContext context = nullptr;
    bool headless = false;
    int width = 1600, height = 720;  // the interface's layout needs a size without a window, too
    std::unique_ptr<Renderer3D> renderer;
    std::unique_ptr<SmoothTarget> smooth;
    FramePacer pacer;
};

Window& TheWindow() {
    static auto& window = *new Window;
    return window;
}

/// With multisampling, the 3D picture has its own framebuffer, so the window needs no depth buffer.
void SetContextAttributes(int samples) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, samples > 1 ? 0 : 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 0);
}

bool MakeWindow(Window& window, const Display::Options& options) {
    SetContextAttributes(options.samples);
    const Uint32 shown =
        SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | (Device::Mobile() ? SDL_WINDOW_FULLSCREEN : 0);
    const Uint32 flags = SDL_WINDOW_OPENGL | (options.headless ? 0 : shown);
    window.handle = SDL_CreateWindow("Vorlane Football", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                                     options.height, flags);
    if (window.handle) window.context = SDL_GL_CreateContext(window.handle);
    if (window.context) return true;
    if (window.handle) SDL_DestroyWindow(window.handle);
    window.handle = nullptr;
    return false;
}

/// Keeps SDL's video system running between two displays: drivers load slowly and leak memory.
bool StartVideo(bool headless, int samples) {
    static bool startedHeadless = false;
    if (SDL_WasInit(SDL_INIT_VIDEO)) {
        if (headless == startedHeadless) return true;
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    startedHeadless = headless;
    if (headless) SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);  // the same picture on every machine
    SDL_SetHint(SDL_HINT_VIDEODRIVER, headless ? "offscreen" : nullptr);
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");  // phones turn between the two
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");                  // screens that must stay on use ScreenWake
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");                 // the Back key closes windows, not the game
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    SetContextAttributes(samples);
    return SDL_GL_LoadLibrary(nullptr) == 0;
}

/// An offscreen window can't be resized: replaces it by a new one with the same context.
void ReplaceWindow(Window& window) {
    SDL_Window* next = SDL_CreateWindow("", 0, 0, window.width, window.height, SDL_WINDOW_OPENGL);
    if (!next || SDL_GL_MakeCurrent(next, window.context) != 0)
        return LogError(std::string("[Display] No window of that size: ") + SDL_GetError());
    SDL_DestroyWindow(window.handle);
    window.handle = next;
}

void MeasureWindow(Window& window) {
    if (window.headless) return;
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window.handle, &width, &height);
    if (width > 0 && height > 0) window.width = width, window.height = height;  // a minimised window may have no size
}

#ifdef __ANDROID__
float AskJavaForRefreshRate() {
    float rate = 0;
    AndroidJava::Call([&](JNIEnv* java, jobject activity) {
        const auto method = AndroidJava::FindStatic(java, activity, "com.dorvexa.vorlane.display.RefreshRate", "now",
                                                    "(Landroid/app/Activity;)F");
        if (!method) return false;
        rate = java->CallStaticFloatMethod(method.owner, method.id, activity);
        return true;
    });
    return rate;
}
#endif

double RefreshRate(SDL_Window* window) {
#ifdef __ANDROID__
    // SDL keeps the first rate, but Android changes it to what GameActivity wants once the window is shown.
    static AndroidJava::CachedAnswer<float> answer(0.25);
    if (const float rate = answer.Get(&AskJavaForRefreshRate); rate > 0) return rate;
#endif
    SDL_DisplayMode mode{};
    SDL_GetWindowDisplayMode(window, &mode);
    return mode.refresh_rate > 0 ? mode.refresh_rate : 60;
}

/// Waits until the target frame rate allows the next frame, then swaps the buffers.
void ShowPicture(Window& window) {
    const double tick = 1.0 / double(SDL_GetPerformanceFrequency());
    const auto now = [&] { return double(SDL_GetPerformanceCounter()) * tick; };
    const double wait = window.pacer.WaitBefore(now(), RefreshRate(window.handle), Screen::TargetFrameRate());
    if (wait > 0) {
        glFlush();  // the GPU draws meanwhile
        std::this_thread::sleep_for(std::chrono::duration<double>(wait));
    }
    const double asked = now();
    SDL_GL_SwapWindow(window.handle);
    window.pacer.Shown(asked, now());
}

/// 16 bits of depth resolve a millimetre only if the far plane isn't much farther away than the near plane, as on the
/// pitch.
bool NeedsFineDepth(const Drawables* drawables) {
    constexpr float largestRatio = 4;  // the far plane's distance over the near one's
    return drawables && std::ranges::any_of(drawables->cameras, [](const Camera* camera) {
               return camera->ActiveAndEnabled() && camera->farPlane > largestRatio * camera->nearPlane;
           });
}

void DrawPicture(Window& window, World& world) {
    World::Use here(world);
    Gpu::BeginFrame();
    MeasureWindow(window);
    const auto drawables = Drawables::Current();
    SmoothTarget plain(1, false);
    const bool empty = !drawables || drawables->renderers.empty();
    if (empty) window.smooth->Release();
    SmoothTarget& target = empty ? plain : *window.smooth;
    target.Begin(Display::Size(), NeedsFineDepth(drawables.get()));
    if (drawables) window.renderer->Draw(*drawables, target);
    const Camera* eye = Camera::Main();
    target.End(eye ? eye->shown : Area{0, 0, 1, 1});
    UiWorld::Current().Draw();
    Gpu::EndFrame();
}

}  // namespace

bool Display::Open(const Options& options) {
    Close();
    Window& window = TheWindow();
    if (!StartVideo(options.headless, options.samples)) {
        LogError(std::string("[Display] No display: ") + SDL_GetError());
        return false;
    }
    if (!MakeWindow(window, options)) {
        LogError(std::string("[Display] No window: ") + SDL_GetError());
        return false;
    }
    window.headless = options.headless;
    window.width = options.width;
    window.height = options.height;
    MeasureWindow(window);
    SDL_GL_SetSwapInterval(options.headless ? 0 : 1);
    Gpu::ContextOpened();
    window.renderer = std::make_unique<Renderer3D>();
    int alphaBits = 0;
    SDL_GL_GetAttribute(SDL_GL_ALPHA_SIZE, &alphaBits);
    window.smooth = std::make_unique<SmoothTarget>(options.samples, alphaBits > 0);
    return true;
}

void Display::Close() {
    Window& window = TheWindow();
    if (!window.handle) return;
    Texture::ReadAllBack();
    window.renderer.reset();
    window.smooth.reset();
    Gpu::ContextClosing();
    SDL_GL_DeleteContext(window.context);
    SDL_DestroyWindow(window.handle);
    window.context = nullptr;
    window.handle = nullptr;
}

bool Display::IsOpen() {
    return TheWindow().handle != nullptr;
}

void Display::Resize(int width, int height) {
    Window& window = TheWindow();
    window.width = std::max(width, 1);
    window.height = std::max(height, 1);
    if (!window.handle) return;
    if (window.headless)
        ReplaceWindow(window);
    else
        SDL_SetWindowSize(window.handle, window.width, window.height);
}

Vec2 Display::Size() {
    return {TheWindow().width, TheWindow().height};
}

void Display::Draw(World& world) {
    Window& window = TheWindow();
    if (!window.handle) return;
    DrawPicture(window, world);
    // Headless: no buffer swap, so that Capture can still read the picture.
    if (!window.headless) ShowPicture(window);
}

void Display::Finish() {
    if (IsOpen()) glFinish();
}

Image32 Display::Capture() {
    Window& window = TheWindow();
    if (!window.handle) return {};
    // After a buffer swap the picture can't be read back, so the unchanged world is drawn again.
    if (!window.headless && World::Exists()) DrawPicture(window, World::Current());
    Image32 image(window.width, window.height);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    for (Color32& pixel : image.pixels) pixel.a = 255;
    return image;
}

bool Display::SavePng(const std::string& file, const Image32& image) {
    png_image writer{};
    writer.version = PNG_IMAGE_VERSION;
    writer.width = png_uint_32(image.width);
    writer.height = png_uint_32(image.height);
    writer.format = PNG_FORMAT_RGBA;
    const auto upwards = -png_int_32(image.width * sizeof(Color32));
    const bool saved = png_image_write_to_file(&writer, file.c_str(), 0, image.pixels.data(), upwards, nullptr);
    if (!saved) LogError("[Display] Picture not saved: " + file + ": " + writer.message);
    return saved;
}

int Display::DrawCalls() {
    return Gpu::DrawCalls();
}

}  // namespace Vorlane
