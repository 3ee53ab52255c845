/*
 * Makes sure that an OpenGL ES 3 context is current before anything is drawn. One that is there
 * already, such as a window's, is used as it is; otherwise one without any surface is made.
 */
#include "engine/view/Graphics.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

#include <stdexcept>

namespace engine {
namespace {

bool DrawInMemory() {
  const auto getDisplay = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(
      eglGetProcAddress("eglGetPlatformDisplayEXT"));
  if (!getDisplay) return false;
  const EGLDisplay display =
      getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
  if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API)) return false;
  // A surface type of 0 asks for no kind of surface; left out, it would mean windows, which a
  // machine without a screen may not offer.
  constexpr EGLint kConfig[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, 0,
                                EGL_NONE};
  constexpr EGLint kVersion[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
  EGLConfig config;
  EGLint count = 0;
  if (!eglChooseConfig(display, kConfig, &config, 1, &count) || count == 0) return false;
  const EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, kVersion);
  // Without surfaces there is no default framebuffer, so drawing needs framebuffer objects.
  return eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context);
}

}  // namespace

void RequireGraphics() {
  // A context is current for one thread only, so this holds for the calling thread.
  if (eglGetCurrentContext() == EGL_NO_CONTEXT && !DrawInMemory()) {
    throw std::runtime_error("There is no OpenGL ES 3 to draw with");
  }
}

std::string GraphicsDeviceName() {
  RequireGraphics();
  const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return name ? name : "";
}

}  // namespace engine
