// On macOS libmpv can't draw into a view of the app, so `Renderer` does. This file is compiled without
// automatic reference counting, so objects are retained and released by hand.
#define GL_SILENCE_DEPRECATION
#import <Cocoa/Cocoa.h>
#include <dlfcn.h>

#include <cstring>

#include "platform.h"

namespace platform {

namespace {

NSOpenGLContext* NewContext() {
  NSOpenGLPixelFormatAttribute attributes[] = {NSOpenGLPFAOpenGLProfile, NSOpenGLProfileVersion3_2Core,
                                               NSOpenGLPFADoubleBuffer, NSOpenGLPFAAllowOfflineRenderers, {}};
  NSOpenGLPixelFormat* format = [[NSOpenGLPixelFormat alloc] initWithAttributes:attributes];
  NSOpenGLContext* context = format ? [[NSOpenGLContext alloc] initWithFormat:format shareContext:nil] : nil;
  [format release];
  return context;
}

class ChildView : public Surface, public Canvas {
 public:
  ChildView(NSView* parent, NSOpenGLContext* context)
      : parent_([parent retain]), view_([[NSView alloc] initWithFrame:NSMakeRect(0, 0, 1, 1)]), context_(context) {
    [view_ setWantsBestResolutionOpenGLSurface:YES];
    [parent_ addSubview:view_];
    // The view must still be visible here, because a hidden view gives the context nothing to draw on.
    [context_ setView:view_];
    [view_ setHidden:YES];
  }
  ~ChildView() override {
    [context_ clearDrawable];
    [context_ release];
    [view_ removeFromSuperview];
    [view_ release];
    [parent_ release];
  }

  Options VideoOptions() const override { return {{"hwdec", "auto-safe"}}; }
  Canvas* GetCanvas() override { return this; }

  // Cocoa and Electron use the same units, but Cocoa measures from the lower edge unless the view is flipped.
  bool SetBounds(const Bounds& b) override {
    const CGFloat y = [parent_ isFlipped] ? b.y : [parent_ bounds].size.height - b.y - b.height;
    [view_ setFrame:NSMakeRect(b.x, y, b.width, b.height)];
    return Follow();
  }

  bool SetVisible(bool visible) override {
    [view_ setHidden:!visible];
    return Follow();
  }

  void* FindFunction(const char* name) override {
    // Searches only the system's OpenGL, because Electron's own OpenGL has the same function names.
    static void* const library = dlopen("/System/Library/Frameworks/OpenGL.framework/OpenGL", RTLD_LAZY);
    return dlsym(library, name);
  }
  void Enter() override {
    @autoreleasepool {
      [context_ makeCurrentContext];
    }
  }
  void Leave() override {
    @autoreleasepool {
      [NSOpenGLContext clearCurrentContext];
    }
  }
  void Present() override {
    @autoreleasepool {
      [context_ flushBuffer];
    }
  }

 private:
  // Tells the context that its view has changed. Returns whether the view is still in its window.
  bool Follow() {
    [context_ update];
    return [view_ superview] == parent_;
  }

  NSView* parent_;
  NSView* view_;
  NSOpenGLContext* context_;
};

}  // namespace

void* OpenLibrary(const std::string& path, std::string& error) {
  void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (!library) error = dlerror();
  return library;
}

void* FindSymbol(void* library, const char* name) { return dlsym(library, name); }

std::unique_ptr<Surface> CreateSurface(const uint8_t* handle, size_t length) {
  NSView* parent = nil;
  if (length < sizeof(parent)) return nullptr;
  std::memcpy(&parent, handle, sizeof(parent));
  NSOpenGLContext* context = parent ? NewContext() : nil;
  if (!context) return nullptr;
  return std::make_unique<ChildView>(parent, context);
}

}  // namespace platform
