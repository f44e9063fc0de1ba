// Counts this thread's allocations. Include this file only once in a program: it replaces new and delete.
#pragma once
#include <cstdlib>
#include <new>

inline thread_local size_t allocations = 0;  // since the thread started

#pragma GCC diagnostic ignored "-Wmismatched-new-delete"  // new and delete are both replaced here
void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
