// Watches what the libraries get from the system: most don't say that they lacked memory, or crash
// without it.
#include "hv_utils/hvu_helper.h"

#include <cerrno>
#include <cstdlib>
#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

// The sanitizers have functions of their own. Without this, some messages blame the file.
#if defined(LIBC_MALLOC) && !defined(__SANITIZE_ADDRESS__)

extern "C" {

void* __libc_malloc(size_t size);
void* __libc_calloc(size_t count, size_t size);
void* __libc_realloc(void* memory, size_t size);
void* __libc_memalign(size_t alignment, size_t size);

static void* watched(void* memory, double size)
{
    if (!memory && size > 0) HVUtils::tellOfRefusal(size);
    return memory;
}

void* malloc(size_t size) noexcept
{
    return watched(__libc_malloc(size), double(size));
}

void* calloc(size_t count, size_t size) noexcept
{
    return watched(__libc_calloc(count, size), double(count) * double(size));
}

void* realloc(void* memory, size_t size) noexcept
{
    return watched(__libc_realloc(memory, size), double(size));
}

void* memalign(size_t alignment, size_t size) noexcept
{
    return watched(__libc_memalign(alignment, size), double(size));
}

void* aligned_alloc(size_t alignment, size_t size) noexcept
{
    return memalign(alignment, size);
}

int posix_memalign(void** memory, size_t alignment, size_t size) noexcept
{
    void* const found = memalign(alignment, size);
    if (!found) return ENOMEM;
    *memory = found;
    return 0;
}

/// Threads need memory of their own, and Qt would wait without end for one that can't start.
int pthread_create(pthread_t* thread, const pthread_attr_t* attributes, void* (*work)(void*),
                   void* argument) noexcept
{
    static const auto create =
        reinterpret_cast<decltype(&pthread_create)>(dlsym(RTLD_NEXT, "pthread_create"));
    const int error = create(thread, attributes, work, argument);
    if (error == EAGAIN) {
        HVUtils::tellOfRefusal(1);
        _exit(EXIT_FAILURE);
    }
    return error;
}

} // extern "C"

#endif
