// Surfaces that aren't polished. The pictures tell in red and green how the surface leans from spot to spot.
uniform sampler2D Texture0; // blue.png: the grain of matte plastic
uniform sampler2D Texture1; // red.png: the strokes of a brush on steel
uniform sampler2D Texture2; // magenta.png: flakes of glitter

vec2 FindLean(sampler2D picture, vec3 place, vec3 normal, float scale) {
    vec3 inBrick = scale * vec3(gl_ModelViewMatrixInverse * vec4(place, 1.0));
    vec3 facing = abs(normal * gl_NormalMatrix);
    vec2 spot = facing.y > max(facing.x, facing.z) ? inBrick.xz : facing.x > facing.z ? inBrick.zy : inBrick.xy;
    return texture2D(picture, spot).xy - 0.5;
}
