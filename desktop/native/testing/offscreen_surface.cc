// Replaces the native window in tests: writes each picture into the file whose path is given as the "window
// handle". The rows are stored from the bottom up, with four bytes per pixel.
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <cstdio>
#include <fstream>

#include "../src/platform.h"

namespace platform {

namespace {

constexpr int kLargestSide = 256;

class OffscreenSurface : public Surface, public Canvas {
 public:
  explicit OffscreenSurface(std::string path) : path_(std::move(path)) {}
  ~OffscreenSurface() override { eglTerminate(display_); }

  bool Create() {
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8,
                             EGL_NONE};
    const EGLint size[] = {EGL_WIDTH, kLargestSide, EGL_HEIGHT, kLargestSide, EGL_NONE};
    // The same OpenGL version as in mac.mm.
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 2, EGL_NONE};
    EGLConfig config;
    EGLint found = 0;
    if (!eglInitialize(display_, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API)) return false;
    if (!eglChooseConfig(display_, wanted, &config, 1, &found) || !found) return false;
    buffer_ = eglCreatePbufferSurface(display_, config, size);
    context_ = eglCreateContext(display_, config, EGL_NO_CONTEXT, version);
    return buffer_ && context_;
  }

  Options VideoOptions() const override { return {}; }
  Canvas* GetCanvas() override { return this; }
  bool SetVisible(bool) override { return true; }
  bool SetBounds(const Bounds& b) override {
    width_ = b.Pixels(b.width);
    height_ = b.Pixels(b.height);
    return width_ <= kLargestSide && height_ <= kLargestSide;
  }

  void* FindFunction(const char* name) override { return reinterpret_cast<void*>(eglGetProcAddress(name)); }
  void Enter() override { eglMakeCurrent(display_, buffer_, buffer_, context_); }
  void Leave() override { eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT); }
  void Present() override {
    constexpr unsigned kRgba = 0x1908, kBytes = 0x1401;
    using ReadPixels = void (*)(int x, int y, int width, int height, unsigned format, unsigned type, void* pixels);
    std::string pixels(width_ * height_ * 4, '\0');
    reinterpret_cast<ReadPixels>(FindFunction("glReadPixels"))(0, 0, width_, height_, kRgba, kBytes, pixels.data());
    const std::string next = path_ + ".next";
    std::ofstream(next) << pixels;
    std::rename(next.c_str(), path_.c_str());
  }

 private:
  std::string path_;
  EGLDisplay display_ = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
  EGLSurface buffer_ = nullptr;
  EGLContext context_ = nullptr;
  int width_ = 1, height_ = 1;
};

}  // namespace

std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length) {
  auto surface = std::make_unique<OffscreenSurface>(std::string(handle, handle + length));
  if (!surface->Create()) return nullptr;
  return surface;
}

}  // namespace platform
