#version 120
varying vec3 place, faceNormal;
#include "ShinyPlastic.glsl"

void main() { gl_FragColor = Shade(place, normalize(faceNormal), DiffuseColor); }
