#include <windows.h>

#include <cstring>

#include "platform.h"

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

  Options VideoOptions() const override {
    // Windows uses only the lower 32 bits of a window handle. libmpv expects them as an unsigned number.
    const auto id = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(window_));
    return {{"wid", std::to_string(id)}, {"vo", "gpu"}, {"gpu-context", "d3d11"}, {"hwdec", "auto-safe"}};
  }

  bool SetBounds(const Bounds& b) override {
    return SetWindowPos(window_, HWND_TOP, b.Pixels(b.x), b.Pixels(b.y), b.Pixels(b.width), b.Pixels(b.height),
                        SWP_NOACTIVATE);
  }

  bool SetVisible(bool visible) override {
    // `ShowWindow` returns whether the window was visible before, not whether the call worked.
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

std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length) {
  HWND parent = nullptr;
  if (length < sizeof(parent)) return nullptr;
  std::memcpy(&parent, handle, sizeof(parent));
  // Without WS_CLIPCHILDREN here and WS_CLIPSIBLINGS below, the window's own web view paints over the video.
  SetWindowLongPtrW(parent, GWL_STYLE, GetWindowLongPtrW(parent, GWL_STYLE) | WS_CLIPCHILDREN);
  // Windows itself paints a "Static" window with SS_BLACKRECT black, so no window class of our own is needed.
  HWND window = CreateWindowExW(0, L"Static", nullptr, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS | SS_BLACKRECT,
                                0, 0, 1, 1, parent, nullptr, GetModuleHandleW(nullptr), nullptr);
  if (!window) return nullptr;
  return std::make_unique<ChildWindow>(window);
}

}  // namespace platform
