#include "Light.glsl"

// What plastic mirrors: a bright panel overhead, a little to the right, in a room that grows darker downwards.
float Studio(vec3 direction) {
    float dullness = Dullness();
    float room = 0.5 * smoothstep(-0.7 - dullness, 0.8 + dullness, direction.y);
    float panel = smoothstep(0.87 - 0.6 * dullness, 0.97, dot(direction, vec3(0.34, 0.94, 0.0)));
    return room + (1.6 - dullness) * panel;
}

vec4 Shade(vec3 place, vec3 normal, vec4 paint) {
    vec3 toEye = FindViewer(place);
    vec3 light = vec3(0.39 + 0.03 * normal.y), glint = vec3(0.0);
    for (int i = 0; i < 3; ++i) {
        // Plastic lets light in and out again, so that the shadow begins softly.
        light += gl_LightSource[i].diffuse.rgb * (0.75 * smoothstep(-0.3, 1.25, dot(normal, ToLight(i))));
        glint += Glint(i, normal, toEye, 1.5 * Shininess + 1.0);
    }
    float coat = Coat(normal, place);
    vec3 shine = SpecularColor.rgb * (coat * Studio(reflect(-toEye, normal)) + 0.5 * glint);
    vec3 body = (1.0 - coat) * FromScreen(paint.rgb) * light + Glow();
    // See-through plastic has highlights as bright as any other, until it fades away.
    float alpha = mix(min(2.0 * paint.a, 1.0), paint.a, clamp(1.0 - 1.5 * shine.g, 0.0, 1.0));
    return vec4(ToScreen(body + shine), alpha);
}
