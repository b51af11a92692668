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
    // Of a pixel at the distance 1, for the scene's usual lens. Another one only makes the shadows wider or narrower.
    float pixelSize = dFdx(gl_TexCoord[1].x) / 2.3;
    float reachInPixels = min(Reach * here / pixelSize, 0.15 / dFdx(gl_TexCoord[1].x));
    // In a space that looks along the ray of this pixel.
    vec3 normal = normalize(vec3(-FindSlope(place, here, pixel) / (here * pixelSize), 1.0));

    // The four by four vectors of the picture turn the samples of neighbouring pixels differently; the blur takes them
    // together again.
    vec3 random = texture2D(RandomMap, gl_FragCoord.xy / 4.0).xyz;
    float start = atan(random.y - 0.5, random.x - 0.5);
    float hidden = 0.0;
    for (int i = 0; i < Samples; ++i) {
        float way = (float(i) + random.z) / float(Samples);
        float angle = start + 2.4 * float(i);
        vec2 offset = way * reachInPixels * vec2(cos(angle), sin(angle));
        vec2 other = KeepInView(place + offset * pixel, viewShare, pixel);
        float there = Nearness(other);
        vec3 toOther = vec3((other - place) / pixel * pixelSize / there, 1.0 / here - 1.0 / there);
        float away = max(length(toOther), 0.0001);
        // What lies low over the surface, such as knobs beside it, takes next to no light.
        float height = dot(normal, toOther) / away;
        hidden += smoothstep(0.15, 0.75, height) * (1.0 - smoothstep(Reach, 2.0 * Reach, away));
    }
    gl_FragColor = vec4(vec3(1.0 - 1.3 * hidden / float(Samples)), 1.0);
}
