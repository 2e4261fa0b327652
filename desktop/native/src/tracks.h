// Converts libmpv's list of tracks into a JavaScript array.
#pragma once

#include <napi.h>

#include <string>

#include "mpv_api.h"

inline const mpv::Node* Member(const mpv::Node& map, const char* key, int format) {
  if (map.format != mpv::kMap) return nullptr;
  const mpv::NodeList& list = *map.u.list;
  for (int i = 0; i < list.num; i++) {
    if (std::string(list.keys[i]) == key) return list.values[i].format == format ? &list.values[i] : nullptr;
  }
  return nullptr;
}

inline Napi::Value TextMember(Napi::Env env, const mpv::Node& map, const char* key) {
  const mpv::Node* node = Member(map, key, mpv::kString);
  return node ? Napi::String::New(env, node->u.string) : env.Null();
}

inline bool FlagMember(const mpv::Node& map, const char* key) {
  const mpv::Node* node = Member(map, key, mpv::kFlag);
  return node && node->u.flag;
}

inline Napi::Array TrackList(Napi::Env env, const mpv::Node& list) {
  Napi::Array tracks = Napi::Array::New(env);
  if (list.format != mpv::kArray) return tracks;
  for (int i = 0; i < list.u.list->num; i++) {
    const mpv::Node& source = list.u.list->values[i];
    const mpv::Node* id = Member(source, "id", mpv::kInt64);
    const mpv::Node* type = Member(source, "type", mpv::kString);
    if (!id || !type) continue;
    const std::string kind = type->u.string;
    Napi::Object track = Napi::Object::New(env);
    track["id"] = Napi::String::New(env, std::to_string(id->u.int64));
    track["kind"] = Napi::String::New(env, kind == "sub" ? "subtitle" : kind);
    track["title"] = TextMember(env, source, "title");
    track["language"] = TextMember(env, source, "lang");
    track["codec"] = TextMember(env, source, "codec");
    track["selected"] = Napi::Boolean::New(env, FlagMember(source, "selected"));
    track["external"] = Napi::Boolean::New(env, FlagMember(source, "external"));
    tracks[tracks.Length()] = track;
  }
  return tracks;
}
