// The minimum before any game's first frame: opens a window, clears it and shows it.

#include <GLES3/gl3.h>
#include <SDL.h>

int main(int, char**) {
    // The driver reads this when it's loaded, so it must be set before the context exists.
    SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return 1;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 1600, 720, SDL_WINDOW_OPENGL);
    const SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) return 1;
    glClearColor(0.1f, 0.2f, 0.3f, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    unsigned char pixel[4];
    // Reading a pixel forces the driver to finish the clearing, so its time is included.
    glReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_Quit();
    // Red 0.1 is stored as about 26, which gives exit code 0. A black pixel means failure.
    return pixel[0] == 0;
}
