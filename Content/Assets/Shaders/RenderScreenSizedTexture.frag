#version 120
uniform sampler2D TexMap;

void main() { gl_FragColor = vec4(texture2D(TexMap, gl_TexCoord[0].xy).rgb, 1.0); }
