/*
 * Opens a 64 by 64 window on SDL's offscreen driver with an OpenGL ES 3.0 context, and takes both
 * down again in reverse order.
 */
#include "platform/scene/offscreen.h"

#include <SDL.h>

#include <stdexcept>

#include "platform/scene/gpu.h"

namespace platform {

struct OffscreenContext::Window {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    ~Window() {
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
};

OffscreenContext::OffscreenContext() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    // From here on a throw destroys this member, which undoes the steps that succeeded; the
    // destructor of `OffscreenContext` itself would not run.
    window_ = std::make_unique<Window>();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    window_->window = SDL_CreateWindow("", 0, 0, 64, 64, SDL_WINDOW_OPENGL);
    if (window_->window) window_->context = SDL_GL_CreateContext(window_->window);
    if (!window_->context) throw std::runtime_error(SDL_GetError());
}

// This body runs before `window_` is destroyed, so the context still exists.
OffscreenContext::~OffscreenContext() { gpu::freeAll(); }

}  // namespace platform
