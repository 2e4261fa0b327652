// RTLD_DEEPBIND keeps libmpv from using Electron's reduced FFmpeg, but also from using Electron's allocator.
// The process crashes when one allocator frees the memory of another, so allocator.c passes libmpv's calls on
// to Electron's allocator.
#include <dlfcn.h>
#include <elf.h>
#include <link.h>
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>
#include <cstring>

#include "../platform.h"

namespace platform {

namespace {

// Returns an empty shared library that makes the loader open the libraries `first` and `second`. `model` is
// the ELF header of any other library, and is copied.
std::string LibraryDependingOn(const std::string& first, const std::string& second, const ElfW(Ehdr) & model) {
  struct Image {
    ElfW(Ehdr) header;
    ElfW(Phdr) segments[3];
    ElfW(Dyn) entries[7];
    ElfW(Sym) no_symbol;
  } image{};
  const std::string names = '\0' + first + '\0' + second + '\0';

  image.header = model;
  image.header.e_entry = image.header.e_shoff = image.header.e_shnum = image.header.e_shstrndx = 0;
  image.header.e_phoff = offsetof(Image, segments);
  image.header.e_phnum = std::size(image.segments);

  const auto segment = [](ElfW(Word) type, size_t start, size_t size) {
    ElfW(Phdr) result{};
    result.p_type = type;
    result.p_flags = PF_R | PF_W;
    result.p_offset = result.p_vaddr = start;
    result.p_filesz = result.p_memsz = size;
    result.p_align = type == PT_LOAD ? getpagesize() : alignof(Image);
    return result;
  };
  image.segments[0] = segment(PT_LOAD, 0, sizeof(image) + names.size());
  image.segments[1] = segment(PT_DYNAMIC, offsetof(Image, entries), sizeof(image.entries));
  // Without PT_GNU_STACK the loader would make the stacks executable.
  image.segments[2] = segment(PT_GNU_STACK, 0, 0);

  const ElfW(Dyn) entries[] = {{DT_NEEDED, {1}},
                               {DT_NEEDED, {first.size() + 2}},
                               {DT_STRTAB, {sizeof(image)}},
                               {DT_STRSZ, {names.size()}},
                               {DT_SYMTAB, {offsetof(Image, no_symbol)}},
                               {DT_SYMENT, {sizeof(image.no_symbol)}},
                               {DT_NULL, {0}}};
  static_assert(sizeof(entries) == sizeof(image.entries));
  std::memcpy(image.entries, entries, sizeof(entries));
  return std::string(reinterpret_cast<const char*>(&image), sizeof(image)) + names;
}

void* Open(const std::string& path, int flags, std::string& error) {
  void* library = dlopen(path.c_str(), RTLD_NOW | flags);
  if (!library) error = dlerror();
  return library;
}

void* OpenFromMemory(const std::string& image, int flags, std::string& error) {
  const int file = memfd_create("qelvo_mpv", MFD_CLOEXEC);
  const bool written = file >= 0 && write(file, image.data(), image.size()) == static_cast<ssize_t>(image.size());
  if (!written) error = std::strerror(errno);
  void* library = written ? Open("/proc/self/fd/" + std::to_string(file), flags, error) : nullptr;
  // The file of a loaded library stays open. The loader knows the library by this path, and after closing,
  // another library could get the same path.
  if (!library && file >= 0) close(file);
  return library;
}

}  // namespace

void* OpenLibrary(const std::string& path, std::string& error) {
  // With this limit, the memory of video pictures goes back to the system as soon as it is freed. By default
  // the C library would keep it, and more with each player.
  mallopt(M_MMAP_THRESHOLD, 128 * 1024);

  Dl_info module;
  dladdr(reinterpret_cast<void*>(&Open), &module);
  const std::string modulePath = module.dli_fname;
  const std::string allocator = modulePath.substr(0, modulePath.rfind('/')) + "/qelvo_allocator.node";
  // First the allocator is opened alone and without RTLD_DEEPBIND, so that it finds the process's `malloc`.
  if (!Open(allocator, RTLD_LOCAL, error)) return nullptr;
  const auto& header = *static_cast<const ElfW(Ehdr)*>(module.dli_fbase);
  return OpenFromMemory(LibraryDependingOn(allocator, path, header), RTLD_DEEPBIND, error);
}

void* FindSymbol(void* library, const char* name) { return dlsym(library, name); }

}  // namespace platform
