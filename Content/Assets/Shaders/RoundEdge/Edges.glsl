// Edges as Content/README.md describes them: distance, lean towards the edge, lean along it.
varying vec3 edge0, edge1, edge2, edge3;

const float Rounding = 0.022;

vec3 LeanToEdge(vec3 edge, vec3 byX, vec3 byY, vec3 normal, float width) {
    // Where the distance shrinks.
    vec3 away = dFdx(edge.x) * byX + dFdy(edge.x) * byY;
    vec3 direction = -away / max(length(away), 1e-20);
    return clamp(1.0 - edge.x / width, 0.0, 1.0) * (edge.y * direction + edge.z * cross(normal, direction));
}

float FindGroove(vec3 edge, float width) {
    return clamp(1.0 - edge.x / width, 0.0, 1.0) * clamp(2.0 * edge.y, 0.0, 1.0);
}

// Little light gets into the groove between two bricks. In soft light the rounding alone wouldn't show it: one side is
// as much brighter as the other is darker. From afar it fades more slowly than it should, so that walls keep their seams.
float SeamShadow(vec3 place) {
    float width = max(0.6 * Rounding, 1.2 * max(length(dFdx(place)), length(dFdy(place))));
    float groove = max(max(FindGroove(edge0, width), FindGroove(edge1, width)),
                       max(FindGroove(edge2, width), FindGroove(edge3, width)));
    return 1.0 - 0.45 * sqrt(0.6 * Rounding / width) * groove;
}

vec3 RoundNormal(vec3 place, vec3 normal) {
    vec3 right = dFdx(place), up = dFdy(place), face = cross(right, up);
    vec3 byX = cross(up, face), byY = cross(face, right);
    // Seen from afar the rounding is narrower than a pixel and would flicker: it becomes wider, and fainter by as much.
    float width = max(Rounding, 2.0 * max(length(right), length(up)));
    vec3 lean = LeanToEdge(edge0, byX, byY, normal, width) + LeanToEdge(edge1, byX, byY, normal, width) +
                LeanToEdge(edge2, byX, byY, normal, width) + LeanToEdge(edge3, byX, byY, normal, width);
    return normalize(normal + Rounding / width * lean);
}
