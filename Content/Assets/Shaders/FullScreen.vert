#version 120

// Set 0 is the place in the targets, set 1 that in the view: from 0 to 1, from the left and from the top.
void main() {
    gl_TexCoord[0] = gl_MultiTexCoord0;
    gl_TexCoord[1] = gl_MultiTexCoord1;
    gl_Position = gl_ModelViewProjectionMatrix * gl_Vertex;
}
