#include <dlfcn.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "../platform.h"

namespace platform {

namespace {

// The functions of libxcb that are used here. Xlib isn't used, because it ends the process after an error.
struct Cookie {
  unsigned int sequence;
};
struct Xcb {
  void* (*connect)(const char* display, int* screen);
  int (*connection_has_error)(void*);
  void (*disconnect)(void*);
  uint32_t (*generate_id)(void*);
  Cookie (*create_window)(void*, uint8_t depth, uint32_t id, uint32_t parent, int16_t x, int16_t y,
                          uint16_t width, uint16_t height, uint16_t border, uint16_t window_class,
                          uint32_t visual, uint32_t mask, const uint32_t* values);
  Cookie (*configure_window)(void*, uint32_t id, uint16_t mask, const uint32_t* values);
  Cookie (*map_window)(void*, uint32_t id);
  Cookie (*unmap_window)(void*, uint32_t id);
  Cookie (*destroy_window)(void*, uint32_t id);
  void* (*request_check)(void*, Cookie);
  Cookie (*get_geometry)(void*, uint32_t id);
  void* (*get_geometry_reply)(void*, Cookie, void** error);
  Cookie (*intern_atom)(void*, uint8_t only_if_exists, uint16_t length, const char* name);
  void* (*intern_atom_reply)(void*, Cookie, void** error);
  Cookie (*send_event)(void*, uint8_t propagate, uint32_t to, uint32_t mask, const void* event);
};

template <typename F>
bool Find(void* library, const char* name, F& function) {
  function = reinterpret_cast<F>(dlsym(library, name));
  return function != nullptr;
}

const Xcb* LoadXcb() {
  static Xcb xcb;
  static const bool loaded = [] {
    void* library = dlopen("libxcb.so.1", RTLD_NOW | RTLD_LOCAL);
    return library && Find(library, "xcb_connect", xcb.connect) &&
           Find(library, "xcb_connection_has_error", xcb.connection_has_error) &&
           Find(library, "xcb_disconnect", xcb.disconnect) &&
           Find(library, "xcb_generate_id", xcb.generate_id) &&
           Find(library, "xcb_create_window_checked", xcb.create_window) &&
           Find(library, "xcb_configure_window_checked", xcb.configure_window) &&
           Find(library, "xcb_map_window_checked", xcb.map_window) &&
           Find(library, "xcb_unmap_window_checked", xcb.unmap_window) &&
           Find(library, "xcb_destroy_window_checked", xcb.destroy_window) &&
           Find(library, "xcb_request_check", xcb.request_check) &&
           Find(library, "xcb_get_geometry", xcb.get_geometry) &&
           Find(library, "xcb_get_geometry_reply", xcb.get_geometry_reply) &&
           Find(library, "xcb_intern_atom", xcb.intern_atom) &&
           Find(library, "xcb_intern_atom_reply", xcb.intern_atom_reply) &&
           Find(library, "xcb_send_event_checked", xcb.send_event);
  }();
  return loaded ? &xcb : nullptr;
}

constexpr uint32_t kBackPixel = 1 << 1, kBorderPixel = 1 << 3;
constexpr uint16_t kX = 1, kY = 2, kWidth = 4, kHeight = 8, kStackMode = 64;
constexpr uint32_t kAbove = 0;
constexpr uint32_t kOpaqueBlack = 0xff000000;
// A message of 32-bit numbers, and the mask with which a window manager gets it.
constexpr uint32_t kClientMessage = 33 | 32 << 8, kToWindowManager = 1 << 19 | 1 << 20;
constexpr uint32_t kAddState = 1, kFromApplication = 1;

class X11Surface : public Surface {
 public:
  X11Surface(const Xcb& xcb, void* connection) : xcb_(xcb), connection_(connection) {}

  ~X11Surface() override {
    if (window_) Done(xcb_.destroy_window(connection_, window_));
    xcb_.disconnect(connection_);
  }

  bool Create(uint32_t parent) {
    parent_ = parent;
    window_ = CreateChild(parent);
    video_ = window_ ? CreateChild(window_) : 0;
    return video_ && Done(xcb_.map_window(connection_, video_));
  }

  Options VideoOptions() const override {
    const std::string id = std::to_string(video_);
    // Without a graphics card, OpenGL runs in software and is slower than plain X11.
    const bool graphicsCard = access("/dev/dri/renderD128", R_OK | W_OK) == 0 || access("/dev/nvidia0", R_OK) == 0;
    if (graphicsCard) return {{"wid", id}, {"vo", "gpu,x11"}, {"gpu-context", "x11egl"}, {"hwdec", "auto-safe"}};
    return {{"wid", id}, {"vo", "x11"}, {"sws-scaler", "bilinear"}, {"sws-fast", "yes"}, {"zimg-fast", "yes"}};
  }

  bool SetBounds(const Bounds& b) override {
    const uint32_t values[] = {static_cast<uint32_t>(b.Pixels(b.x)), static_cast<uint32_t>(b.Pixels(b.y)),
                               static_cast<uint32_t>(std::max(1, b.Pixels(b.width))),
                               static_cast<uint32_t>(std::max(1, b.Pixels(b.height))),
                               // Raises the video, because Electron may have put its page above it.
                               kAbove};
    const uint32_t* size = values + 2;
    return Done(xcb_.configure_window(connection_, window_, kX | kY | kWidth | kHeight | kStackMode, values)) &&
           Done(xcb_.configure_window(connection_, video_, kWidth | kHeight, size));
  }

  bool SetVisible(bool visible) override {
    if (visible) LeaveTaskbar();
    return Done(visible ? xcb_.map_window(connection_, window_) : xcb_.unmap_window(connection_, window_));
  }

 private:
  // Returns 0 if the window can't be created.
  uint32_t CreateChild(uint32_t parent) {
    const uint32_t id = xcb_.generate_id(connection_);
    const uint32_t values[] = {kOpaqueBlack, kOpaqueBlack};
    const Cookie made =
        xcb_.create_window(connection_, 0, id, parent, 0, 0, 1, 1, 0, 0, 0, kBackPixel | kBorderPixel, values);
    return Done(made) ? id : 0;
  }

  // Takes the player window out of the taskbar, because the entry of the main window above it stands for both.
  // Electron's `setSkipTaskbar` does nothing on Linux. A window manager ignores this while the window is hidden.
  void LeaveTaskbar() {
    const Cookie geometry = xcb_.get_geometry(connection_, parent_);
    const uint32_t root = ReadNumber(xcb_.get_geometry_reply(connection_, geometry, nullptr));
    // Without a root, the player window is gone.
    if (!root) return;
    const uint32_t message[8] = {kClientMessage, parent_, FindAtom("_NET_WM_STATE"), kAddState,
                                 FindAtom("_NET_WM_STATE_SKIP_TASKBAR"), 0, kFromApplication};
    Done(xcb_.send_event(connection_, 0, root, kToWindowManager, message));
  }

  uint32_t FindAtom(const char* name) {
    const Cookie cookie = xcb_.intern_atom(connection_, 0, std::strlen(name), name);
    return ReadNumber(xcb_.intern_atom_reply(connection_, cookie, nullptr));
  }

  // Returns the root or the atom in a reply, which comes after eight bytes in both. Returns 0 if the request failed.
  static uint32_t ReadNumber(void* reply) {
    uint32_t number = 0;
    if (reply) std::memcpy(&number, static_cast<char*>(reply) + 8, sizeof(number));
    std::free(reply);
    return number;
  }

  bool Done(Cookie cookie) {
    void* failure = xcb_.request_check(connection_, cookie);
    std::free(failure);
    return !failure && !xcb_.connection_has_error(connection_);
  }

  const Xcb& xcb_;
  void* connection_;
  // The player window.
  uint32_t parent_ = 0;
  uint32_t window_ = 0;
  // libmpv draws into this window, which fills `window_`. Only `window_` is shown and hidden, because the
  // picture could stay black if `video_` itself were shown while libmpv starts.
  uint32_t video_ = 0;
};

}  // namespace

std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length) {
  const Xcb* xcb = LoadXcb();
  if (!xcb || length < sizeof(uint32_t)) return nullptr;
  uint32_t parent;
  std::memcpy(&parent, handle, sizeof(parent));
  void* connection = xcb->connect(nullptr, nullptr);
  auto surface = std::make_unique<X11Surface>(*xcb, connection);
  if (xcb->connection_has_error(connection) || !surface->Create(parent)) return nullptr;
  return surface;
}

}  // namespace platform
