// Of full-screen passes. Set 0 is the place in the targets, set 1 that in the view, from 0 to 1 from the left and from
// the top: the view is often smaller than its targets.

// From one pixel to the next, to the right and upwards.
vec2 FindPixel() { return vec2(dFdx(gl_TexCoord[0].x), dFdy(gl_TexCoord[0].y)); }

// How much of the targets the view takes up.
vec2 FindViewShare() { return vec2(gl_TexCoord[0].x, 1.0 - gl_TexCoord[0].y) / gl_TexCoord[1].xy; }

// The nearest place in the view: what lies beside it belongs to nobody.
vec2 KeepInView(vec2 place, vec2 viewShare, vec2 pixel) {
    return clamp(place, vec2(0.0, 1.0 - viewShare.y) + 0.5 * pixel, vec2(viewShare.x, 1.0) - 0.5 * pixel);
}
