// What the address sanitizer is told in the tests' build. It looks for this in the program itself, not in a library.

// The sanitizer misjudges the thread-local storage of libraries loaded at run time, as drivers are, and crashes on it
// in the leak check. Traces name functions and lines with a tool that comes with the compiler.
extern "C" const char* __asan_default_options() {
  return "intercept_tls_get_addr=0:external_symbolizer_path=/usr/bin/addr2line";
}

// On a desktop SDL talks to the session's message bus, whose library keeps a table that it never frees.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libdbus-1.so";
}
