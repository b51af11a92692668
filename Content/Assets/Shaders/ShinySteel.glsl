#include "Light.glsl"

// What steel mirrors: a hall with rows of lamps, bright on the ceiling and faint on the floor.
float Hall(vec3 direction) {
    float dullness = Dullness();
    // So wide that a knob mirrors one or two of them; with more it seems fluted.
    float lamps = smoothstep(-0.5 - dullness, 1.0 + dullness, cos(3.2 * direction.x + 1.5 * direction.y));
    float upwards = smoothstep(-0.25 - dullness, 0.05 + dullness, direction.y);
    return mix(0.15 + 0.35 * lamps, 0.5 + 0.9 * lamps, upwards);
}

vec4 Shade(vec3 place, vec3 normal, vec4 paint) {
    vec3 toEye = FindViewer(place);
    vec3 light = vec3(0.9 * Hall(reflect(-toEye, normal)));
    for (int i = 0; i < 3; ++i) {
        light += gl_LightSource[i].diffuse.rgb * (0.4 * max(dot(normal, ToLight(i)), 0.0));
        light += SpecularColor.rgb * Glint(i, normal, toEye, 0.6 * Shininess + 4.0) * 0.6;
    }
    // Metal colours what it mirrors, except along the surface.
    vec3 metal = mix(1.3 * FromScreen(paint.rgb), vec3(1.0), Coat(normal, place));
    return vec4(ToScreen(metal * light + Glow()), paint.a);
}
