Shaders that the device, interfaces and simple scenes use. Each begins with its name, its state and its defaults;
the rest is GLSL ES 3.00 behind the common beginning, which gives uv, uv1, color, world, normal and local.

shader "Hidden/Copy" blend=off
void main() { result = texture(_MainTex, uv.xy); }

shader "UI/Default" _Color=1,1,1,1
uniform vec4 _Color;
void main() {
  Clip();
  result = texture(_MainTex, uv.xy) * color * _Color;
#ifdef GRAY
  result.rgb = vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114)));
#endif
#ifdef MASK
  if (result.a < 0.01) discard;
#endif
}

shader "Sprites/Default" _Color=1,1,1,1
uniform vec4 _Color;
void main() {
  result = texture(_MainTex, uv.xy) * color * _Color;
  result.rgb = Fogged(result.rgb);
}
