uniform sampler2D DepthMap;
uniform float near, far;

// 1 / distance from the eye. On a flat surface it changes evenly over the picture, which the distance does not.
float Nearness(vec2 place) {
    float z = 2.0 * texture2D(DepthMap, place).x - 1.0;
    return (far - z * (far - near)) / (near * far);
}

// The change from one pixel to the next, to the right and upwards; beside an edge, on the side where the surface goes on.
vec2 FindSlope(vec2 place, float here, vec2 pixel) {
    vec2 across = vec2(pixel.x, 0.0), upwards = vec2(0.0, pixel.y);
    vec2 before = here - vec2(Nearness(place - across), Nearness(place - upwards));
    vec2 after = vec2(Nearness(place + across), Nearness(place + upwards)) - here;
    return vec2(abs(before.x) < abs(after.x) ? before.x : after.x, abs(before.y) < abs(after.y) ? before.y : after.y);
}
