#version 120
#include "RoundEdge/Vertex.glsl"
uniform sampler2D PackedRoundEdgeDataTexture;
uniform float packedRedTexelOffset;
varying vec3 place, faceNormal;
varying vec3 edge0, edge1, edge2, edge3;
invariant gl_Position;

vec3 FetchEdge(float number) {
    return Fetch(PackedRoundEdgeDataTexture, gl_MultiTexCoord2.xy, number, packedRedTexelOffset);
}

void main() {
    vec4 vertex = FetchPosition();
    place = vec3(gl_ModelViewMatrix * vertex);
    faceNormal = gl_NormalMatrix * FetchNormal();
    edge0 = FetchEdge(0.0);
    edge1 = FetchEdge(1.0);
    edge2 = FetchEdge(2.0);
    edge3 = FetchEdge(3.0);
    gl_TexCoord[0] = gl_MultiTexCoord0;
    gl_Position = gl_ModelViewProjectionMatrix * vertex;
}
