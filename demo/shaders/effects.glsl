What works on whole pictures: each draws _MainTex over the target.

shader "Hidden/PostEffect/GaussBlur" blend=off _Offset=0.01
uniform float _Offset;
void main() {  // nine taps on a circle, wide as the picture times _Offset; three rounds of it look like a bell
  vec2 shape = vec2(1.0, float(textureSize(_MainTex, 0).x) / float(textureSize(_MainTex, 0).y));
  vec4 sum = texture(_MainTex, uv.xy) * 2.0;
  for (int i = 0; i < 8; i++) {
    float angle = float(i) * 0.7853982;
    sum += texture(_MainTex, uv.xy + vec2(cos(angle), sin(angle)) * shape * _Offset);
  }
  result = sum / 10.0;
}

shader "Hidden/PostEffect/RadialBlur" blend=off _Level=50 _Range=0.1 _CenterX=0.5 _CenterY=0.5
uniform float _Level, _Range, _CenterX, _CenterY;
void main() {  // smears away from the centre, more the further out
  const int kTaps = 12;
  vec2 way = (vec2(_CenterX, _CenterY) - uv.xy) * _Level * 0.01;
  float strength = smoothstep(_Range, _Range + 0.5, length(way));
  vec3 sum = vec3(0.0);
  for (int i = 0; i < kTaps; i++) sum += texture(_MainTex, uv.xy + way * strength * float(i) * 0.02).rgb;
  result = vec4(sum / float(kTaps), 1.0);
}

shader "Hidden/PostEffect/inversion" blend=off _InversionPower=1 _InversionColor=1,1,1,1 _GrayAmount=0
uniform float _InversionPower, _GrayAmount;
uniform vec4 _InversionColor;
void main() {
  vec4 c = texture(_MainTex, uv.xy);
  vec3 inverted = mix(c.rgb, _InversionColor.rgb - c.rgb, _InversionPower);
  result = vec4(mix(inverted, vec3(dot(inverted, vec3(0.299, 0.587, 0.114))), _GrayAmount), c.a);
}

shader "Hidden/PostEffect/Reverse" blend=off
void main() { result = texture(_MainTex, vec2(uv.x, 1.0 - uv.y)); }

shader "Hidden/PostEffect/ShadeDrawShader" blend=off _fade=0.5 _sharpness=0.4 _offsetX=0 _offsetY=0 _height=5 _width=2 _ellipse=5 _brightness=1.3 _saturation=1 _isShadeByTex=0
uniform float _fade, _sharpness, _offsetX, _offsetY, _height, _width, _ellipse, _brightness, _saturation, _isShadeByTex;
uniform sampler2D _ShadeTex;
void main() {  // darkens towards the edges, along an oval that _width and _height make wider than the picture
  vec3 c = texture(_MainTex, uv.xy).rgb * _brightness;
  c = mix(vec3(dot(c, vec3(0.299, 0.587, 0.114))), c, _saturation);
  vec2 away = abs(uv.xy - 0.5 - vec2(_offsetX, _offsetY)) * 2.0;
  float power = max(_ellipse * 0.5, 0.1);
  float edge = pow(pow(away.x, power * 4.0 / max(_width, 0.1)) + pow(away.y, power * 10.0 / max(_height, 0.1)), 1.0 / power);
  float shade = _isShadeByTex > 0.5 ? texture(_ShadeTex, uv.xy).a : smoothstep(1.0 - _sharpness, 1.0 + _sharpness, edge);
  result = vec4(c * (1.0 - shade * _fade), 1.0);
}

shader "Custom/Other/DarkOcclusion" _Lum=1
#ifdef VERTEX
void main() {  // stays visible where the near plane lies further away
  Standard(aPosition);
  gl_Position.z = max(gl_Position.z, -gl_Position.w);
}
#else
uniform float _Lum;
void main() { result = vec4(0.0, 0.0, 0.0, (1.0 - _Lum) * texture(_MainTex, uv.xy).a); }
#endif

shader "Custom/NoLight/Unlit - TextureClip##" blend=off
void main() { result = vec4(texture(_MainTex, uv.xy).rgb, 1.0); }

shader "Hidden/GlowMask" _BloomFactor=1
uniform float _BloomFactor;
void main() { result = vec4(vec3(_BloomFactor), texture(_MainTex, uv.xy).a); }

shader "Hidden/PostEffect/Bloom" blend=off _Threshold=0.6 _Intensity=0.8 _SampleScale=1 _PrefilterOffs=0 _Reversal=0 _BaseIntensity=0
uniform float _Threshold, _PrefilterOffs, _SampleScale, _Intensity, _Reversal, _BaseIntensity;
uniform vec4 _Curve;
uniform sampler2D _BaseTex, _BloomCtrlTexture;  // the mask is white where objects glow
vec3 At(float x, float y) { return texture(_MainTex, uv.xy + vec2(x, y) / vec2(textureSize(_MainTex, 0))).rgb; }
vec3 Box(float size) { return (At(-size, -size) + At(size, -size) + At(-size, size) + At(size, size)) / 4.0; }
vec3 Star(float size) {  // rounder and wider: no two taps share a row or a column
  vec2 tap = vec2(0.9, 0.3) * size;
  return (At(tap.x, tap.y) + At(-tap.y, tap.x) + At(-tap.x, -tap.y) + At(tap.y, -tap.x)) / 4.0;
}
vec4 Calm(float x, float y) {  // bright texels count less
  vec3 c = At(x, y);
  return vec4(c, 1.0) / (1.0 + max(c.r, max(c.g, c.b)));
}
void main() {
#if PASS < 2  // only what is bright; pass 1 drops single bright texels, which would flicker
  vec2 at = uv.xy + _PrefilterOffs / vec2(textureSize(_MainTex, 0));
  vec3 c = texture(_MainTex, at).rgb;
#if PASS == 1
  c = min(c, (At(1.0, 0.5) + At(-1.0, -0.5)) * 0.75);
#endif
  if (!all(lessThan(c, vec3(60000.0)))) c = vec3(0.0);  // NaN would spread over the picture
  float bright = max(c.r, max(c.g, c.b)), soft = clamp(bright - _Curve.x, 0.0, _Curve.y);
  vec3 mask = texture(_BloomCtrlTexture, uv.xy).rgb;
  mask = mix(max(mask, vec3(_BaseIntensity)), 1.0 - mask, _Reversal);
  result = vec4(c * max(soft * soft * _Curve.z, bright - _Threshold) / max(bright, 0.00001) * mask, 1.0);
#elif PASS == 3  // half the size, without sparks that come and go
  vec4 sum = Calm(-1.0, -1.0) + Calm(1.0, -1.0) + Calm(-1.0, 1.0) + Calm(1.0, 1.0);
  result = vec4(sum.rgb / sum.a, 1.0);
#elif PASS < 5  // half the size
  result = vec4(Box(1.0), 1.0);
#else
#if PASS == 6 || PASS == 8
  vec3 glow = Star(_SampleScale);
#else
  vec3 glow = Box(_SampleScale * 0.5);
#endif
#if PASS > 6  // adds the glow to the picture itself,
  glow *= _Intensity;
#endif  // else to the next larger level
  result = vec4(texture(_BaseTex, uv.xy).rgb + glow, 1.0);
#endif
}

shader "Effects/Stretched" depth=test _Color=1,1,1,1 _MainTexTling=1,1,1,0
uniform vec4 _Color, _MainTexTling;  // how often the picture fits in across and up, each with a shift
void main() {
  result = texture(_MainTex, uv.xy * _MainTexTling.xz + _MainTexTling.yw) * color * _Color;
  result.rgb = Fogged(result.rgb);
}

shader "Effects/FramesOnce" _Columns=4 _Rows=4 _Speed=24 _AlphaIndex=1
uniform float _Columns, _Rows, _Speed;  // a sheet in reading order, and its pictures a second
uniform float _CustomTime, _Index, _AlphaIndex;  // start time, first picture, opacity
void main() {
  float index = _Index + floor(max(_Time.y - _CustomTime, 0.0) * _Speed);
  if (index >= _Columns * _Rows) discard;
  vec2 cell = vec2(mod(index, _Columns), _Rows - 1.0 - floor(index / _Columns));
  result = texture(_MainTex, (cell + uv.xy) / vec2(_Columns, _Rows)) * color;
  result.a *= _AlphaIndex;
}
