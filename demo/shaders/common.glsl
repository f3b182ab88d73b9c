Shaders that the device, interfaces and simple scenes use. Each begins with its name, its state and its defaults;
the rest is GLSL ES 3.00 behind the common beginning, which gives uv, uv1, color, world, normal and local.

shader "Hidden/Copy" blend=off
void main() { result = texture(_MainTex, uv.xy); }

shader "Hidden/Depth" depth=write
void main() {}  // for shadows, which need only the depth

shader "UI/Default" _Color=1,1,1,1 _Gray=0
uniform vec4 _Color;
uniform float _Gray;
void main() {
  Clip();
  result = texture(_MainTex, uv.xy) * color * _Color;
  vec3 gray = vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114)));
#ifdef GRAY
  result.rgb = gray;
#else
  result.rgb = mix(result.rgb, gray, _Gray);
#endif
#ifdef MASK
  if (result.a < 0.01) discard;
#endif
}

shader "UI/AlphaMask" _Color=1,1,1,1 _MaskTex_ST=1,1,0,0
uniform vec4 _Color, _MaskTex_ST;
uniform float _Main_Rotation, _Main_Scale;
uniform float _Rotation, _MaskScale, _Mask_Rotation, _Mask_Scale;  // Image sets the first two, RawImage the others
uniform sampler2D _MaskTex;
vec2 AboutCenter(vec2 at, float degrees, float growth) {
  float s = sin(radians(degrees)), c = cos(radians(degrees));
  return mat2(c, -s, s, c) * (at - 0.5) / max(1.0 + growth, 0.0001) + 0.5;
}
void main() {
  Clip();
  vec2 plain = (uv.xy - _MainTex_ST.zw) / _MainTex_ST.xy;
  vec2 masked = AboutCenter(plain, _Rotation + _Mask_Rotation, _MaskScale + _Mask_Scale);
  result = texture(_MainTex, AboutCenter(uv.xy, _Main_Rotation, _Main_Scale)) * color * _Color;
  result.a *= texture(_MaskTex, masked * _MaskTex_ST.xy + _MaskTex_ST.zw).a;
}

shader "UI/Faces"
uniform sampler2D _EmojiTex;
void main() {  // only faces have second coordinates
  Clip();
  result = mix(texture(_MainTex, uv.xy), texture(_EmojiTex, uv1.xy), uv1.x > 0.0 ? 1.0 : 0.0) * color;
}

shader "UI/SpriteTiled" _Column=1
uniform vec4 _uvRect[50], _OffSetData[50];  // of each cell: its sprite's corners; x and y move it, in cells
uniform float _Column;
void main() {
  Clip();
  int cell = clamp(int(floor(uv.y) * _Column + floor(uv.x)), 0, 49);
  vec2 at = fract(uv.xy) - _OffSetData[cell].xy;
  result = texture(_MainTex, mix(_uvRect[cell].xy, _uvRect[cell].zw, at)) * color;
  if (at != clamp(at, 0.0, 1.0)) result.a = 0.0;
}

shader "Sprites/Default" _Color=1,1,1,1
uniform vec4 _Color, _ClipRect;
void main() {
#ifdef UIMASKCLIP_ON
  if (any(lessThan(world.xy, _ClipRect.xy)) || any(greaterThan(world.xy, _ClipRect.zw))) discard;
#endif
  result = texture(_MainTex, uv.xy) * color * _Color;
  result.rgb = Fogged(result.rgb);
}
