// This Node module exports `MpvPlayer`, a libmpv player that draws into a native window. The app's main
// process must never wait for libmpv, so most methods only return whether libmpv has accepted the call.
#include <napi.h>

#include <atomic>
#include <cmath>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "engine.h"
#include "loop_guard.h"
#include "mpv_api.h"
#include "platform.h"
#include "tracks.h"
#include "workers.h"

namespace {

// If a film ends more than this many seconds too early, the connection was lost, although libmpv reports a
// normal end of file.
constexpr double kCutOffSeconds = 10;

// A position after everything in the cache, so that a recording begins with the data that arrives next.
constexpr double kNow = 1e9;

// Each request to libmpv and each observed property has an id. The event that answers it has the same id.
enum Request : uint64_t {
  kNoAnswer = 0, kPosition, kSeconds, kDuration, kPaused, kBuffering, kTracks, kIdle, kCache, kRecording,
  kFailedRecording
};

double NumberMember(const Napi::Object& object, const char* key, double fallback) {
  const Napi::Value value = object.Get(key);
  return value.IsNumber() ? value.As<Napi::Number>().DoubleValue() : fallback;
}

std::string TextMember(const Napi::Object& object, const char* key) {
  const Napi::Value value = object.Get(key);
  return value.IsString() ? value.As<Napi::String>().Utf8Value() : std::string();
}

class MpvPlayer : public Napi::ObjectWrap<MpvPlayer> {
 public:
  static Napi::Function Define(Napi::Env env) {
    return DefineClass(env, "MpvPlayer",
                       {InstanceMethod("setTitle", &MpvPlayer::SetTitle),
                        InstanceMethod("setBounds", &MpvPlayer::SetBounds),
                        InstanceMethod("setVisible", &MpvPlayer::SetVisible),
                        InstanceMethod("load", &MpvPlayer::LoadContent),
                        InstanceMethod("play", &MpvPlayer::Play),
                        InstanceMethod("pause", &MpvPlayer::Pause),
                        InstanceMethod("toggle", &MpvPlayer::Toggle),
                        InstanceMethod("seekBy", &MpvPlayer::SeekBy),
                        InstanceMethod("setVolume", &MpvPlayer::SetVolume),
                        InstanceMethod("raiseSubtitles", &MpvPlayer::RaiseSubtitles),
                        InstanceMethod("setTrack", &MpvPlayer::SetTrack),
                        InstanceMethod("setStreamRecord", &MpvPlayer::SetStreamRecord),
                        InstanceMethod("destroyAsync", &MpvPlayer::DestroyAsync),
                        InstanceMethod("destroy", &MpvPlayer::Destroy)});
  }

  explicit MpvPlayer(const Napi::CallbackInfo& info) : Napi::ObjectWrap<MpvPlayer>(info) {
    const std::string failure = Start(info);
    if (failure.empty()) return;
    Release();
    Napi::Error::New(info.Env(), failure).ThrowAsJavaScriptException();
  }

 private:
  // --- Life ---

  // Returns what went wrong, or an empty text.
  std::string Start(const Napi::CallbackInfo& info) {
    if (info.Length() < 2 || !info[0].IsObject() || !info[1].IsFunction()) {
      return "MpvPlayer needs its options and an event callback";
    }
    const Napi::Object options = info[0].As<Napi::Object>();
    std::string error;
    api_ = mpv::Load(TextMember(options, "libraryPath"), error);
    if (!api_) return error;

    const Napi::Value window = options.Get("nativeWindowHandle");
    if (!window.IsBuffer()) return "MpvPlayer needs a native window handle";
    const auto bytes = window.As<Napi::Buffer<uint8_t>>();
    auto surface = platform::CreateSurface(bytes.Data(), bytes.Length());
    if (!surface) return "The native window could not be used";
    engine_ = std::make_unique<Engine>(*api_, std::move(surface));
    error = engine_->Start();
    if (!error.empty()) return error;
    handle_ = engine_->handle();

    // "time-pos" is observed as a whole number, so that it changes once a second and not with every picture.
    api_->observe_property(handle_, kSeconds, "time-pos", mpv::kInt64);
    api_->observe_property(handle_, kDuration, "duration", mpv::kDouble);
    api_->observe_property(handle_, kPaused, "pause", mpv::kFlag);
    api_->observe_property(handle_, kBuffering, "paused-for-cache", mpv::kFlag);
    api_->observe_property(handle_, kTracks, "track-list", mpv::kNode);
    api_->observe_property(handle_, kIdle, "demuxer-cache-idle", mpv::kFlag);

    callback_ = Napi::Persistent(info[1].As<Napi::Function>());
    // Keeps this object alive until libmpv's last event is handled, even if no JavaScript uses it any more.
    Ref();
    wakeup_ = Wakeup::New(info.Env(), "qelvo_mpv_events", 0, 1, this,
                          [](Napi::Env, void*, MpvPlayer* player) { player->Unref(); });
    api_->set_wakeup_callback(handle_, &MpvPlayer::OnWakeup, this);
    napi_add_env_cleanup_hook(info.Env(), &MpvPlayer::AtExit, this);
    running_ = true;
    return "";
  }

  void StopListening() {
    if (!running_) return;
    running_ = false;
    api_->set_wakeup_callback(handle_, nullptr, nullptr);
    wakeup_.Release();
    callback_.Reset();
  }

  void Release() {
    handle_ = nullptr;
    engine_.reset();
  }

  void EndNow() {
    StopListening();
    Release();
  }

  // Called when the process ends while a player is open.
  static void AtExit(void* player) { static_cast<MpvPlayer*>(player)->EndNow(); }

  Napi::Value Destroy(const Napi::CallbackInfo& info) {
    if (handle_) {
      napi_remove_env_cleanup_hook(info.Env(), &MpvPlayer::AtExit, this);
      EndNow();
    }
    return info.Env().Undefined();
  }

  Napi::Value DestroyAsync(const Napi::CallbackInfo& info) {
    const Napi::Env env = info.Env();
    if (!handle_) {
      const auto done = Napi::Promise::Deferred::New(env);
      done.Resolve(env.Undefined());
      return done.Promise();
    }
    StopListening();
    napi_remove_env_cleanup_hook(env, &MpvPlayer::AtExit, this);
    auto* teardown = new Teardown(env, std::move(engine_));
    handle_ = nullptr;
    teardown->Queue();
    return teardown->done.Promise();
  }

  // --- Calls ---

  Napi::Value Answer(const Napi::CallbackInfo& info, bool accepted) {
    return Napi::Boolean::New(info.Env(), accepted);
  }

  template <typename... Arguments>
  bool Command(Arguments... arguments) {
    const char* list[] = {arguments..., nullptr};
    return handle_ && api_->command_async(handle_, kNoAnswer, list) >= 0;
  }

  bool SetFlag(const char* name, bool value) {
    int flag = value;
    return handle_ && api_->set_property_async(handle_, kNoAnswer, name, mpv::kFlag, &flag) >= 0;
  }

  bool SetText(const char* name, const std::string& value) {
    const char* text = value.c_str();
    return handle_ && api_->set_property_async(handle_, kNoAnswer, name, mpv::kString, &text) >= 0;
  }

  Napi::Value SetTitle(const Napi::CallbackInfo& info) {
    return Answer(info, info[0].IsString() && SetText("force-media-title", info[0].As<Napi::String>()));
  }

  Napi::Value SetBounds(const Napi::CallbackInfo& info) {
    if (!engine_ || !info[0].IsObject()) return Answer(info, false);
    const Napi::Object bounds = info[0].As<Napi::Object>();
    return Answer(info, engine_->SetBounds({NumberMember(bounds, "x", 0), NumberMember(bounds, "y", 0),
                                            NumberMember(bounds, "width", 1), NumberMember(bounds, "height", 1),
                                            NumberMember(bounds, "scaleFactor", 1)}));
  }

  Napi::Value SetVisible(const Napi::CallbackInfo& info) {
    return Answer(info, engine_ && engine_->SetVisible(info[0].ToBoolean()));
  }

  Napi::Value LoadContent(const Napi::CallbackInfo& info) {
    if (!info[0].IsObject()) return Answer(info, false);
    const Napi::Object content = info[0].As<Napi::Object>();
    const std::string url = TextMember(content, "url");
    const double resumePosition = NumberMember(content, "resumePosition", 0);
    if (url.empty()) return Answer(info, false);
    subtitleUrl_ = TextMember(content, "subtitleUrl");
    position_ = resumePosition;
    loopGuard_ = {};
    onAir_ = content.Get("isOnAir").ToBoolean();
    const bool isHls = url.find(".m3u8") != url.npos;
    // In a live HLS channel, this option removes the jumps of the timestamps, which would disturb a
    // recording. In other streams it would separate the sound from the picture.
    SetText("demuxer-lavf-linearize-timestamps", onAir_ && isHls ? "yes" : "auto");
    // A provider chooses what is in a downloaded file. It could be a playlist that names other files on this
    // computer or on network shares.
    const bool isFile = url.find("://") == url.npos;
    SetText("access-references", isFile ? "no" : "yes");
    return Answer(info, SetText("start", resumePosition > 0 ? std::to_string(resumePosition) : "none") &&
                            SetFlag("pause", false) && Command("loadfile", url.c_str()));
  }

  Napi::Value Play(const Napi::CallbackInfo& info) { return Answer(info, SetFlag("pause", false)); }
  Napi::Value Pause(const Napi::CallbackInfo& info) { return Answer(info, SetFlag("pause", true)); }
  Napi::Value Toggle(const Napi::CallbackInfo& info) { return Answer(info, Command("cycle", "pause")); }

  Napi::Value SeekBy(const Napi::CallbackInfo& info) {
    if (!info[0].IsNumber()) return Answer(info, false);
    const double seconds = info[0].As<Napi::Number>().DoubleValue();
    position_ += seconds;
    sought_ = true;
    return Answer(info, Command("seek", std::to_string(seconds).c_str(), "relative"));
  }

  // Moves the subtitles above the page's title and progress bar, which cover the lowest fifth of the picture.
  // `sub-pos` is in percent from the top.
  Napi::Value RaiseSubtitles(const Napi::CallbackInfo& info) {
    return Answer(info, info[0].IsBoolean() && SetText("sub-pos", info[0].As<Napi::Boolean>().Value() ? "77" : "100"));
  }

  Napi::Value SetVolume(const Napi::CallbackInfo& info) {
    if (!info[0].IsNumber() || !handle_) return Answer(info, false);
    double volume = info[0].As<Napi::Number>().DoubleValue();
    return Answer(info, api_->set_property_async(handle_, kNoAnswer, "volume", mpv::kDouble, &volume) >= 0);
  }

  Napi::Value SetTrack(const Napi::CallbackInfo& info) {
    const std::string kind = info[0].IsString() ? info[0].As<Napi::String>().Utf8Value() : "";
    const char* property = kind == "audio"      ? "aid"
                           : kind == "subtitle" ? "sid"
                           : kind == "video"    ? "vid"
                                                : nullptr;
    if (!property) return Answer(info, false);
    return Answer(info, SetText(property, info[1].IsString() ? info[1].As<Napi::String>().Utf8Value() : "no"));
  }

  // Every recording that is accepted ends with the event "recording-closed", whoever ends it.
  Napi::Value SetStreamRecord(const Napi::CallbackInfo& info) {
    if (!info[0].IsString() || !handle_) return Answer(info, false);
    const std::string path = info[0].As<Napi::String>();
    const bool wasWaiting = !std::exchange(waitingRecording_, path).empty();
    if (!path.empty()) {
      if (started_) BeginRecording(info[1].ToBoolean() ? kNow : position_);
    } else if (wasWaiting) {
      EndRecording(false);
    } else {
      api_->abort_async_command(handle_, kRecording);
    }
    return Answer(info, true);
  }

  // Records from `position` in the player's cache and continues with new data. libmpv's option
  // "stream-record" isn't used, because with HLS it starts and stops many seconds late.
  void BeginRecording(double position) {
    // A little is added to `position`, because a value that was rounded down would include earlier pictures.
    const std::string path = std::exchange(waitingRecording_, ""), start = std::to_string(position + 0.001);
    const char* command[] = {"dump-cache", start.c_str(), "no", path.c_str(), nullptr};
    recording_ = api_->command_async(handle_, kRecording, command) >= 0;
    if (!recording_) EndRecording(true);
    KeepReceiving();
  }

  // If libmpv receives nothing while a channel is recorded, asks for the state of its cache. `GoOnReceiving`
  // gets the answer.
  void KeepReceiving() {
    if (idle_ && recording_ && onAir_) api_->get_property_async(handle_, kCache, "demuxer-cache-state", mpv::kNode);
  }

  // Ends the viewer's pause, because libmpv's cache is full and the recording would have a gap. If the server
  // has closed the connection, stops the stream instead, because the channel must be opened again.
  void GoOnReceiving(const mpv::Node& cache) {
    hungUp_ = FlagMember(cache, "eof");
    if (hungUp_) Command("stop");
    else SetFlag("pause", false);
  }

  // After a failed recording, libmpv keeps the file open until "dump-cache" is called with an empty name.
  void CloseFailedRecording() {
    const char* command[] = {"dump-cache", "no", "no", "", nullptr};
    if (api_->command_async(handle_, kFailedRecording, command) < 0) EndRecording(true);
  }

  void EndRecording(bool failed) {
    recording_ = false;
    recordingFailed_ = failed;
    OnWakeup(this);
  }

  // --- Events ---

  static void Drain(Napi::Env env, Napi::Function, MpvPlayer* player, void*) {
    if (env != nullptr) player->ReadEvents(env);
  }
  using Wakeup = Napi::TypedThreadSafeFunction<MpvPlayer, void, &MpvPlayer::Drain>;

  // Called by libmpv on any of its threads, often several times for one event.
  static void OnWakeup(void* data) {
    auto* player = static_cast<MpvPlayer*>(data);
    if (!player->woken_.exchange(true)) player->wakeup_.NonBlockingCall();
  }

  void ReadEvents(Napi::Env env) {
    woken_ = false;
    // A callback may destroy the player, so `running_` is checked again after each event.
    while (running_) {
      const mpv::Event* event = api_->wait_event(handle_, 0);
      if (event->event_id == mpv::kNoEvent) break;
      HandleEvent(env, *event);
    }
    // Errors while the file is written, for example on a full disk, appear only in libmpv's log. The app must
    // receive that log before "recording-closed", so "recording-closed" is sent after all other events.
    if (const auto failed = std::exchange(recordingFailed_, std::nullopt)) {
      Napi::Object fields = Napi::Object::New(env);
      fields["failed"] = Napi::Boolean::New(env, *failed);
      Emit(env, "recording-closed", fields);
    }
  }

  void HandleEvent(Napi::Env env, const mpv::Event& event) {
    switch (event.event_id) {
      case mpv::kStartFile:
        started_ = false;
        if (!loopGuard_.found()) Emit(env, "loading");
        break;
      case mpv::kSeek:
        // `loopGuard_` gives up a seek that would take many minutes. A film's first seek, to its resume
        // position, is allowed to take that long.
        if (started_) loopGuard_.NoteSeek(true);
        started_ = false;
        break;
      case mpv::kFileLoaded:
        loopGuard_.NoteOpened();
        // Subtitles are added only now, so that a slow subtitle server doesn't delay the picture.
        if (!subtitleUrl_.empty()) Command("sub-add", subtitleUrl_.c_str(), "select");
        break;
      case mpv::kPlaybackRestart:
        if (loopGuard_.found()) break;
        loopGuard_.NoteSeek(false);
        // This is the first picture, or the first one after a seek. Positions reported before it are wrong.
        started_ = true;
        sought_ = false;
        if (!waitingRecording_.empty()) BeginRecording(position_);
        EmitPlayState(env);
        AskPosition();
        break;
      case mpv::kGetPropertyReply: {
        const auto& property = *static_cast<mpv::EventProperty*>(event.data);
        if (event.reply_userdata == kCache) {
          if (event.error >= 0 && recording_) GoOnReceiving(*static_cast<mpv::Node*>(property.data));
          break;
        }
        positionAsked_ = false;
        if (event.error < 0 || !started_ || sought_ || property.format != mpv::kDouble) break;
        EmitProgress(env, *static_cast<double*>(property.data));
        break;
      }
      case mpv::kCommandReply:
        if (event.reply_userdata == kFailedRecording) EndRecording(true);
        if (event.reply_userdata != kRecording) break;
        if (event.error < 0) CloseFailedRecording();
        else EndRecording(false);
        break;
      case mpv::kPropertyChange:
        HandleChange(env, event.reply_userdata, *static_cast<mpv::EventProperty*>(event.data));
        break;
      case mpv::kEndFile:
        EmitEnd(env, *static_cast<mpv::EventEndFile*>(event.data));
        break;
      case mpv::kLogMessage:
        HandleLog(env, *static_cast<mpv::EventLogMessage*>(event.data));
        break;
    }
  }

  void HandleLog(Napi::Env env, const mpv::EventLogMessage& log) {
    if (loopGuard_.NoteLog(log.text)) GiveUp(env);
    if (log.log_level > mpv::kWarningLevel) return;
    if (std::string_view(log.text).substr(0, 11) == "Seek failed" && loopGuard_.NoteRefusal()) GiveUp(env);
    if (std::string_view(log.text).substr(0, 11) == "Cannot seek") {
      // While the film is paused, no other event would tell where it still is.
      sought_ = false;
      AskPosition();
    }
    Napi::Object fields = Napi::Object::New(env);
    fields["level"] = Napi::String::New(env, log.level);
    fields["prefix"] = Napi::String::New(env, log.prefix);
    fields["message"] = Napi::String::New(env, log.text);
    Emit(env, "log", fields);
  }

  void HandleChange(Napi::Env env, uint64_t property, const mpv::EventProperty& change) {
    const bool known = change.format != mpv::kNone;
    switch (property) {
      case kSeconds:
        if (known && started_) AskPosition();
        break;
      case kDuration:
        if (known || !started_) duration_ = known ? *static_cast<double*>(change.data) : NAN;
        break;
      case kPaused:
        paused_ = known && *static_cast<int*>(change.data);
        if (started_) EmitPlayState(env);
        break;
      case kBuffering: {
        const bool buffering = known && *static_cast<int*>(change.data);
        if (buffering == buffering_) break;
        buffering_ = buffering;
        Napi::Object fields = Napi::Object::New(env);
        fields["active"] = Napi::Boolean::New(env, buffering);
        Emit(env, "buffering", fields);
        if (running_ && !buffering && started_) EmitPlayState(env);
        break;
      }
      case kIdle:
        idle_ = known && *static_cast<int*>(change.data);
        KeepReceiving();
        break;
      case kTracks: {
        if (!known) break;
        Napi::Object fields = Napi::Object::New(env);
        fields["tracks"] = TrackList(env, *static_cast<mpv::Node*>(change.data));
        Emit(env, "tracks", fields);
        break;
      }
    }
  }

  void AskPosition() {
    if (!running_ || positionAsked_) return;
    positionAsked_ = api_->get_property_async(handle_, kPosition, "time-pos", mpv::kDouble) >= 0;
  }

  void EmitPlayState(Napi::Env env) { Emit(env, paused_ ? "paused" : "playing"); }

  void EmitProgress(Napi::Env env, double position) {
    position_ = position;
    Napi::Object fields = Napi::Object::New(env);
    fields["currentTime"] = Napi::Number::New(env, position_);
    fields["duration"] = std::isfinite(duration_) ? Napi::Number::New(env, duration_) : env.Null();
    Emit(env, "progress", fields);
  }

  // Returns why a file has ended too early, or null if it has ended normally.
  const char* FailureOf(const mpv::EventEndFile& end) const {
    if (end.reason == mpv::kError) return api_->error_string(end.error);
    if (end.reason == mpv::kRedirect) return "The playlist is empty";
    // If `hungUp_` is false, libmpv has stopped by itself, because the playlist contains itself.
    if (end.reason == mpv::kStop && !hungUp_) return "The playlist leads back to itself";
    const bool cutOff = end.reason == mpv::kEof && duration_ - position_ > kCutOffSeconds;
    return cutOff ? "The stream ended before its end" : nullptr;
  }

  void EmitEnd(Napi::Env env, const mpv::EventEndFile& end) {
    started_ = false;
    if (loopGuard_.found()) return;
    if (end.reason == mpv::kRedirect && end.new_entries > 0) {
      if (loopGuard_.NotePlaylist()) GiveUp(env);
      return;
    }
    const char* failure = FailureOf(end);
    const char* reason = failure ? "error" : end.reason == mpv::kEof || hungUp_ ? "eof" : "stopped";
    // After a seek to the end, no other event reports the last position.
    if (end.reason == mpv::kEof && !failure && std::isfinite(duration_)) EmitProgress(env, duration_);
    EmitEnded(env, reason, failure);
  }

  void GiveUp(Napi::Env env) {
    Command("stop");
    EmitEnded(env, "error", "The stream would never show a picture");
  }

  void EmitEnded(Napi::Env env, const char* reason, const char* failure) {
    if (failure) {
      Napi::Object fields = Napi::Object::New(env);
      fields["message"] = Napi::String::New(env, failure);
      Emit(env, "error", fields);
    }
    Napi::Object fields = Napi::Object::New(env);
    fields["reason"] = Napi::String::New(env, reason);
    Emit(env, "ended", fields);
  }

  void Emit(Napi::Env env, const char* type) { Emit(env, type, Napi::Object::New(env)); }

  void Emit(Napi::Env env, const char* type, Napi::Object event) {
    if (!running_) return;
    event["type"] = Napi::String::New(env, type);
    callback_.Call({event});
    if (env.IsExceptionPending()) {
      // Node reports the error as an uncaught exception, and the next events still arrive.
      napi_fatal_exception(env, env.GetAndClearPendingException().Value());
    }
  }

  const mpv::Api* api_ = nullptr;
  std::unique_ptr<Engine> engine_;
  // Belongs to `engine_`. Null once the player is destroyed.
  mpv::Handle* handle_ = nullptr;
  Napi::FunctionReference callback_;
  Wakeup wakeup_;
  std::atomic<bool> woken_{false};
  // True from a successful start until the player begins to close. Events are handled only in this time.
  bool running_ = false;

  std::string subtitleUrl_;
  // True if the stream is a live channel, not a recorded programme from its archive.
  bool onAir_ = false;
  // True while there is a picture and its position is known. False while a file opens and during a seek.
  bool started_ = false;
  // True from a seek until its first picture or its refusal. Positions that arrive until then are older.
  bool sought_ = false;
  bool positionAsked_ = false;
  bool paused_ = false;
  bool buffering_ = false;
  // The last known position, or the target of the current seek.
  double position_ = 0;
  double duration_ = NAN;
  LoopGuard loopGuard_;
  // The path of a recording that was asked for before there was a picture. Otherwise empty.
  std::string waitingRecording_;
  bool recording_ = false;
  // True while libmpv receives nothing, because its cache is full or the stream is over.
  bool idle_ = false;
  // True if the server has closed the connection of a channel that is being recorded.
  bool hungUp_ = false;
  // Set when a recording ends: true if it has failed. Empty again once "recording-closed" was sent.
  std::optional<bool> recordingFailed_;
};

Napi::Object Init(Napi::Env env, Napi::Object exports) {
  exports["MpvPlayer"] = MpvPlayer::Define(env);
  exports["preload"] = Napi::Function::New(env, &Preload::Begin);
  return exports;
}

}  // namespace

NODE_API_MODULE(qelvo_mpv, Init)
