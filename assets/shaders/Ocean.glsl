// For surfaces: water in four waves, with ripples around the player. Things float by the same
// formula, see world/simulation/Water.h.
uniform float _Time;
uniform float _WaveFrequency, _WaveFrequencyB, _WaveFrequencyC, _WaveFrequencyD;
uniform float _WaveAmplitude, _WaveAmplitudeB, _WaveAmplitudeC, _WaveAmplitudeD;
uniform float _WaveHeight, _WaveHeightB, _WaveHeightC, _WaveHeightD;
uniform float _WaveCDirectionX, _WaveCDirectionZ, _WaveDDirectionX, _WaveDDirectionZ;
uniform sampler2D _Ripples;
uniform vec4 _PlayerPos;
uniform float _CameraSize, _RippleHeight;

float HeightAt(vec2 place) {
  vec4 along = vec4(place, dot(place, vec2(_WaveCDirectionX, _WaveCDirectionZ)),
                    dot(place, vec2(_WaveDDirectionX, _WaveDDirectionZ)));
  vec4 phase = along * vec4(_WaveAmplitude, _WaveAmplitudeB, _WaveAmplitudeC, _WaveAmplitudeD) +
               _Time * vec4(_WaveFrequency, _WaveFrequencyB, _WaveFrequencyC, _WaveFrequencyD);
  float waves = dot(sin(phase), vec4(_WaveHeight, _WaveHeightB, _WaveHeightC, _WaveHeightD));
  if (_CameraSize <= 0.0) return waves;
  vec2 onRipples = (place - _PlayerPos.xz) / (2.0 * _CameraSize) + 0.5;
  return waves + textureLod(_Ripples, onRipples, 0.0).g * _RippleHeight;
}

void Shape(inout vec3 position, inout vec3 normal) {
  const float kStep = 0.1;
  float height = HeightAt(position.xz);
  normal = vec3(height - HeightAt(position.xz + vec2(kStep, 0)), kStep,
                height - HeightAt(position.xz + vec2(0, kStep)));
  position.y += height;
}

void Paint(vec3 position, inout vec4 color, inout vec3 glow) {}
