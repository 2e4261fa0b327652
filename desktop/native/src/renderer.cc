#include "renderer.h"

#include <algorithm>
#include <string_view>

namespace {

// Returns true if OpenGL runs on the processor instead of a graphics card. The names are those of the
// software renderers of Linux and macOS.
bool IsSoftware(platform::Canvas& canvas) {
  constexpr unsigned kRenderer = 0x1F01;
  const auto get_string = reinterpret_cast<const char* (*)(unsigned)>(canvas.FindFunction("glGetString"));
  const char* name = get_string ? get_string(kRenderer) : nullptr;
  if (!name) return false;
  const std::string_view renderer = name;
  return renderer.find("llvmpipe") != renderer.npos || renderer.find("Software") != renderer.npos;
}

}  // namespace

template <typename Change>
void Renderer::Ask(Change change) {
  const std::lock_guard lock(wishing_);
  change(wish_);
  wished_.notify_one();
}

Renderer::Wish Renderer::AwaitWish() {
  std::unique_lock lock(wishing_);
  wished_.wait(lock, [this] { return wish_.draw || wish_.end; });
  wish_.draw = false;
  return wish_;
}

Renderer::~Renderer() {
  Ask([](Wish& wish) { wish.end = true; });
  if (thread_.joinable()) thread_.join();
}

int Renderer::Start(mpv::Handle* player) {
  std::promise<int> started;
  std::future<int> result = started.get_future();
  thread_ = std::thread(&Renderer::Run, this, player, std::move(started));
  return result.get();
}

void Renderer::Resize(int width, int height) {
  Ask([=](Wish& wish) {
    wish.width = std::max(1, width);
    wish.height = std::max(1, height);
    wish.draw = true;
  });
}

void Renderer::Run(mpv::Handle* player, std::promise<int> started) {
  canvas_.Enter();
  const int result = CreateContext(player);
  started.set_value(result);
  if (result >= 0) {
    for (Wish wish = AwaitWish(); !wish.end; wish = AwaitWish()) Draw(wish.width, wish.height);
    api_.render_context_free(context_);
  }
  canvas_.Leave();
}

int Renderer::CreateContext(mpv::Handle* player) {
  if (IsSoftware(canvas_)) {
    // With libmpv's default scalers, the picture sometimes stays black in software OpenGL.
    for (const char* name : {"scale", "dscale", "cscale"}) api_.set_option_string(player, name, "bilinear");
  }
  char kind[] = "opengl";
  mpv::OpenGlFunctions functions{
      [](void* canvas, const char* name) { return static_cast<platform::Canvas*>(canvas)->FindFunction(name); },
      &canvas_};
  mpv::RenderParameter parameters[] = {{mpv::kApiType, kind}, {mpv::kOpenGlFunctions, &functions}, {}};
  const int result = api_.render_context_create(&context_, player, parameters);
  if (result < 0) return result;
  // libmpv calls `on_picture` on any of its threads, where no function of libmpv may be called. So
  // `on_picture` only asks the renderer's own thread to draw.
  const auto on_picture = [](void* self) { static_cast<Renderer*>(self)->Ask([](Wish& wish) { wish.draw = true; }); };
  api_.render_context_set_update_callback(context_, on_picture, this);
  return result;
}

void Renderer::Draw(int width, int height) {
  const auto hold = Hold();
  mpv::OpenGlTarget target{0, width, height, 0};
  // OpenGL counts a window's rows from the bottom.
  int flip = 1;
  mpv::RenderParameter parameters[] = {{mpv::kOpenGlTarget, &target}, {mpv::kFlipY, &flip}, {}};
  api_.render_context_render(context_, parameters);
  canvas_.Present();
}
