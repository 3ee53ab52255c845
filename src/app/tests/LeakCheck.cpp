// The whole program has threads of graphics and video libraries. One that ends while the check for
// leaks reads its memory makes that crash. Each module's own tests look for leaks.
extern "C" int __lsan_is_turned_off() {
  return 1;
}
