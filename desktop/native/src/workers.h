// Slow calls of libmpv. They run on other threads, so that the app's main process doesn't wait for them.
#pragma once

#include <napi.h>

#include <memory>
#include <string>
#include <utility>

#include "engine.h"
#include "mpv_api.h"

// Ends a player. This is slow, because it waits for the player's network and video output.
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

// libmpv needs about 200 other libraries. They are loaded early and in the background, so that the first
// picture doesn't wait for them.
class Preload : public Napi::AsyncWorker {
 public:
  static void Begin(const Napi::CallbackInfo& info) { (new Preload(info.Env(), info[0].ToString()))->Queue(); }

 private:
  Preload(Napi::Env env, std::string path) : Napi::AsyncWorker(env, "qelvo_mpv_preload"), path_(std::move(path)) {}

  void Execute() override {
    // An error is ignored here, because the first player tries again and reports it.
    std::string error;
    mpv::Load(path_, error);
  }

  std::string path_;
};
