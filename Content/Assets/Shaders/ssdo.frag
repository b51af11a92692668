#version 120
#include "FullScreen.glsl"
#include "Depth.glsl"
uniform sampler2D RandomMap, NormalMap;
uniform vec3 light_vec0, light_vec1, light_vec2;
uniform mat4 proj_matrix;

const int Samples = 16;
const float Reach = 1.0;

// In the space of the eye.
vec3 FindPlace(vec2 inView, float nearness) {
    vec2 onScreen = vec2(2.0 * inView.x - 1.0, 1.0 - 2.0 * inView.y);
    return vec3(onScreen.x / proj_matrix[0][0], onScreen.y / proj_matrix[1][1], -1.0) / nearness;
}
vec2 FindInView(vec3 place) {
    vec2 onScreen = vec2(place.x * proj_matrix[0][0], place.y * proj_matrix[1][1]) / -place.z;
    return vec2(0.5 + 0.5 * onScreen.x, 0.5 - 0.5 * onScreen.y);
}

// The normal of the surface whose depth is known. On a plane, 1 / distance is a sum of shares of x and y, which make up
// the normal.
vec3 FindNormal(vec2 inTarget, float here, vec2 pixel, vec3 place) {
    vec2 perPixel = vec2(dFdx(gl_TexCoord[1].x) / proj_matrix[0][0], -dFdy(gl_TexCoord[1].y) / proj_matrix[1][1]) * 2.0;
    vec2 slope = FindSlope(inTarget, here, pixel) / perPixel;
    return normalize(vec3(-slope, here - dot(slope, place.xy) * here));
}

void main() {
    vec2 inTarget = gl_TexCoord[0].xy, inView = gl_TexCoord[1].xy;
    vec2 pixel = FindPixel(), viewShare = FindViewShare();
    float here = Nearness(inTarget);
    vec3 place = FindPlace(inView, here);
    vec4 stored = texture2D(NormalMap, inTarget);
    vec3 normal = normalize(2.0 * stored.xyz - 1.0), flatNormal = FindNormal(inTarget, here, pixel, place);
    // The map also has see-through surfaces, which have no depth.
    if (dot(normal, flatNormal) < 0.8)
        normal = flatNormal;
    vec3 side = normalize(cross(normal, abs(normal.x) < 0.7 ? vec3(1.0, 0.0, 0.0) : vec3(0.0, 1.0, 0.0)));
    vec3 other = cross(normal, side);

    vec3 random = texture2D(RandomMap, gl_FragCoord.xy / 4.0).xyz;
    float start = atan(random.y - 0.5, random.x - 0.5);
    // Of the light from everywhere, and from each lamp: how much there is, and how much is hidden.
    vec4 all = vec4(0.0001), hidden = vec4(0.0);
    for (int i = 0; i < Samples; ++i) {
        float share = (float(i) + 0.5) / float(Samples);
        float angle = start + 2.4 * float(i);
        vec3 direction = sqrt(share) * (cos(angle) * side + sin(angle) * other) + sqrt(1.0 - share) * normal;
        vec4 light = vec4(1.0, max(dot(direction, normalize(light_vec0)), 0.0),
                          max(dot(direction, normalize(light_vec1)), 0.0),
                          max(dot(direction, normalize(light_vec2)), 0.0));
        all += light;
        vec3 point = place + direction * (Reach * (0.1 + 0.9 * fract(random.z + 0.618 * float(i))));
        vec2 pointInView = FindInView(point);
        vec2 pointInTarget = vec2(pointInView.x * viewShare.x, 1.0 - pointInView.y * viewShare.y);
        float surface = 1.0 / Nearness(KeepInView(pointInTarget, viewShare, pixel));
        float depth = -point.z - surface;
        hidden += light * (smoothstep(0.01, 0.05, depth) * (1.0 - smoothstep(Reach, 2.0 * Reach, depth)));
    }
    vec4 shadow = hidden / all;
    // The background has no normal.
    float strength = stored.a * (0.45 * shadow.x + 0.35 * shadow.y + 0.15 * shadow.z + 0.05 * shadow.w);
    gl_FragColor = vec4(vec3(1.0 - strength), 1.0);
}
