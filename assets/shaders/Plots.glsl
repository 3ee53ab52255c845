// For the land on the city map: squares with rounded corners, and ground between them.
uniform vec4 _Ground;
uniform float _Size;  // of a plot in the world
uniform float _Gap;   // between two, a share of that
uniform float _Round;

void Shape(inout vec3 position, inout vec3 normal) {}

void Paint(vec3 position, inout vec4 color, inout vec3 glow) {
  vec4 seen = ontoPicture * vec4(position, 1.0);
  vec2 up = vec2(ontoPicture[0].y, ontoPicture[2].y) -
            seen.y / seen.w * vec2(ontoPicture[0].w, ontoPicture[2].w);
  float soft = 0.0025 * seen.w / length(up) / _Size;  // a pixel
  vec2 beyond = abs(fract(position.xz / _Size) - 0.5) - (0.5 - _Gap / 2.0 - _Round);
  float away = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - _Round;
  glow = mix(color.rgb, _Ground.rgb, clamp(away / soft + 0.5, 0.0, 1.0));
  color.rgb = vec3(0);
}
