#include "engine.h"

#include <clocale>

namespace {

// Some versions of libmpv lack some of these options. libmpv then refuses the option, which does no harm.
constexpr std::pair<const char*, const char*> kOptions[] = {
    {"config", "no"},
    // Each built-in script of libmpv starts an interpreter, and the first picture waits for all of them.
    {"load-scripts", "no"},
    {"load-auto-profiles", "no"},
    {"load-commands", "no"},
    {"load-console", "no"},
    {"load-context-menu", "no"},
    {"load-osd-console", "no"},
    {"load-positioning", "no"},
    {"load-select", "no"},
    {"load-stats-overlay", "no"},
    {"ytdl", "no"},
    {"osc", "no"},
    {"osd-level", "0"},
    {"input-default-bindings", "no"},
    {"input-vo-keyboard", "no"},
    {"input-cursor", "no"},
    {"sub-auto", "no"},
    {"volume-max", "100"},
    // In seconds. Some servers need ten seconds to start a channel.
    {"network-timeout", "20"},
    // Without `fpsprobesize=0`, a live channel starts half a second later. Without `extension_picky=0`,
    // FFmpeg refuses HLS segments with unusual names, such as "1.jpg".
    {"demuxer-lavf-o", "fpsprobesize=0,extension_picky=0"},
    // With this option, a machine without a sound device still shows the picture at the right speed.
    {"audio-fallback-to-null", "yes"},
    {"audio-client-name", "Qelvo"},
};

constexpr std::pair<const char*, const char*> kCanvasOptions[] = {
    {"vo", "libmpv"},
    // By default, libmpv hands over each picture early, and drawing then waits until the picture is due. A
    // resize would have to wait too.
    {"video-timing-offset", "0"},
};

}  // namespace

std::string Engine::Start() {
  // libmpv refuses to start in languages that write numbers with a decimal comma.
  std::setlocale(LC_NUMERIC, "C");
  handle_ = api_.create();
  if (!handle_) return "libmpv could not be started";
  platform::Canvas* canvas = surface_->GetCanvas();
  for (const auto& [name, value] : kOptions) api_.set_option_string(handle_, name, value);
  for (const auto& [name, value] : surface_->VideoOptions()) api_.set_option_string(handle_, name, value.c_str());
  if (canvas) {
    for (const auto& [name, value] : kCanvasOptions) api_.set_option_string(handle_, name, value);
  }
  // `LoopGuard` needs the URLs that libmpv fetches, and only the debug log contains them.
  api_.request_log_messages(handle_, "debug");
  int result = api_.initialize(handle_);
  if (result >= 0 && canvas) {
    renderer_ = std::make_unique<Renderer>(api_, *canvas);
    result = renderer_->Start(handle_);
  }
  return result < 0 ? api_.error_string(result) : "";
}

void Engine::End() {
  renderer_.reset();
  if (handle_) api_.terminate_destroy(handle_);
  handle_ = nullptr;
}

bool Engine::SetBounds(const platform::Bounds& bounds) {
  const auto hold = HoldDrawing();
  if (renderer_) renderer_->Resize(bounds.Pixels(bounds.width), bounds.Pixels(bounds.height));
  return surface_->SetBounds(bounds);
}

bool Engine::SetVisible(bool visible) {
  const auto hold = HoldDrawing();
  return surface_->SetVisible(visible);
}

std::unique_lock<std::mutex> Engine::HoldDrawing() {
  return renderer_ ? renderer_->Hold() : std::unique_lock<std::mutex>();
}
