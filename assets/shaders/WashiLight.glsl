// For surfaces: paper that glows in a pattern, as a WashiLightController says.
uniform vec4 _World_U;
uniform vec4 _World_V;
uniform vec4 _TilingOffset;
uniform sampler2D _Texture;
uniform float _Texture_Channel;
uniform float _Intensity;

void Shape(inout vec3 position, inout vec3 normal) {}

void Paint(vec3 position, inout vec4 color, inout vec3 glow) {
  vec2 onWall = vec2(dot(position, _World_U.xyz), dot(position, _World_V.xyz));
  vec4 pattern = texture(_Texture, (onWall - _TilingOffset.zw) / _TilingOffset.xy);
  glow = color.rgb * pattern[int(_Texture_Channel)] * _Intensity;
}
