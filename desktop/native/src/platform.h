// What differs between the systems: loading a library, and the native window that libmpv draws into.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace platform {

void* OpenLibrary(const std::string& path, std::string& error);
void* FindSymbol(void* library, const char* name);

// libmpv's options for video output on this system.
std::vector<std::pair<const char*, const char*>> VideoOptions();

// In the shell's own units; the scale factor turns them into pixels where the system counts in pixels.
struct Bounds {
  double x, y, width, height, scale;
};

// A child of the player window. Created, used and destroyed on the thread that owns that window.
class Surface {
 public:
  virtual ~Surface() = default;
  // The value of libmpv's option "wid".
  virtual int64_t Id() const = 0;
  virtual bool SetBounds(const Bounds& bounds) = 0;
  virtual bool SetVisible(bool visible) = 0;
};

// `handle` is the shell's native window handle as the shell gives it. Null when there is no such window.
std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length);

}  // namespace platform
