{
  "targets": [
    {
      "target_name": "qelvo_mpv",
      "sources": ["src/engine.cc", "src/mpv_api.cc", "src/player.cc", "src/renderer.cc"],
      "include_dirs": ["<!(node -p \"require('node-addon-api').include_dir\")"],
      "defines": ["NAPI_VERSION=8", "NODE_ADDON_API_DISABLE_CPP_EXCEPTIONS"],
      "cflags_cc": ["-std=c++17", "-Wall", "-Wextra"],
      "conditions": [
        ["OS=='linux'", { "sources": ["src/linux/library.cc", "src/linux/surface.cc"], "libraries": ["-ldl"] }],
        ["OS=='win'", { "sources": ["src/windows.cc"], "libraries": ["user32.lib"] }],
        ["OS=='mac'", {
          "sources": ["src/mac.mm"],
          "libraries": ["-framework Cocoa"],
          "xcode_settings": { "CLANG_CXX_LANGUAGE_STANDARD": "c++17", "MACOSX_DEPLOYMENT_TARGET": "11.0" }
        }]
      ]
    }
  ],
  "conditions": [
    ["OS=='linux'", {
      "targets": [{ "target_name": "qelvo_allocator", "sources": ["src/linux/allocator.c"], "libraries": ["-ldl"] }]
    }]
  ]
}
