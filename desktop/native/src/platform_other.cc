// Windows and macOS. Compiled as Objective-C++ on macOS.
#include "platform.h"

#include <cmath>
#include <cstring>

#ifdef _WIN32
#include <windows.h>

namespace platform {

namespace {

std::wstring Wide(const std::string& text) {
  const int length = MultiByteToWideChar(CP_UTF8, 0, text.c_str(), -1, nullptr, 0);
  std::wstring wide(length, L'\0');
  MultiByteToWideChar(CP_UTF8, 0, text.c_str(), -1, wide.data(), length);
  return wide;
}

class ChildWindow : public Surface {
 public:
  explicit ChildWindow(HWND window) : window_(window) {}
  ~ChildWindow() override { DestroyWindow(window_); }

  // Window handles carry 32 significant bits, and libmpv takes them unsigned.
  int64_t Id() const override { return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(window_)); }

  bool SetBounds(const Bounds& b) override {
    const auto pixels = [&](double value) { return static_cast<int>(std::lround(value * b.scale)); };
    return SetWindowPos(window_, HWND_TOP, pixels(b.x), pixels(b.y), pixels(b.width), pixels(b.height),
                        SWP_NOACTIVATE);
  }

  bool SetVisible(bool visible) override {
    // The answer of ShowWindow is the earlier state, not whether the call worked.
    ShowWindow(window_, visible ? SW_SHOWNA : SW_HIDE);
    return IsWindow(window_);
  }

 private:
  HWND window_;
};

}  // namespace

void* OpenLibrary(const std::string& path, std::string& error) {
  // The altered search path finds the libraries that lie beside libmpv.
  HMODULE library = LoadLibraryExW(Wide(path).c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH);
  if (!library) error = "libmpv could not be loaded, system error " + std::to_string(GetLastError());
  return library;
}

void* FindSymbol(void* library, const char* name) {
  return reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(library), name));
}

std::vector<std::pair<const char*, const char*>> VideoOptions() {
  return {{"vo", "gpu"}, {"gpu-context", "d3d11"}, {"hwdec", "auto-safe"}};
}

std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length) {
  HWND parent = nullptr;
  if (length < sizeof(parent)) return nullptr;
  std::memcpy(&parent, handle, sizeof(parent));
  // "Static" with SS_BLACKRECT: a black area, without a window class of our own.
  HWND window = CreateWindowExW(0, L"Static", nullptr, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS | SS_BLACKRECT,
                                0, 0, 1, 1, parent, nullptr, GetModuleHandleW(nullptr), nullptr);
  if (!window) return nullptr;
  return std::make_unique<ChildWindow>(window);
}

}  // namespace platform

#elif defined(__APPLE__)
#import <Cocoa/Cocoa.h>
#include <dlfcn.h>

#include <clocale>

namespace platform {

namespace {

class ChildView : public Surface {
 public:
  // Compiled without reference counting by the compiler, so the view is kept and let go by hand.
  ChildView(NSView* parent) : parent_(parent), view_([[NSView alloc] initWithFrame:NSMakeRect(0, 0, 1, 1)]) {
    view_.wantsLayer = YES;
    view_.layer.backgroundColor = NSColor.blackColor.CGColor;
    view_.hidden = YES;
    [parent_ addSubview:view_];
  }
  ~ChildView() override {
    [view_ removeFromSuperview];
    [view_ release];
  }

  int64_t Id() const override { return reinterpret_cast<intptr_t>(view_); }

  // Cocoa counts in points, as the shell does, but from the lower edge unless the view is flipped.
  bool SetBounds(const Bounds& b) override {
    const CGFloat y = parent_.flipped ? b.y : parent_.bounds.size.height - b.y - b.height;
    view_.frame = NSMakeRect(b.x, y, b.width, b.height);
    return view_.superview == parent_;
  }

  bool SetVisible(bool visible) override {
    view_.hidden = !visible;
    return view_.superview == parent_;
  }

 private:
  NSView* parent_;
  NSView* view_;
};

}  // namespace

void* OpenLibrary(const std::string& path, std::string& error) {
  // libmpv refuses to start where numbers are written with a comma.
  std::setlocale(LC_NUMERIC, "C");
  void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_FIRST);
  if (!library) error = dlerror();
  return library;
}

void* FindSymbol(void* library, const char* name) { return dlsym(library, name); }

std::vector<std::pair<const char*, const char*>> VideoOptions() {
  return {{"vo", "gpu"}, {"hwdec", "auto-safe"}};
}

std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length) {
  NSView* parent = nil;
  if (length < sizeof(parent)) return nullptr;
  std::memcpy(&parent, handle, sizeof(parent));
  if (!parent) return nullptr;
  return std::make_unique<ChildView>(parent);
}

}  // namespace platform
#endif
