#version 120
uniform vec4 DiffuseColor;

void main() { gl_FragColor = DiffuseColor; }
