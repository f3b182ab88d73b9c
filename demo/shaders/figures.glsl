Figures with bones on a canvas. They are seen through the window _CornerAndSize, in the space of _WordToLocalMatrix.
A band of light can cross it: _SpecuRange is how far it has come, from 0 at the lower left to 1 at the upper right.

shader "UI/Skeleton" _Color=1,1,1,1
uniform vec4 _Color, _SpecuColor, _CornerAndSize;
uniform float _SpecuIntensity, _SpecuRange;
uniform mat4 _WordToLocalMatrix;
void main() {
  Clip();
  vec2 at = local / 512.0 + 0.5;
  if (_CornerAndSize.z > 0.0) {
    at = ((_WordToLocalMatrix * vec4(world, 1.0)).xy - _CornerAndSize.xy) / _CornerAndSize.zw;
    if (at != clamp(at, 0.0, 1.0)) discard;
  }
  result = texture(_MainTex, uv.xy) * color * _Color;
  float light = smoothstep(0.12, 0.0, abs(dot(at, vec2(0.4, 0.6)) - _SpecuRange)) * _SpecuIntensity;
  if (_SpecuRange > 0.0 && _SpecuRange < 1.0) result.rgb += _SpecuColor.rgb * _SpecuColor.a * light * 0.6;
}
