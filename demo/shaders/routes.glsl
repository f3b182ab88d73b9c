Routes on the world map. Their vertices are next to black, so the colour is the material's alone.

shader "Map/Route" _Color=1,1,1,1 _Flow=0
uniform vec4 _Color;
uniform float _Flow;  // repeats of the texture that pass in a second
void main() { result = texture(_MainTex, vec2(uv.x + fract(_Time.y * _Flow), uv.y)) * _Color; }
