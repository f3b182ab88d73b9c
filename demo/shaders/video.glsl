Films come as brightness and two colours, in the range that television uses.

shader "Video/Frame" blend=off
uniform sampler2D _BlueTex, _RedTex;
void main() {
  float y = 1.1644 * (texture(_MainTex, uv.xy).a - 0.0627);
  float blue = texture(_BlueTex, uv.xy).a - 0.502, red = texture(_RedTex, uv.xy).a - 0.502;
  result = vec4(y + 1.596 * red, y - 0.3918 * blue - 0.813 * red, y + 2.0172 * blue, 1.0);
}
