The ground of the map; a keyword says which. Its quads are pinched into diamonds that share their corners, so each
pixel belongs to one tile and soft rims meet without a seam. _Cell is a tile's part of the sheet. What the sheets
and _Grain hold tells makers/terrain.cpp.

shader "Land/Tile" _Color=1,1,1,1
const vec2 kTile = vec2(2.56, 1.28);
#ifdef VERTEX
uniform vec4 _Cell;
void main() {
  vec2 shift = vec2[](vec2(0, 0.5), vec2(0, -0.5), vec2(-0.5, 0), vec2(0.5, 0))[gl_VertexID & 3];
  Standard(vec3(round((aPosition.xy / kTile + shift) * 2.0) * kTile * 0.5, 0.0));
  uv += vec4(shift * _Cell.xy, shift * 0.25);
  uv1.xy += shift * _Cell.xy;
}
#else
uniform vec4 _Color;
uniform sampler2D _Grain, _Ripples;
const float kShore = 0.42;  // how deep inside its terrain the water begins

vec3 Grain(float size) { return texture(_Grain, world.xy / (vec2(2.0, 1.0) * size)).rgb - 0.5; }
float Tufts() { return texture(_Grain, world.xy / 9.0).b - 0.5; }
// Nothing moves where the depth is 0 or 1, so outlines stay inside their tiles.
float Moved(float depth, vec3 grain) { return depth + (grain.r * 2.2 + grain.g * 0.5) * depth * (1.0 - depth); }

void main() {
  vec4 tile = texture(_MainTex, uv.xy);
#if defined(GROUND)
  vec3 grain = Grain(17.0);
  result = vec4((tile.rgb + vec3(0.15, 0.085, 0.025) * (grain.r + grain.g * 0.35)) * (1.0 + Tufts() * 0.55), 1.0);
#elif defined(GRASS)
  result = vec4(tile.rgb * (1.0 + Tufts() * 0.45), smoothstep(0.0, 0.9, Moved(tile.a, Grain(5.0))) * 0.8);
#elif defined(FIELD)
  vec2 grid = world.y / kTile.y + vec2(1.0, -1.0) * world.x / kTile.x;
  vec2 plot = texelFetch(_Grain, ivec2(floor(grid)) * ivec2(53, 29) & 511, 0).gr;
  float crop = fract(plot.x * 37.0), along = fract(plot.y * 41.0) < 0.5 ? grid.x : grid.y;
  vec3 ripe = crop < 0.45 ? vec3(0.89, 0.76, 0.34) : crop < 0.75 ? vec3(0.69, 0.76, 0.33) : vec3(0.72, 0.57, 0.35);
  result = tile * vec4(ripe * (0.93 + sin(along * 50.27) * 0.075 + Tufts() * 0.22), 1.0);
#elif defined(SAND)
  vec3 grain = Grain(5.0);
  float depth = Moved(tile.a, grain), tufts = Tufts();
  float wet = smoothstep(kShore - 0.13, kShore, Moved(texture(_MainTex, uv1.xy).a, grain));
  result.rgb = tile.rgb * (1.0 + grain.g * 0.07 + tufts * 0.07) * mix(vec3(1.0), vec3(0.83, 0.81, 0.76), wet);
  result.a = smoothstep(0.1, 0.2, depth + (tufts * 0.6 + grain.g * 0.2) * min(depth * 3.0, 0.3));
#elif defined(WATER)
  vec3 grain = Grain(5.0);
  float depth = Moved(tile.a, grain) - kShore, wave = sin(_Time.y * 1.3 + grain.r * 14.0);
  float foam = (1.0 - smoothstep(0.015, 0.06 + wave * 0.02, depth)) * 0.7;
  float ripple = texture(_Ripples, uv.zw + vec2(_Time.x * 0.12, wave * 0.002)).r * smoothstep(0.1, 0.4, depth);
  vec3 water = mix(vec3(0.5, 0.79, 0.78), tile.rgb + Grain(17.0).r * 0.07, smoothstep(0.0, 0.3, depth));
  result.rgb = mix(water, vec3(0.94, 0.99, 1.0), max(foam, ripple * (0.5 + wave * 0.15)));
  result.a = smoothstep(-0.015, 0.015, depth) * mix(0.8, 1.0, smoothstep(0.0, 0.25, depth));
#else
  result = tile * _Color;
#endif
}
#endif
