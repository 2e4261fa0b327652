// One libmpv player, set up for the app, with the surface that shows its video.
#pragma once

#include <memory>
#include <string>

#include "mpv_api.h"
#include "platform.h"
#include "renderer.h"

// Must be used on the thread that owns the player window. Only `End` can also run on another thread.
class Engine {
 public:
  Engine(const mpv::Api& api, std::unique_ptr<platform::Surface> surface) : api_(api), surface_(std::move(surface)) {}
  ~Engine() { End(); }

  // Returns what went wrong, or an empty text.
  std::string Start();
  // This is slow, because it waits for the player's network and video output.
  void End();

  mpv::Handle* handle() const { return handle_; }
  bool SetBounds(const platform::Bounds& bounds);
  bool SetVisible(bool visible);

 private:
  std::unique_lock<std::mutex> HoldDrawing();

  const mpv::Api& api_;
  std::unique_ptr<platform::Surface> surface_;
  mpv::Handle* handle_ = nullptr;
  std::unique_ptr<Renderer> renderer_;
};
