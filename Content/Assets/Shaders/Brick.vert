#version 120
varying vec3 place, faceNormal;
invariant gl_Position;

void main() {
    place = vec3(gl_ModelViewMatrix * gl_Vertex);
    faceNormal = gl_NormalMatrix * gl_Normal;
    gl_TexCoord[0] = gl_MultiTexCoord0;
    gl_Position = gl_ModelViewProjectionMatrix * gl_Vertex;
}
