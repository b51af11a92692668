#version 120
#include "FullScreen.glsl"
uniform sampler2D high_res_texture;
uniform vec2 high_res_size;

// Each pixel becomes the mean of five by five, the nearer ones counting more.
void main() {
    vec3 sum = vec3(0.0);
    vec2 pixel = 1.0 / high_res_size, viewShare = FindViewShare();
    for (int y = -2; y <= 2; ++y)
        for (int x = -2; x <= 2; ++x) {
            vec2 weight = 3.0 - abs(vec2(x, y));
            vec2 place = KeepInView(gl_TexCoord[0].xy + vec2(x, y) * pixel, viewShare, pixel);
            sum += weight.x * weight.y * texture2D(high_res_texture, place).rgb;
        }
    gl_FragColor = vec4(sum / 81.0, 1.0);
}
