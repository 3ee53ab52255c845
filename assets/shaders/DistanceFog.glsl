// Over the whole picture: what is further from the eye fades, and is gone at the end of the view.
uniform vec4 _FrustumCorners[4];

const vec3 kFog = vec3(0.80, 0.87, 0.92);

vec4 Paint(vec2 place) {
  vec3 lower = mix(_FrustumCorners[0].xyz, _FrustumCorners[1].xyz, place.x);
  vec3 upper = mix(_FrustumCorners[2].xyz, _FrustumCorners[3].xyz, place.x);
  float share = distance(PositionAt(place), eye.xyz) / length(mix(lower, upper, place.y));
  return vec4(mix(ColorAt(place).rgb, kFog, min(share, 1.0)), 1.0);
}
