#version 120
varying vec3 place, faceNormal;
#include "RoundEdge/Edges.glsl"
#include "ShinySteel.glsl"
#include "RoundEdge/Finish.glsl"

void main() {
    vec3 normal = RoundNormal(place, normalize(faceNormal));
    // Half dull is brushed. What is duller has been ground.
    float dullness = Dullness(), brushed = 1.3 * dullness * (1.0 - dullness);
    if (dullness > 0.0)
        normal = normalize(normal + vec3(brushed * FindLean(Texture1, place, normal, 0.8), 0.0));
    gl_FragColor = Shade(place, normal, DiffuseColor);
}
