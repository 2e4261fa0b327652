// What takes libmpv too long for the host's event loop.
#pragma once

#include <napi.h>

#include <memory>
#include <string>
#include <utility>

#include "engine.h"
#include "mpv_api.h"

// Ending a player waits for its network and video output, so it happens off the host's event loop.
class Teardown : public Napi::AsyncWorker {
 public:
  Teardown(Napi::Env env, std::unique_ptr<Engine> engine)
      : Napi::AsyncWorker(env, "qelvo_mpv_teardown"),
        done(Napi::Promise::Deferred::New(env)),
        engine_(std::move(engine)) {}

  void Execute() override { engine_->End(); }
  void OnOK() override {
    engine_.reset();
    done.Resolve(Env().Undefined());
  }

  Napi::Promise::Deferred done;

 private:
  std::unique_ptr<Engine> engine_;
};

// libmpv brings some 200 libraries along. Loaded ahead and off the host's event loop, they don't hold up the
// first picture.
class Preload : public Napi::AsyncWorker {
 public:
  static void Begin(const Napi::CallbackInfo& info) { (new Preload(info.Env(), info[0].ToString()))->Queue(); }

 private:
  Preload(Napi::Env env, std::string path) : Napi::AsyncWorker(env, "qelvo_mpv_preload"), path_(std::move(path)) {}

  void Execute() override {
    // The first player tries again, and tells of the failure.
    std::string error;
    mpv::Load(path_, error);
  }

  std::string path_;
};
