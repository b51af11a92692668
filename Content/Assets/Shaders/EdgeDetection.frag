#version 120
#include "FullScreen.glsl"
uniform sampler2D NormalMap, DepthMap;
uniform float pixelSizeX, pixelSizeY;

// A line wherever the surface bends or breaks off. Depths change evenly over a flat surface, so only their bends count.
float FindEdge(vec2 way, vec2 viewShare) {
    vec2 place = gl_TexCoord[0].xy;
    vec2 before = KeepInView(place - way, viewShare, vec2(0.0));
    vec2 after = KeepInView(place + way, viewShare, vec2(0.0));
    float turn = distance(texture2D(NormalMap, before), texture2D(NormalMap, after));
    float depth = texture2D(DepthMap, place).x;
    float bend = texture2D(DepthMap, before).x + texture2D(DepthMap, after).x - 2.0 * depth;
    return max(smoothstep(0.15, 0.4, turn), smoothstep(0.01, 0.04, abs(bend) / max(1.0 - depth, 1e-6)));
}

void main() {
    vec2 viewShare = FindViewShare();
    float across = FindEdge(vec2(1.0 / pixelSizeX, 0.0), viewShare);
    float upwards = FindEdge(vec2(0.0, 1.0 / pixelSizeY), viewShare);
    gl_FragColor = vec4(vec3(1.0 - 0.9 * max(across, upwards)), 1.0);
}
