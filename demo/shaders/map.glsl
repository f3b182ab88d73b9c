Ground and models of the world.

shader "Map/Tile" queue=2000
void main() {
  vec4 c = texture(_MainTex, uv.xy) * color;
  result = vec4(Fogged(c.rgb), c.a);
}

shader "Models/Default" queue=2000 blend=off depth=write cull=back _Color=1,1,1,1
uniform vec4 _Color, _AmbientColor, _DirectionalLightDir, _DirectionalLightColor;
uniform vec4 _CustomLightColor0, _CustomLightColor1, _CustomLightColor2, _CustomLightColor3;
uniform vec4 _CustomLightPosX, _CustomLightPosY, _CustomLightPosZ, _CustomLightAtten;  // a light in each component
uniform vec4 _PointLightPos, _PointLightCol;  // of the important light; w: its intensity, and its range
uniform vec4 _Lightmap_ST;  // zero without baked light
uniform sampler2D _PointLightTex, _Lightmap;
void main() {
  vec3 up = normalize(normal);
  vec3 light = _AmbientColor.rgb;
  if (_Lightmap_ST.x != 0.0) light = texture(_Lightmap, uv1.xy * _Lightmap_ST.xy + _Lightmap_ST.zw).rgb;
  float sun = _DirectionalLightDir.w * max(dot(up, _DirectionalLightDir.xyz), 0.0);
#ifdef SHADOWS
  sun *= Sunlit();
#endif
  light += _DirectionalLightColor.rgb * sun;
  vec4 x = _CustomLightPosX - world.x, y = _CustomLightPosY - world.y, z = _CustomLightPosZ - world.z;
  vec4 away = x * x + y * y + z * z + 0.0001;
  vec4 facing = max((x * up.x + y * up.y + z * up.z) * inversesqrt(away), 0.0);
  vec4 strength = facing * clamp(1.0 - away / max(_CustomLightAtten, 0.0001), 0.0, 1.0);  // the squared range
  light += _CustomLightColor0.rgb * strength.x + _CustomLightColor1.rgb * strength.y +
           _CustomLightColor2.rgb * strength.z + _CustomLightColor3.rgb * strength.w;
#ifdef LIGHTATTEN
  vec3 way = _PointLightPos.xyz - world;
  float left = texture(_PointLightTex, vec2(length(way) / max(_PointLightCol.w, 0.0001), 0.5)).r;
  light += _PointLightCol.rgb * _PointLightPos.w * left * max(dot(up, normalize(way)), 0.0);
#endif
  vec4 c = texture(_MainTex, uv.xy) * color * _Color;
  result = vec4(Fogged(c.rgb * light), c.a);
}

shader "Particles/Additive" blend=add _TintColor=1,1,1,1
uniform vec4 _TintColor, _ClipRect;
void main() {
#ifdef UIMASKCLIP_ON
  if (any(lessThan(world.xy, _ClipRect.xy)) || any(greaterThan(world.xy, _ClipRect.zw))) discard;
#endif
  result = texture(_MainTex, uv.xy) * color * _TintColor;
}

shader "Map/Truce" _Color=0.7,0.9,1,1
uniform vec4 _Color;
uniform float _Min, _Max, _LoopTime, _StartTime;  // the rim fades between _Min and _Max every _LoopTime seconds
uniform float _Interval, _LightAlpha;  // a light climbs the dome every _Interval seconds
void main() {  // a dome over a town
  const float kGround = -0.4;
  float time = _Time.y - _StartTime, height = local.y * 2.0 - kGround;
  float away = length(vec2(local.x * 2.0, height / (height > 0.0 ? 1.0 - kGround : 1.0 + kGround)));
  float rim = pow(away, 5.0) * mix(_Min, _Max, 0.5 - 0.5 * cos(6.2832 * time / max(_LoopTime, 0.01)));
  float climbed = fract(time / max(_Interval, 0.01)) * 4.0;
  float light = smoothstep(0.2, 0.0, abs(height - climbed + 0.3 * local.x * local.x)) * _LightAlpha;
  result = vec4(_Color.rgb, _Color.a * min(rim + light, 1.0) * smoothstep(1.0, 0.97, away));
}
