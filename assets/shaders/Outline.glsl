// Over the whole picture: lines where a surface ends or has a sharp edge.
uniform vec4 _Color;
uniform float _Width;  // pixels

bool IsEdge(vec2 place, vec2 beside) {
  if (max(beside.x, beside.y) > 1.0) return false;
  bool isSky = DepthAt(place) == 1.0;
  if (isSky || DepthAt(beside) == 1.0) return DepthAt(place) != DepthAt(beside);
  vec3 here = PositionAt(place), normal = NormalAt(place);
  float away = abs(dot(PositionAt(beside) - here, normal));
  return away > 0.01 * distance(here, eye.xyz) || dot(normal, NormalAt(beside)) < 0.7;
}

vec4 Paint(vec2 place) {
  vec2 way = pixel * max(round(_Width), 1.0);
  bool isEdge = IsEdge(place, place + vec2(way.x, 0)) || IsEdge(place, place + vec2(0, way.y));
  return isEdge ? _Color : vec4(0);
}
