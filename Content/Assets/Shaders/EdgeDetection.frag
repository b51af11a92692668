#version 120
#include "FullScreen.glsl"
uniform sampler2D NormalMap, DepthMap;
uniform float pixelSizeX, pixelSizeY;

// A line wherever the surface bends or breaks off. Depths change evenly over a flat surface, so only their bends count.
float FindEdge(vec2 place, vec2 way) {
    vec2 before = place - way, after = place + way;
    float turn = distance(texture2D(NormalMap, before), texture2D(NormalMap, after));
    float depth = texture2D(DepthMap, place).x;
    float bend = texture2D(DepthMap, before).x + texture2D(DepthMap, after).x - 2.0 * depth;
    return max(smoothstep(0.15, 0.4, turn), smoothstep(0.01, 0.04, abs(bend) / max(1.0 - depth, 1e-6)));
}

void main() {
    // The pixels along the rim of the view have neighbours on one side only: they show what is found one further in.
    vec2 pixel = 1.0 / vec2(pixelSizeX, pixelSizeY), viewShare = FindViewShare();
    vec2 place = KeepInView(gl_TexCoord[0].xy, viewShare, 3.0 * pixel);
    float across = FindEdge(place, vec2(pixel.x, 0.0));
    float upwards = FindEdge(place, vec2(0.0, pixel.y));
    gl_FragColor = vec4(vec3(1.0 - 0.9 * max(across, upwards)), 1.0);
}
