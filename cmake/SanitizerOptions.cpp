// What the sanitizers ask the program for when it starts. Part of every sanitized test, and of the fuzzer.

// "handle_abort": an abort shows its stack. "intercept_tls_get_addr": the runtime guesses where a loaded
// library's thread-local variables lie, and when their address happens to resemble the layout of an old C
// library, one run in some hundred, the search for leaks crashes. It finds them without that.
extern "C" const char* __asan_default_options() { return "handle_abort=1:intercept_tls_get_addr=0"; }

// Fontconfig refers to some of its memory by offsets, which the search for leaks can't follow; D-Bus keeps
// some until the process ends, once a real window is open.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1.so\nleak:libfontconfig.so\n"; }

extern "C" const char* __ubsan_default_options() { return "print_stacktrace=1"; }
