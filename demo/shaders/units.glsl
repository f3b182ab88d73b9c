Units with baked animation. _Bones has a row for each frame, and in it four texels for each bone: its turn and its
shift, each as the high and the low bytes of four numbers (demo/makers/baking.h writes them). _MainTex holds the
model's colours, and _Color tints them. They are lit by the scene's directional light, or without one from _Sun.

shader "Units/Baked" queue=2000 blend=off depth=write cull=back each=_AnimID,_Basis,_Speed,_Once each=_Color each=_Loop,_RockifySwitch _Speed=1 _Loop=1 _Color=1,1,1,1 _Sun=-0.42,0.8,-0.43,0
#ifdef VERTEX
uniform vec4 _AnimInfo[12], _Sun, _DirectionalLightDir, _DirectionalLightColor;
uniform highp sampler2D _Bones;
vec4 Numbers(int x, int frame) {
  vec4 bytes = texelFetch(_Bones, ivec2(x, frame), 0) * 65280.0 + texelFetch(_Bones, ivec2(x + 1, frame), 0) * 255.0;
  return bytes / 32767.5 - 1.0;
}
vec3 Turned(vec4 turn, vec3 v) { return v + 2.0 * cross(turn.xyz, cross(turn.xyz, v) + turn.w * v); }
void main() {
  vec4 clip = _AnimInfo[clamp(int(aEach0.x), 0, 11)];
  float played = (_Time.y - aEach0.y) * aEach0.z / max(clip.x, 0.0001);
  played = aEach0.w > 0.5 || aEach2.x < 0.5 ? clamp(played, 0.0, 1.0) : fract(played);
  int frame = int(clip.y + max(min(played * clip.z, clip.z - 1.0), 0.0));

  vec4 bones = vec4(aUv2.xy, aUv3.xy), weights = aColor / max(dot(aColor, vec4(1.0)), 0.0001);
  vec3 position = vec3(0.0), facing = vec3(0.0);
  for (int i = 0; i < 4 && weights[i] > 0.0; ++i) {
    vec4 turn = Numbers(int(bones[i]) * 4, frame);
    position += (Turned(turn, aPosition) + Numbers(int(bones[i]) * 4 + 2, frame).xyz * 8.0) * weights[i];
    facing += Turned(turn, aNormal) * weights[i];
  }
  Standard(position);
  vec3 paint = texture(_MainTex, uv.xy).rgb * aEach1.rgb, n = normalize(ToWorld(vec4(facing, 0.0)));
  paint = mix(paint, vec3(0.3 + 0.45 * dot(paint, vec3(0.299, 0.587, 0.114))), aEach2.y);
  bool lit = _DirectionalLightDir.w > 0.0;
  vec3 sun = lit ? _DirectionalLightColor.rgb * _DirectionalLightDir.w : vec3(0.62, 0.57, 0.45);
  float turned = max(dot(n, lit ? _DirectionalLightDir.xyz : _Sun.xyz), 0.0);
  uv1.rgb = paint * (vec3(0.5, 0.52, 0.6) + 0.1 * n.y);  // in the shade
  color.rgb = uv1.rgb + paint * sun * turned;
}
#else
void main() {
#ifdef SHADOWS
  result = vec4(Fogged(mix(uv1.rgb, color.rgb, Sunlit())), 1.0);
#else
  result = vec4(Fogged(color.rgb), 1.0);
#endif
}
#endif

shader "Units/Rigid" queue=2000 blend=off depth=write cull=back each=_RockifySwitch _Sun=-0.42,0.8,-0.43,0
#ifdef VERTEX
// The same look for what has no baked bones: props, and with BONES the meshes of skinned renderers.
uniform vec4 _BoneRows[72], _Sun, _DirectionalLightDir, _DirectionalLightColor;
void main() {
  Standard(aPosition);
#ifdef BONES
  int row = clamp(int(aUv2.x), 0, 23) * 3;
  mat3x4 place = mat3x4(_BoneRows[row], _BoneRows[row + 1], _BoneRows[row + 2]);
  world = vec4(aPosition, 1.0) * place;
  normal = vec4(aNormal, 0.0) * place;
  gl_Position = _ViewProjection * vec4(world, 1.0);
#endif
  vec3 paint = texture(_MainTex, uv.xy).rgb, n = normalize(normal);
  paint = mix(paint, vec3(0.3 + 0.45 * dot(paint, vec3(0.299, 0.587, 0.114))), aEach0.x);
  bool lit = _DirectionalLightDir.w > 0.0;
  vec3 sun = lit ? _DirectionalLightColor.rgb * _DirectionalLightDir.w : vec3(0.62, 0.57, 0.45);
  float turned = max(dot(n, lit ? _DirectionalLightDir.xyz : _Sun.xyz), 0.0);
  uv1.rgb = paint * (vec3(0.5, 0.52, 0.6) + 0.1 * n.y);  // in the shade
  color.rgb = uv1.rgb + paint * sun * turned;
}
#else
void main() {
#ifdef SHADOWS
  result = vec4(Fogged(mix(uv1.rgb, color.rgb, Sunlit())), 1.0);
#else
  result = vec4(Fogged(color.rgb), 1.0);
#endif
}
#endif

shader "Units/Shadow" queue=1950 _Ring=0,0,0,0
#ifdef VERTEX
// A soft blot, unless real shadows are on, with a ring of colour _Ring. It stays on the ground when its unit
// is thrown.
void main() {
  Standard(aPosition);
  gl_Position = _ViewProjection * vec4(world.x, 0.0, world.z, 1.0);
}
#else
uniform vec4 _Ring;
void main() {
  float away = length(local) * 2.0;
  float ring = smoothstep(0.83, 0.89, away) * smoothstep(1.0, 0.94, away) * _Ring.a;
#ifdef SHADOWS
  result = vec4(_Ring.rgb, ring);
#else
  result = mix(vec4(0.04, 0.1, 0.08, 0.5 * smoothstep(1.0, 0.3, away)), vec4(_Ring.rgb, 1.0), ring);
#endif
}
#endif
