#version 120
varying vec3 place, faceNormal;
#include "RoundEdge/Edges.glsl"
#include "ShinyPlastic.glsl"

void main() { gl_FragColor = Shade(place, RoundNormal(place, normalize(faceNormal)), DiffuseColor); }
