// For a plane around the city map: an island, shallow water along its shore, and the sea.
uniform vec4 _Area;  // the island's middle, x and z, and half of its size
uniform float _Round;
uniform vec4 _Land;
uniform vec4 _Shallows;
uniform float _Width;  // of the shallows

void Shape(inout vec3 position, inout vec3 normal) {}

void Paint(vec3 position, inout vec4 color, inout vec3 glow) {
  vec2 bays = vec2(sin(position.z / 61.0) + sin(position.z / 23.0) / 3.0, sin(position.x / 71.0));
  vec2 beyond = abs(position.xz + 7.0 * bays - _Area.xy) - _Area.zw + _Round;
  float away = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - _Round;
  vec4 seen = ontoPicture * vec4(position, 1.0);
  vec2 up = vec2(ontoPicture[0].y, ontoPicture[2].y) -
            seen.y / seen.w * vec2(ontoPicture[0].w, ontoPicture[2].w);
  float soft = 0.0025 * seen.w / length(up);  // about a pixel
  vec3 water = mix(_Shallows.rgb, color.rgb, clamp((away - _Width) / soft + 0.5, 0.0, 1.0));
  glow = mix(_Land.rgb, water, clamp(away / soft + 0.5, 0.0, 1.0));
  color.rgb = vec3(0);
}
