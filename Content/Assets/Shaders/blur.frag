#version 120
#include "FullScreen.glsl"
#include "Depth.glsl"
uniform sampler2D ScreenMap, SsaoMap;

// The picture in the light that gets through. The light is taken from four by four pixels, as far as they belong to the
// same surface.
void main() {
    vec2 place = gl_TexCoord[0].xy;
    vec2 pixel = FindPixel(), viewShare = FindViewShare();
    float here = Nearness(place);
    vec4 light = vec4(0.0001 * texture2D(SsaoMap, place).rgb, 0.0001);
    for (int y = -2; y < 2; ++y)
        for (int x = -2; x < 2; ++x) {
            vec2 other = KeepInView(place + vec2(x, y) * pixel, viewShare, pixel);
            float weight = step(abs(Nearness(other) / here - 1.0), 0.01);
            light += weight * vec4(texture2D(SsaoMap, other).rgb, 1.0);
        }
    vec4 color = texture2D(ScreenMap, place);
    gl_FragColor = vec4(color.rgb * light.rgb / light.a, color.a);
}
