// The part of libmpv's client interface that the player uses. Declared here, and looked up in the
// library when it is loaded, so that building the module needs no libmpv.
#pragma once

#include <cstdint>
#include <string>

namespace mpv {

struct Handle;

enum Format : int { kNone = 0, kString = 1, kFlag = 3, kInt64 = 4, kDouble = 5, kNode = 6, kArray = 7, kMap = 8 };

enum EventId : int {
  kNoEvent = 0,
  kLogMessage = 2,
  kGetPropertyReply = 3,
  kCommandReply = 5,
  kStartFile = 6,
  kEndFile = 7,
  kFileLoaded = 8,
  kSeek = 20,
  kPlaybackRestart = 21,
  kPropertyChange = 22,
};

// libmpv's log level for warnings. Lower levels are more serious.
constexpr int kWarningLevel = 30;

enum EndReason : int { kEof = 0, kStop = 2, kQuit = 3, kError = 4, kRedirect = 5 };

struct NodeList;

struct Node {
  union {
    char* string;
    int flag;
    int64_t int64;
    double number;
    NodeList* list;
  } u;
  int format;
};

struct NodeList {
  int num;
  Node* values;
  char** keys;
};

struct Event {
  int event_id;
  int error;
  uint64_t reply_userdata;
  void* data;
};

struct EventProperty {
  const char* name;
  int format;
  void* data;
};

struct EventLogMessage {
  const char* prefix;
  const char* level;
  const char* text;
  int log_level;
};

struct EventEndFile {
  int reason;
  int error;
  int64_t entry;
  // If `reason` is `kRedirect`, the file was a playlist. These two fields tell which entries it had.
  int64_t first_new_entry;
  int new_entries;
};

struct RenderContext;

enum RenderParameterType : int { kEndOfParameters = 0, kApiType, kOpenGlFunctions, kOpenGlTarget, kFlipY };

struct RenderParameter {
  RenderParameterType type;
  void* data;
};

struct OpenGlFunctions {
  void* (*find)(void* data, const char* name);
  void* data;
};

struct OpenGlTarget {
  int framebuffer, width, height, format;
};

struct Api {
  Handle* (*create)();
  int (*initialize)(Handle*);
  void (*terminate_destroy)(Handle*);
  int (*set_option_string)(Handle*, const char* name, const char* value);
  int (*set_property_async)(Handle*, uint64_t id, const char* name, int format, void* data);
  int (*get_property_async)(Handle*, uint64_t id, const char* name, int format);
  int (*observe_property)(Handle*, uint64_t id, const char* name, int format);
  int (*command_async)(Handle*, uint64_t id, const char** arguments);
  void (*abort_async_command)(Handle*, uint64_t id);
  int (*request_log_messages)(Handle*, const char* level);
  Event* (*wait_event)(Handle*, double timeout);
  void (*set_wakeup_callback)(Handle*, void (*callback)(void*), void* data);
  const char* (*error_string)(int error);
  int (*render_context_create)(RenderContext**, Handle*, RenderParameter*);
  void (*render_context_set_update_callback)(RenderContext*, void (*callback)(void*), void* data);
  int (*render_context_render)(RenderContext*, RenderParameter*);
  void (*render_context_free)(RenderContext*);
};

// Loads libmpv once for the life of the process. Any thread may call this. Returns null and sets `error` on a
// failure.
const Api* Load(const std::string& path, std::string& error);

}  // namespace mpv
