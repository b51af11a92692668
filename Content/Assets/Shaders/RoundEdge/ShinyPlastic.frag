#version 120
varying vec3 place, faceNormal;
#include "RoundEdge/Edges.glsl"
#include "ShinyPlastic.glsl"
#include "RoundEdge/Finish.glsl"

void main() {
    vec3 normal = RoundNormal(place, normalize(faceNormal));
    if (Dullness() > 0.0)
        normal = normalize(normal + vec3(0.25 * Dullness() * FindLean(Texture0, place, normal, 0.8), 0.0));
    gl_FragColor = Shade(place, normal, DiffuseColor);
    gl_FragColor.rgb *= SeamShadow(place);
    if (Shininess > 100.0) {
        // Each flake flashes when it happens to throw the light at the viewer.
        vec2 lean = FindLean(Texture2, place, normal, 0.5);
        vec3 flake = normalize(normal + vec3(3.0 * lean, 0.0));
        float flash = smoothstep(0.97, 1.0, dot(flake, normalize(ToLight(0) + FindViewer(place))));
        gl_FragColor.rgb = mix(gl_FragColor.rgb, vec3(1.0), 0.8 * flash);
    }
}
