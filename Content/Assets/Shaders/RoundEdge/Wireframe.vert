#version 120
#include "RoundEdge/Vertex.glsl"

void main() {
    vec4 place = gl_ModelViewMatrix * FetchPosition();
    // A little nearer than the surface that the lines belong to.
    place.xyz *= 0.9995;
    gl_Position = gl_ProjectionMatrix * place;
}
