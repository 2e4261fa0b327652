{
  "targets": [
    {
      "target_name": "qelvo_mpv",
      "sources": ["src/mpv_api.cc", "src/player.cc"],
      "include_dirs": ["<!(node -p \"require('node-addon-api').include_dir\")"],
      "defines": ["NAPI_VERSION=8", "NODE_ADDON_API_DISABLE_CPP_EXCEPTIONS"],
      "cflags_cc": ["-std=c++17", "-Wall", "-Wextra"],
      "conditions": [
        ["OS=='linux'", { "sources": ["src/platform_linux.cc"], "libraries": ["-ldl"] }],
        ["OS=='win'", { "sources": ["src/platform_other.cc"], "libraries": ["user32.lib"] }],
        ["OS=='mac'", {
          "sources": ["src/platform_other.cc"],
          "libraries": ["-framework Cocoa"],
          "xcode_settings": {
            "CLANG_CXX_LANGUAGE_STANDARD": "c++17",
            "MACOSX_DEPLOYMENT_TARGET": "11.0",
            "OTHER_CPLUSPLUSFLAGS": ["-x", "objective-c++"]
          }
        }]
      ]
    }
  ]
}
