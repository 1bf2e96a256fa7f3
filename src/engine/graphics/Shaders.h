/*
 * Holds the GLSL text of three pairs of shaders: solids in the world, flat textured sheets, and a
 * last pass over the whole picture. The defines that switch parts on must stand before the text,
 * and LIT, SHADOWS and OPEN must agree within the solid pair, as they decide what one stage hands
 * to the other. Solid colours are squared and lit at the corners, and the fragment stage takes the
 * root again unless mixesLight is set. Normals are divided by the squared lengths of the place's
 * axes, which keeps them upright under uneven scale while those axes are perpendicular.
 */
#pragma once

// What the graphics card runs. Light is added up in linear colours; the picture turns them back.
namespace Engine::Shaders {

// All light but its shadows is found at the corners, which even software draws fast.
constexpr const char* solidVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in mat4 place;
layout(location = 6) in vec4 color;
layout(location = 7) in vec4 glow;
uniform mat4 view;
uniform vec3 eye;
uniform float nearer;
#ifdef LIT
uniform mat4 shadowView;
uniform vec3 toLight;
uniform vec3 sun;
uniform vec3 above;
uniform vec3 below;
uniform vec3 rim;
uniform vec3 back;
uniform vec4 lampPlaces[12];
uniform vec3 lampColors[12];
uniform int lampCount;
uniform float surfaceSize;
uniform bool isFigure;
out vec3 lit;
#ifdef SHADOWS
out vec3 direct; // as far as it isn't in the shadow
out vec3 shadowPoint;
#endif
out vec2 fromEye;
out vec2 surfacePoint;
// Begins at a lower corner of each face; a lying face is as wide as its longer side.
vec2 PointOnSurface(vec3 size) {
    vec3 point = (position + 0.5) * (surfaceSize > 0.0 ? size / surfaceSize : vec3(1));
    vec3 side = abs(normal);
    vec2 found = side.x > 0.5 ? point.zy : side.z > 0.5 ? point.xy : size.z > size.x ? point.zx : point.xz;
    return vec2(found.x, 1.0 - found.y);
}
vec3 LampsAt(vec3 point, vec3 facing) {
    vec3 light = vec3(0);
    for (int i = 0; i < lampCount; ++i) {
        vec3 way = lampPlaces[i].xyz - point;
        float square = dot(way, way);
        float near = max(1.0 - square * lampPlaces[i].w, 0.0);
        light += lampColors[i] * (near * near * (0.35 + 0.65 * max(dot(facing, way) * inversesqrt(square), 0.0)));
    }
    return light;
}
#endif
out vec4 ownColor;
#ifdef OPEN
out vec3 worldPoint;
#endif
void main() {
    vec4 world = place * vec4(position, 1);
    world.xyz += normalize(eye - world.xyz) * nearer;
#ifdef OPEN
    worldPoint = world.xyz;
#endif
    gl_Position = view * world;
    ownColor = vec4(color.rgb * color.rgb, color.a);
#ifdef LIT
    vec3 squares = vec3(dot(place[0], place[0]), dot(place[1], place[1]), dot(place[2], place[2]));
    vec3 facing = normalize(mat3(place) * (normal / squares));
    fromEye = world.xz - eye.xz;
    float edge = isFigure ? pow(max(1.0 - abs(dot(facing, normalize(world.xyz - eye))), 0.0), 2.5) * 0.6 : 1.0;
    vec3 fromSun = ownColor.rgb * sun * max(dot(facing, toLight), 0.0);
    lit = ownColor.rgb * (mix(below, above, 0.5 + 0.5 * facing.y) + LampsAt(world.xyz, facing)) +
               glow.rgb * glow.rgb * glow.a * edge;
    if (rim != vec3(0)) {
        float side = max(1.0 - max(dot(facing, normalize(eye - world.xyz)), 0.0), 0.0);
        lit += rim * (pow(side, 2.5) * max(dot(facing, back) + 0.35, 0.0));
    }
#ifdef SHADOWS
    direct = fromSun;
    shadowPoint = (shadowView * vec4(world.xyz + 0.04 * facing, 1)).xyz * 0.5 + 0.5;
#else
    lit += fromSun;
#endif
    surfacePoint = PointOnSurface(sqrt(squares));
#endif
})";

// Haze is mixed in after light and surface, so it hides both. Its share grows with the squared
// distance along the ground: to run from 100 to 200 metres, hazeReach is 1/30000 and 1/3, which
// gives about 0.42 at 150. With SOFT, opacity falls to nothing where the fragment meets the solid
// behind it: 0.25 metres in front of it leaves 0.4, and from 0.625 metres on nothing is lost. With
// OPEN, an opened of 0.4 drops what lies more than 3 metres above openBottom. The final root
// undoes the squaring, so an unlit 0.5 becomes 0.25 and then 0.5 again.
constexpr const char* solidFragment = R"(
in vec4 ownColor;
uniform bool mixesLight; // the card then turns the colours back
out vec4 result;
#ifdef LIT
in vec3 lit;
#ifdef SHADOWS
in vec3 direct;
in vec3 shadowPoint;
#endif
in vec2 fromEye;
in vec2 surfacePoint;
uniform vec3 haze;
uniform vec2 hazeReach;
uniform sampler2D surface;
uniform sampler2DShadow shadows;
#endif
#ifdef SOFT
uniform sampler2D depths; // of the solids
uniform vec2 lens;        // turns them into metres
#endif
#ifdef OPEN
in vec3 worldPoint;
uniform float openBottom;
uniform float opened; // so far down from its top it isn't drawn, as a share
#endif
void main() {
#ifdef OPEN
    const float highest = 5.0; // metres of what vanishes step by step
    if (worldPoint.y > openBottom + (1.0 - opened) * highest)
        discard;
#endif
#ifdef LIT
    vec3 seen = lit;
#ifdef SHADOWS
    // The mean of nine pixels, as each look mixes four: edges are soft, without teeth.
    vec2 aside = 0.5 / vec2(textureSize(shadows, 0));
    float light = 0.0;
    for (int i = 0; i < 4; ++i)
        light += texture(shadows, shadowPoint + vec3(aside * vec2(i % 2 * 2 - 1, i / 2 * 2 - 1), 0.0));
    seen += direct * (light * 0.25);
#endif
    float alpha = ownColor.a;
#ifdef SURFACE
    vec4 shade = texture(surface, surfacePoint);
    seen *= shade.rgb;
    alpha *= shade.a;
#endif
#ifdef SOFT
    float behind = lens.y / (texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r * 2.0 - 1.0 - lens.x);
    alpha *= clamp((behind - 1.0 / gl_FragCoord.w) * 1.6, 0.0, 1.0);
#endif
    seen = mix(seen, haze, clamp(dot(fromEye, fromEye) * hazeReach.x - hazeReach.y, 0.0, 1.0));
#else
    vec3 seen = ownColor.rgb;
    float alpha = ownColor.a;
#endif
    result = vec4(mixesLight ? seen : sqrt(seen), alpha);
})";

// The flip turns a uv.y of 1, the upper edge, into row 0 of the texture, so shares counted from
// the lower left corner fit here. The colour is neither squared here nor rooted in sheetFragment,
// so sheets mix in display colours. With DRAWN, that shader divides by opacity before tinting: a
// stored 0.25 at opacity 0.5 becomes 0.5 again, or blending by opacity would darken it twice. The
// lower bound of 0.004 avoids a division by zero where nothing was drawn. OUTLINE keeps only the
// opacity, PLAIN never looks at the image, and MASK discards nearly clear pixels so that they
// write nothing at all, not even depth or stencil.
constexpr const char* sheetVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 view;
out vec2 texturePoint;
out vec4 ownColor;
void main() {
    texturePoint = vec2(uv.x, 1.0 - uv.y); // textures have their first row at the top
    ownColor = color;
    gl_Position = view * vec4(position, 1);
})";

// The interface.
constexpr const char* sheetFragment = R"(
in vec2 texturePoint;
in vec4 ownColor;
uniform sampler2D image;
out vec4 result;
void main() {
    result = ownColor;
#ifndef PLAIN
    vec4 shown = texture(image, texturePoint);
#ifdef DRAWN
    shown.rgb /= max(shown.a, 0.004); // its colours are multiplied by its opacity
#endif
#ifdef OUTLINE
    shown.rgb = vec3(1.0);
#endif
    result *= shown;
#endif
#ifdef MASK
    if (result.a < 0.01)
        discard;
#endif
})";

// Over the whole picture of the world, as a triangle that covers it.
constexpr const char* screenVertex = R"(
out vec2 point;
void main() {
    point = vec2(gl_VertexID == 1 ? 2 : 0, gl_VertexID == 2 ? 2 : 0);
    gl_Position = vec4(point * 2.0 - 1.0, 0, 1);
})";

constexpr const char* screenFragment = R"(
in vec2 point;
uniform sampler2D image;
uniform float distortion;
uniform float lights;
uniform float lightsTime;
uniform float time;
uniform vec4 edge;
uniform vec4 waves[4];
uniform float waveWidth;
uniform float aspect;
uniform vec2 slip;
uniform float doubling;
uniform vec2 blur;
uniform float greyness;
uniform float fade;
uniform sampler2D colors;
uniform float colorShare;
out vec4 result;
float Chance(vec2 of) {
    return fract(sin(dot(of, vec2(12.9898, 78.233))) * 43758.5453);
}
// What the waves of explosions do to the way of light.
vec2 Bend() {
    vec2 bend = vec2(0);
    for (int i = 0; i < 4; ++i) {
        vec2 way = (point - waves[i].xy) * vec2(aspect, 1);
        float apart = (length(way) / max(waves[i].z, 0.001) - 1.0) / waveWidth;
        if (waves[i].w > 0.0 && abs(apart) < 1.0)
            bend -= normalize(way) / vec2(aspect, 1) * ((1.0 - apart * apart) * waves[i].w * waves[i].z * 0.2);
    }
    return bend;
}
// The middle stays sharp.
vec3 Seen(vec2 at) {
    const int samples = 20;
    float height = 2.0 * point.y - 1.0;
    float radius = blur.x * min((height * height + 0.000001) * blur.y, 1.0);
    if (radius < 0.0005)
        return texture(image, at).rgb;
    vec3 sum = vec3(0);
    for (int i = 0; i < samples; ++i) {
        float angle = 2.4 * float(i);
        vec2 way = vec2(cos(angle) / aspect, sin(angle)) * sqrt((float(i) + 0.5) / float(samples));
        sum += texture(image, at + radius * way).rgb;
    }
    return sum / float(samples);
}
// From a table of 16 pictures side by side, one for each amount of blue: red grows to the right and green downwards.
vec3 Graded(vec3 color) {
    vec3 place = clamp(color, 0.0, 1.0) * 15.0;
    float slice = min(floor(place.b), 14.0);
    vec2 at = (place.rg + 0.5) / vec2(256.0, 16.0);
    vec3 less = texture(colors, at + vec2(slice / 16.0, 0.0)).rgb;
    vec3 more = texture(colors, at + vec2((slice + 1.0) / 16.0, 0.0)).rgb;
    return mix(less, more, place.b - slice);
}
void main() {
    vec2 wave = vec2(sin(point.y * 17.0 + time * 3.0), cos(point.x * 13.0 + time * 2.3));
    vec2 apart = vec2(0.012 * distortion + 0.02 * doubling * (1.0 + 0.4 * sin(time * 40.0)), 0.0);
    vec2 at = point + 0.006 * distortion * wave + Bend();
    vec2 line = vec2(floor(point.y * 90.0), floor(time * 18.0));
    bool slips = Chance(line.yx * 0.37 + 0.5) < slip.y;
    if (slips)
        at.x += slip.x * (Chance(line) - 0.5);
    vec3 shown = Seen(at + apart);
    if (apart.x > 0.0)
        shown = (shown + Seen(at - apart)) * 0.5;
    if (colorShare > 0.0)
        shown = mix(shown, Graded(shown), colorShare);
    float grey = dot(shown, vec3(0.3, 0.59, 0.11));
    shown = mix(shown, vec3(0.35 + 0.65 * grey), 0.75 * distortion);
    shown = mix(shown, vec3(0.75, 0.9, 1.0) * (0.2 + grey), 0.5 * doubling);
    if (slips)
        shown = mix(shown, vec3(grey), 0.6);
    float beam = pow(0.5 + 0.5 * sin(point.x * 9.0 + point.y * 4.0 * sin(lightsTime * 0.7) + lightsTime * 2.0), 6.0);
    vec3 hue = 0.5 + 0.5 * cos(lightsTime * 1.3 + point.x * 4.0 + vec3(0.0, 2.1, 4.2));
    shown += lights * 0.4 * beam * hue * (1.0 - 0.5 * point.y);
    shown = mix(shown, edge.rgb, edge.a * smoothstep(0.3, 0.75, distance(point, vec2(0.5))));
    shown = mix(shown, vec3(dot(shown, vec3(0.3, 0.59, 0.11))), greyness) * (1.0 - fade);
    result = vec4(shown, 1);
})";

} // namespace Engine::Shaders
