#include "mpv_api.h"

#include <mutex>

#include "platform.h"

namespace mpv {

namespace {

template <typename F>
bool Find(void* library, const char* name, F& function, std::string& error) {
  function = reinterpret_cast<F>(platform::FindSymbol(library, name));
  if (!function) error = std::string("libmpv lacks ") + name;
  return function != nullptr;
}

}  // namespace

const Api* Load(const std::string& path, std::string& error) {
  static Api api;
  static bool loaded = false;
  static std::mutex loading;
  const std::lock_guard lock(loading);
  if (loaded) return &api;

  void* library = platform::OpenLibrary(path, error);
  if (!library) return nullptr;
  loaded = Find(library, "mpv_create", api.create, error) &&
           Find(library, "mpv_initialize", api.initialize, error) &&
           Find(library, "mpv_terminate_destroy", api.terminate_destroy, error) &&
           Find(library, "mpv_set_option_string", api.set_option_string, error) &&
           Find(library, "mpv_set_property_async", api.set_property_async, error) &&
           Find(library, "mpv_get_property_async", api.get_property_async, error) &&
           Find(library, "mpv_observe_property", api.observe_property, error) &&
           Find(library, "mpv_command_async", api.command_async, error) &&
           Find(library, "mpv_abort_async_command", api.abort_async_command, error) &&
           Find(library, "mpv_request_log_messages", api.request_log_messages, error) &&
           Find(library, "mpv_wait_event", api.wait_event, error) &&
           Find(library, "mpv_set_wakeup_callback", api.set_wakeup_callback, error) &&
           Find(library, "mpv_render_context_create", api.render_context_create, error) &&
           Find(library, "mpv_render_context_set_update_callback", api.render_context_set_update_callback, error) &&
           Find(library, "mpv_render_context_render", api.render_context_render, error) &&
           Find(library, "mpv_render_context_free", api.render_context_free, error) &&
           Find(library, "mpv_error_string", api.error_string, error);
  return loaded ? &api : nullptr;
}

}  // namespace mpv
