#version 120
#include "FullScreen.glsl"
#include "Depth.glsl"
uniform sampler2D RandomMap;

const int Samples = 12;
// How far away a surface still takes light from another, in world units.
const float Reach = 0.8;

void main() {
    vec2 place = gl_TexCoord[0].xy;
    vec2 pixel = FindPixel(), viewShare = FindViewShare();
    float here = Nearness(place);
    vec2 slope = FindSlope(place, here, pixel);
    // For the scene's usual lens. Another one only makes the shadows wider or narrower.
    float reachInPixels = min(Reach * here * 2.3 / dFdx(gl_TexCoord[1].x), 0.15 / dFdx(gl_TexCoord[1].x));

    // The four by four vectors of the picture turn the samples of neighbouring pixels differently; the blur takes them
    // together again.
    vec3 random = texture2D(RandomMap, gl_FragCoord.xy / 4.0).xyz;
    float start = atan(random.y - 0.5, random.x - 0.5);
    float hidden = 0.0;
    for (int i = 0; i < Samples; ++i) {
        float way = (float(i) + random.z) / float(Samples);
        float angle = start + 2.4 * float(i);
        vec2 offset = way * reachInPixels * vec2(cos(angle), sin(angle));
        // How far the surface there stands out of the plane of this one.
        float plane = max(here + dot(slope, offset), 0.2 * here);
        float height = 1.0 / plane - 1.0 / Nearness(KeepInView(place + offset * pixel, viewShare, pixel));
        float steepness = height / (way * Reach);
        hidden += smoothstep(0.1, 1.2, steepness) * (1.0 - smoothstep(Reach, 2.5 * Reach, height));
    }
    gl_FragColor = vec4(vec3(1.0 - 0.9 * hidden / float(Samples)), 1.0);
}
