The developers' immediate windows: pictures, text and plain rectangles in one draw.

shader "Windows/Default"
uniform sampler2D _FontTex;
void main() {
  float kind = uv1.x;  // 0: picture, 1: text, 2: plain, 3: picture without its alpha
  vec4 texel = mix(texture(_MainTex, uv.xy), texture(_FontTex, uv.xy), kind > 0.5 && kind < 1.5 ? 1.0 : 0.0);
  if (kind > 2.5) texel.a = 1.0;
  result = (kind > 1.5 && kind < 2.5 ? vec4(1.0) : texel) * color;
}
