// A round-edge vertex buffer brings no vertices, but the places of texels where their data lie: x counts columns, y is
// the row as a fraction of the height, in 1/16384.
uniform sampler2D VertexTexture;
uniform float vertexNormalTexelOffset;

vec3 Fetch(sampler2D data, vec2 address, float texel, float offset) {
    return texture2DLod(data, vec2((address.x + texel + 0.5) * offset, (address.y + 0.5) / 16384.0), 0.0).xyz;
}
vec4 FetchPosition() { return vec4(Fetch(VertexTexture, gl_Vertex.xy, 0.0, vertexNormalTexelOffset), 1.0); }
vec3 FetchNormal() { return Fetch(VertexTexture, gl_Vertex.xy, 1.0, vertexNormalTexelOffset); }
