// Over the whole picture: fog that is thickest below one height and gone above another.
uniform vec4 _Tint;
uniform vec4 _Height_Range;
uniform float _Density;
uniform float _StartDistance;
uniform float _SunScatteringIntensity;

// How many metres of the thickest fog there are as good as between the lower height and this one.
float FogUpTo(float height) {
  float range = max(_Height_Range.y - _Height_Range.x, 0.001);
  float above = min(height - _Height_Range.x, range);
  return above < 0.0 ? above : above - above * above / (2.0 * range);
}

vec4 Paint(vec2 place) {
  vec3 end = PositionAt(place);
  vec3 way = normalize(end - eye.xyz);
  float through = max(distance(end, eye.xyz) - _StartDistance, 0.0);
  float rise = way.y * through;
  if (abs(rise) < 0.01) rise = 0.01;
  float thickness = (FogUpTo(end.y) - FogUpTo(end.y - rise)) / rise;
  float glare = pow(max(dot(way, toSun.xyz), 0.0), 16.0) * _SunScatteringIntensity * 0.25;
  return vec4(_Tint.rgb * (1.0 + sunColor.rgb * glare), 1.0 - exp(-_Density * thickness * through));
}
