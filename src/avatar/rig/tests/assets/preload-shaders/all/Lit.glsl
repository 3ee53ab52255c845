void Shape(inout vec3 position, inout vec3 normal) {}
void Paint(vec3 position, inout vec4 color, inout vec3 glow) { color.rgb = floor(color.rgb * 4.0) / 4.0; }
