// The light in which bricks are shown: a photo studio. Everything is reckoned in the space of the eye, where x runs to
// the right of the picture, y up and z towards the viewer; the studio goes with the viewer, as the scene's lights do.

uniform vec4 AmbientColor, DiffuseColor, SpecularColor, EmissiveColor;
uniform float Shininess;

// Light adds up only as long as it has not been made ready for the screen.
vec3 FromScreen(vec3 color) { return color * color; }
vec3 ToScreen(vec3 light) { return sqrt(min(light, 1.0)); }

// What a surface shows without any light on it.
vec3 Glow() { return 0.3 * FromScreen(AmbientColor.rgb) + EmissiveColor.rgb; }

// 0 for a polished surface, 1 for a dull one.
float Dullness() { return 1.0 - clamp(Shininess / 100.0, 0.0, 1.0); }

// Towards the eye, as if the camera had a wider lens: long surfaces then mirror a good piece of the studio, and not the
// same spot everywhere.
vec3 FindViewer(vec3 place) { return normalize(vec3(-2.5 * place.xy, -place.z)); }

vec3 ToLight(int light) { return normalize(gl_LightSource[light].position.xyz); }

// The highlight of one light.
vec3 Glint(int light, vec3 normal, vec3 toEye, float sharpness) {
    float towards = max(dot(normal, normalize(ToLight(light) + toEye)), 0.0);
    return gl_LightSource[light].specular.rgb * (pow(towards, sharpness) * step(0.0, dot(normal, ToLight(light))));
}

// How much of the light a clear coat throws back. Looked at along the surface it is a mirror.
float Coat(vec3 normal, vec3 place) {
    float grazing = 1.0 - clamp(dot(normal, normalize(-place)), 0.0, 1.0);
    float squared = grazing * grazing;
    return 0.03 + 0.35 * squared * squared * grazing;
}
