void f(float x) { do } while (x) void g(float y) { for (;;) if (y > 1.0) y += 1.0; else f(y); }
