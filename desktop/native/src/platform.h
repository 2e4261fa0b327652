// What differs between the systems: loading a library, and the native window that the video appears in.
#pragma once

#include <cmath>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace platform {

void* OpenLibrary(const std::string& path, std::string& error);
void* FindSymbol(void* library, const char* name);

// A position and a size in the units that Electron uses. `Pixels` converts a length to pixels.
struct Bounds {
  double x, y, width, height, scale;

  int Pixels(double length) const { return static_cast<int>(std::lround(length * scale)); }
};

// An OpenGL context on a surface. Its functions run on the thread that draws the video, and never while the
// surface is being changed.
class Canvas {
 public:
  virtual ~Canvas() = default;
  virtual void* FindFunction(const char* name) = 0;
  // Lets the calling thread use the context until it calls `Leave`.
  virtual void Enter() = 0;
  virtual void Leave() = 0;
  // Shows what has been drawn.
  virtual void Present() = 0;
};

using Options = std::vector<std::pair<const char*, std::string>>;

// The native view or window that shows the video inside the player window. Created, used and destroyed on the
// thread that owns the player window.
class Surface {
 public:
  virtual ~Surface() = default;
  // Returns libmpv's options for video output on this surface.
  virtual Options VideoOptions() const = 0;
  // Returns null if libmpv draws into the surface by itself.
  virtual Canvas* GetCanvas() { return nullptr; }
  virtual bool SetBounds(const Bounds& bounds) = 0;
  virtual bool SetVisible(bool visible) = 0;
};

// `handle` is the result of Electron's `getNativeWindowHandle`. Returns null if the window can't be used.
std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length);

}  // namespace platform
