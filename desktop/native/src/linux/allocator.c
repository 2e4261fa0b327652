// A library that passes every allocation on to the process's own allocator. library.cc tells why.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <stddef.h>

#define PASS_ON(Result, name, parameters, arguments)                                                  \
  static Result(*process_##name) parameters;                                                          \
  __attribute__((constructor)) static void find_##name(void) { process_##name = dlsym(RTLD_DEFAULT, #name); } \
  __attribute__((visibility("default"))) Result name parameters { return process_##name arguments; }

PASS_ON(void*, malloc, (size_t size), (size))
PASS_ON(void, free, (void* block), (block))
PASS_ON(void*, calloc, (size_t count, size_t size), (count, size))
PASS_ON(void*, realloc, (void* block, size_t size), (block, size))
PASS_ON(int, posix_memalign, (void** block, size_t alignment, size_t size), (block, alignment, size))
PASS_ON(void*, aligned_alloc, (size_t alignment, size_t size), (alignment, size))
PASS_ON(void*, memalign, (size_t alignment, size_t size), (alignment, size))
PASS_ON(size_t, malloc_usable_size, (void* block), (block))
