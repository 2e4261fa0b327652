// What mac.mm uses of Cocoa and GNUstep's headers lack.
#import <Cocoa/Cocoa.h>

enum { NSOpenGLPFAAllowOfflineRenderers = 96, NSOpenGLPFAOpenGLProfile = 99, NSOpenGLProfileVersion3_2Core = 0x3200 };

@interface NSView (NewerCocoa)
- (void)setWantsBestResolutionOpenGLSurface:(BOOL)wanted;
@end
