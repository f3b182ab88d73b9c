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
uniform float _Lum;
void main() { result = vec4(0.0, 0.0, 0.0, (1.0 - _Lum) * texture(_MainTex, uv.xy).a); }

shader "Custom/NoLight/Unlit - TextureClip##" blend=off
void main() { result = vec4(texture(_MainTex, uv.xy).rgb, 1.0); }

shader "Hidden/GlowMask" _BloomFactor=1
uniform float _BloomFactor;
void main() { result = vec4(vec3(_BloomFactor), texture(_MainTex, uv.xy).a); }

shader "Hidden/PostEffect/Bloom" blend=off _Threshold=0.6 _Intensity=0.8 _SampleScale=1 _PrefilterOffs=0 _Reversal=0 _BaseIntensity=0
uniform float _Threshold, _PrefilterOffs, _SampleScale, _Intensity, _Reversal, _BaseIntensity;
uniform vec4 _Curve;
uniform sampler2D _BaseTex, _BloomCtrlTexture;  // the mask is white where objects glow
vec3 Box(float size) {
  vec4 d = vec4(-1, -1, 1, 1) * size / vec2(textureSize(_MainTex, 0)).xyxy;
  return (texture(_MainTex, uv.xy + d.xy).rgb + texture(_MainTex, uv.xy + d.zy).rgb +
          texture(_MainTex, uv.xy + d.xw).rgb + texture(_MainTex, uv.xy + d.zw).rgb) / 4.0;
}
void main() {
#if PASS < 2   // what is bright enough; 1: without single bright texels, which would flicker
  vec2 at = uv.xy + _PrefilterOffs / vec2(textureSize(_MainTex, 0));
  vec3 c = texture(_MainTex, at).rgb;
#if PASS == 1
  c = min(c, Box(1.0) * 1.5);
#endif
  float bright = max(c.r, max(c.g, c.b)), soft = clamp(bright - _Curve.x, 0.0, _Curve.y);
  vec3 mask = texture(_BloomCtrlTexture, uv.xy).rgb;
  mask = mix(max(mask, vec3(_BaseIntensity)), 1.0 - mask, _Reversal);
  result = vec4(c * max(soft * soft * _Curve.z, bright - _Threshold) / max(bright, 0.00001) * mask, 1.0);
#elif PASS < 5  // half the size
  result = vec4(Box(1.0), 1.0);
#elif PASS < 7  // back up, over the level below
  result = vec4(texture(_BaseTex, uv.xy).rgb + Box(_SampleScale * 0.5), 1.0);
#else           // over the picture itself
  result = vec4(texture(_BaseTex, uv.xy).rgb + Box(_SampleScale * 0.5) * _Intensity, 1.0);
#endif
}
