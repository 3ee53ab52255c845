uniform float _Time;
uniform vec4 _Places[4];
const float kShares[3] = float[3](0.25, 0.5, 0.25);

float Hills(vec2 place) {
  float height = 0.0, share = 0.5;
  for (int i = 0; i < 5; ++i) {
    height += share * sin(dot(place, vec2(12.9, 78.2)));
    place *= 2.0;
    share *= 0.5;
  }
  return height;
}

#ifdef _WIND
void Shape(inout vec3 position, inout vec3 normal) { position.x += sin(_Time); }
#else
void Shape(inout vec3 position, inout vec3 normal) {}
#endif

void Paint(vec3 position, inout vec4 color, inout vec3 glow) {
  float a[4], b = 1.0;  // "b" /* goes on */
  int i = 0;
  while (i < 4) a[i++] = b;
  do { b += a[i - 1]; } while (--i > 0);
  for (;;) if (b > 2.0) break; else b += 1.0;
  for (int x = 0; x < 3; ++x) for (int y = 0; y < 3; ++y) b += kShares[x] * kShares[y];
  if (b > 1.0) { glow = vec3(Hills(position.xz)); }
#if defined(_RED) && __VERSION__ >= 300
  else if (b < 0.5) glow = vec3(1, 0, 0);
#endif
  else glow = vec3(0, 1, 0);
  switch (i) { case 0: color.a = 1.0; break; default: color.r = inverse(mat2(b))[0].x; }
}
