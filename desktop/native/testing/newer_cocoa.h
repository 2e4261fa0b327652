// The parts of Cocoa that mac.mm uses and GNUstep's headers lack.
#import <Cocoa/Cocoa.h>

#define NSOpenGLPFAOpenGLProfile NSOpenGLPixelFormatAttribute(99)
#define NSOpenGLProfileVersion3_2Core NSOpenGLPixelFormatAttribute(0x3200)

@interface NSView (NewerCocoa)
- (void)setWantsBestResolutionOpenGLSurface:(BOOL)wanted;
@end
