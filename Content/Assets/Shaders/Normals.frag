#version 120
varying vec3 normal;

// As a colour: from 0 to 1 where the normal goes from -1 to 1.
void main() { gl_FragColor = vec4(0.5 * normalize(normal) + 0.5, 1.0); }
