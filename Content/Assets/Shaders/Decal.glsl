#include "ShinyPlastic.glsl"
uniform sampler2D Texture0;

// Ink under the same clear coat. Where there is none, nothing is drawn.
vec4 Print(vec3 place, vec3 normal) {
    vec4 ink = texture2D(Texture0, gl_TexCoord[0].xy) * DiffuseColor;
    return vec4(Shade(place, normal, ink).rgb, ink.a);
}
