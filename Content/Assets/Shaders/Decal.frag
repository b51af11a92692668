#version 120
varying vec3 place, faceNormal;
#include "Decal.glsl"

void main() { gl_FragColor = Print(place, normalize(faceNormal)); }
