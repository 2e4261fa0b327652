// Draws libmpv's pictures on a canvas. This is needed on macOS, where libmpv can't draw into a given window.
#pragma once

#include <condition_variable>
#include <future>
#include <mutex>
#include <thread>

#include "mpv_api.h"
#include "platform.h"

// Draws on a thread of its own, because drawing waits for the screen and would block the main process.
class Renderer {
 public:
  Renderer(const mpv::Api& api, platform::Canvas& canvas) : api_(api), canvas_(canvas) {}
  // Must run before the player is destroyed, otherwise libmpv ends the process.
  ~Renderer();

  // Call this before the player loads anything. Returns libmpv's error code, which is negative for a failure.
  int Start(mpv::Handle* player);
  // Sets the size in pixels and draws again, because a paused video brings no new picture.
  void Resize(int width, int height);
  // Nothing is drawn while the returned lock is held.
  std::unique_lock<std::mutex> Hold() { return std::unique_lock(drawing_); }

 private:
  struct Wish {
    int width = 1, height = 1;
    bool draw = false, end = false;
  };

  void Run(mpv::Handle* player, std::promise<int> started);
  int CreateContext(mpv::Handle* player);
  void Draw(int width, int height);
  Wish AwaitWish();
  template <typename Change>
  void Ask(Change change);

  const mpv::Api& api_;
  platform::Canvas& canvas_;
  mpv::RenderContext* context_ = nullptr;
  std::thread thread_;
  std::mutex drawing_;

  std::mutex wishing_;
  std::condition_variable wished_;
  Wish wish_;
};
