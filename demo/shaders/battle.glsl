The ground of a battlefield (demo/makers/battlefield.cpp paints both pictures). _MainTex is its map: how lush the
grass is, how bare the earth, how much sun arrives where nothing projects shadows, how deep the water. _Grain repeats over it: the grain of grass and
of earth, a raggedness for their borders, and ripples. It is flat and drawn first, so it needs no depth.

shader "Battle/Ground" queue=1900 blend=off
uniform sampler2D _Grain;
void main() {
  vec4 map = texture(_MainTex, uv.xy), grain = texture(_Grain, world.xz / 16.0);
  float ragged = grain.b - 0.5;
  vec3 c = mix(vec3(0.56, 0.69, 0.32), vec3(0.36, 0.55, 0.25), map.r) * (0.72 + 0.56 * grain.r);
  vec3 earth = mix(vec3(0.70, 0.63, 0.40), vec3(0.80, 0.69, 0.48), map.g) * (0.75 + 0.5 * grain.g);
  c = mix(c, earth, smoothstep(0.38, 0.6, map.g + ragged * 0.6));
  float deep = map.a + ragged * 0.08;
  float ripple = grain.a * (0.6 + 0.4 * sin(_Time.z + world.x + world.z * 0.7));
  vec3 water = mix(vec3(0.42, 0.70, 0.80), vec3(0.24, 0.53, 0.72), smoothstep(0.5, 0.9, deep));
  water = mix(water, vec3(0.86, 0.95, 0.97), max(ripple * 0.6, smoothstep(0.56, 0.5, deep) * 0.7));
  c = mix(c * (1.0 - 0.3 * smoothstep(0.3, 0.5, deep)), water, smoothstep(0.48, 0.51, deep));
#ifdef SHADOWS
  float sun = Sunlit();
#else
  float sun = map.b;
#endif
  result = vec4(Fogged(c * mix(vec3(0.56, 0.65, 0.72), vec3(1.0), sun)), 1.0);
}
