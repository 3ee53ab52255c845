// What the system's sound libraries keep for themselves, or forget when a server goes away.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libSDL2\nleak:libpulse\n";
}
