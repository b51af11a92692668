#version 120
varying vec3 place, faceNormal;
#include "RoundEdge/Edges.glsl"
#include "Decal.glsl"

void main() { gl_FragColor = Print(place, RoundNormal(place, normalize(faceNormal))); }
