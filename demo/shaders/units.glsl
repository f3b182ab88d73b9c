Units with baked animation. _Bones has a row for each frame, and in it four texels for each bone: its turn and its
shift, each as the high and the low bytes of four numbers (demo/makers/baking.h writes them). _MainTex holds the
model's colours, and _Color tints them.

shader "Units/Baked" queue=2000 blend=off depth=write cull=back each=_AnimID,_Basis,_Speed,_Once each=_Color each=_Loop,_RockifySwitch _Speed=1 _Loop=1 _Color=1,1,1,1 _Sun=-0.42,0.8,-0.43,0
VARYING float stone;
#ifdef VERTEX
uniform vec4 _AnimInfo[12];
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
  normal = ToWorld(vec4(facing, 0.0));
  color = aEach1;
  stone = aEach2.y;
}
#else
uniform vec4 _Sun;
void main() {
  vec3 paint = texture(_MainTex, uv.xy).rgb * color.rgb, n = normalize(normal);
  paint = mix(paint, vec3(0.3 + 0.45 * dot(paint, vec3(0.299, 0.587, 0.114))), stone);
  vec3 light = vec3(0.5, 0.52, 0.6) + 0.1 * n.y + vec3(0.62, 0.57, 0.45) * max(dot(n, _Sun.xyz), 0.0);
  result = vec4(Fogged(paint * light), 1.0);
}
#endif
