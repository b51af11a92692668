#version 120
#include "RoundEdge/Vertex.glsl"
varying vec3 normal;

void main() {
    normal = gl_NormalMatrix * FetchNormal();
    gl_Position = gl_ModelViewProjectionMatrix * FetchPosition();
}
