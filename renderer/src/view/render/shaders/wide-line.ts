/*
 * Turns line segments into screen rectangles of a set pixel width, from one pair of GLSL texts
 * that a define in front tailors to curves, silhouettes or picking. The vertex shader works from
 * gl_VertexID alone: vertex 13 is corner 1 of segment 2, whose ends it reads from uSegments. It
 * brings ends from behind the eye forward to NEAREST_W before dividing by w, widens the segment in
 * pixels, and passes vLine and vLength on. The fragment shader divides vLine by its third part to
 * get back to pixels, then works out the soft rim, round ends and dashes.
 */
import type { ShaderSource } from "../graphics/shader-program.ts";

import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";

/**
 * Each segment is a rectangle on the screen, made of six vertices that know nothing but their number: they read the
 * ends from a texture. CURVE, SILHOUETTE or PICK says what the segments are.
 */
const VERTEX = `
#ifdef SILHOUETTE
const int SEGMENT_TEXELS = 4;
#else
const int SEGMENT_TEXELS = 2;
#endif

uniform sampler2D uSegments;
/** Where the batch begins in the texture, the segment to start with, and the last one that there is. */
uniform int uStart;
uniform int uFirst;
uniform int uLast;
uniform mat4 uModel;
uniform mat4 uViewProj;
uniform vec2 uViewportPx;
uniform float uWidthPx;
uniform float uDepthBias;
/** The place beside the line and along it, in pixels. Both are multiplied by w, to vary evenly over the screen. */
out vec3 vLine;
flat out float vLength;
${CLIP_VERTEX}

const float NEAREST_W = 1e-5;

vec3 texel(sampler2D numbers, int index) {
  int width = textureSize(numbers, 0).x;
  return texelFetch(numbers, ivec2(index % width, index / width), 0).xyz;
}

vec4 toClip(vec3 point) {
  return uViewProj * (uModel * vec4(point, 1.0));
}

/** In pixels from the middle. */
vec2 toScreen(vec4 clip) {
  return clip.xy / clip.w * uViewportPx * 0.5;
}

vec2 leftOf(vec2 direction) {
  return vec2(-direction.y, direction.x);
}

/** How far an end that lies behind the eye has to move towards the other one. */
float pastEye(float w, float otherW) {
  return w < NEAREST_W ? (NEAREST_W - w) / (otherW - w) : 0.0;
}

#ifdef CURVE
uniform float uDashPx;
flat out float vDashStart;

/**
 * The segments of a curve share their corners where they meet, or translucent curves would be darker there. For a line
 * half of whose width is one pixel, the corner to the left of the joint; nothing at an end or at a sharp bend.
 */
vec2 sharedCorner(int segment, bool atEnd, vec3 joint, vec2 screenJoint, vec2 along) {
  int other = segment + (atEnd ? 1 : -1);
  if (other < 0 || other > uLast) return vec2(0.0);
  int first = uStart + other * SEGMENT_TEXELS;
  if (texel(uSegments, atEnd ? first : first + 1) != joint) return vec2(0.0);
  vec4 far = toClip(texel(uSegments, atEnd ? first + 1 : first));
  if (far.w < NEAREST_W) return vec2(0.0);
  vec2 span = (toScreen(far) - screenJoint) * (atEnd ? 1.0 : -1.0);
  float len = length(span);
  if (len < 1e-6) return vec2(0.0);
  float cosine = dot(span / len, along);
  return cosine > 0.5 ? leftOf(span / len + along) / (1.0 + cosine) : vec2(0.0);
}

/** Dashes go on from one segment of a curve to the next, but start anew after so many to keep the way back short. */
const int DASH_RUN = 32;

float lengthBefore(int segment, vec3 joint, vec2 screenJoint) {
  float total = 0.0;
  for (int i = segment; i % DASH_RUN != 0; i -= 1) {
    int before = uStart + (i - 1) * SEGMENT_TEXELS;
    if (texel(uSegments, before + 1) != joint) break;
    joint = texel(uSegments, before);
    vec4 clip = toClip(joint);
    if (clip.w < NEAREST_W) break;
    vec2 next = toScreen(clip);
    total += distance(next, screenJoint);
    screenJoint = next;
  }
  return total;
}
#endif

#ifdef SILHOUETTE
uniform vec3 uEye;
uniform bool uOrtho;
uniform vec3 uViewDir;

/** Whether one of the triangles at the edge faces the eye and the other one doesn't. */
bool isSilhouette(int first, vec3 middle) {
  vec3 toEye = uOrtho ? uViewDir : uEye - (uModel * vec4(middle, 1.0)).xyz;
  mat3 turn = mat3(uModel);
  return dot(turn * texel(uSegments, first + 2), toEye) * dot(turn * texel(uSegments, first + 3), toEye) <= 0.0;
}
#endif

#ifdef SILHOUETTE
/**
 * The surface comes forward so steeply beside a silhouette that it hides most of the line's inner half, so the line is
 * moved outwards by a part of its width.
 */
vec2 moveOutwards(int first, vec3 a, vec2 screenA, vec2 along) {
  vec3 outwards = texel(uSegments, first + 2) + texel(uSegments, first + 3);
  float side = sign(dot(toScreen(toClip(a + outwards)) - screenA, leftOf(along)));
  return 0.25 * uWidthPx * side * leftOf(along);
}
#endif

#ifdef PICK
uniform sampler2D uLocal;
uniform int uLocalStart;
uniform uint uBase;
flat out uint vId;
#endif

void main() {
  int segment = uFirst + gl_VertexID / 6;
  int corner = gl_VertexID % 6;
  bool atEnd = corner == 1 || corner == 2 || corner == 4;
  float side = corner == 2 || corner == 4 || corner == 5 ? 1.0 : -1.0;

  int first = uStart + segment * SEGMENT_TEXELS;
  vec3 a = texel(uSegments, first);
  vec3 b = texel(uSegments, first + 1);
  vec4 clipA = toClip(a);
  vec4 clipB = toClip(b);
  bool isShown = max(clipA.w, clipB.w) >= NEAREST_W;
#ifdef SILHOUETTE
  isShown = isShown && isSilhouette(first, 0.5 * (a + b));
#endif
#ifdef PICK
  vId = uBase + uint(texel(uLocal, uLocalStart + segment / 3)[segment % 3] + 0.5);
#endif
#ifdef CURVE
  vDashStart = 0.0;
#endif
  if (!isShown) {
    gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
    vLine = vec3(0.0, 0.0, 1.0);
    vLength = 0.0;
    vClip = 0.0;
    return;
  }

  float moveA = pastEye(clipA.w, clipB.w);
  float moveB = pastEye(clipB.w, clipA.w);
  vec4 frontA = mix(clipA, clipB, moveA);
  vec4 frontB = mix(clipB, clipA, moveB);
  vec2 screenA = toScreen(frontA);
  vec2 screenB = toScreen(frontB);
  vec2 span = screenB - screenA;
  float len = length(span);
  vec2 along = len > 1e-6 ? span / len : vec2(1.0, 0.0);

  vec4 end = atEnd ? frontB : frontA;
  vec2 screenEnd = atEnd ? screenB : screenA;
  // One pixel more than half the width, for the soft rim.
  float reach = 0.5 * uWidthPx + 1.0;
  vec2 offset = reach * (side * leftOf(along) + (atEnd ? along : -along));
#ifdef SILHOUETTE
  if (moveA + moveB == 0.0) screenEnd += moveOutwards(first, a, screenA, along);
#endif
#ifdef CURVE
  if (len > 1e-6 && moveA + moveB == 0.0) {
    vec2 shared = sharedCorner(segment, atEnd, atEnd ? b : a, screenEnd, along);
    if (shared != vec2(0.0)) offset = side * reach * shared;
  }
  if (uDashPx > 0.0) vDashStart = lengthBefore(segment, a, screenA);
#endif
  vLength = len;
  vLine = vec3(side * reach, (atEnd ? len : 0.0) + dot(offset, along), 1.0) * end.w;
  passClipDistance((uModel * vec4(atEnd ? mix(b, a, moveB) : mix(a, b, moveA), 1.0)).xyz);
  gl_Position = vec4((screenEnd + offset) * 2.0 / uViewportPx * end.w, end.z - uDepthBias, end.w);
}`;

/**
 * The place along the line runs from 0 to vLength, and what lies beyond either end counts towards
 * the distance, which rounds the ends. For a width of 2, coverage is 1 up to half a pixel from the
 * middle, 0.5 at one pixel and 0 at 1.5, so the vertex shader's extra pixel of reach is enough.
 * With dashes of 4, each 8 pixels hold 4 drawn and 4 left out. Discarded pixels leave no depth
 * behind, so a gap hides nothing.
 */
const FRAGMENT = `
in vec3 vLine;
flat in float vLength;
uniform vec4 uColor;
uniform float uWidthPx;
uniform float uDashPx;
#ifdef CURVE
flat in float vDashStart;
#else
const float vDashStart = 0.0;
#endif
out vec4 outColor;
${CLIP_FRAGMENT}
void main() {
  discardClipped();
  vec2 place = vLine.xy / vLine.z;
  float beyondEnds = max(max(-place.y, place.y - vLength), 0.0);
  float coverage = clamp(0.5 * uWidthPx + 0.5 - length(vec2(place.x, beyondEnds)), 0.0, 1.0);
  bool isGap = uDashPx > 0.0 && mod(vDashStart + place.y, 2.0 * uDashPx) > uDashPx;
  if (isGap || coverage <= 0.0) discard;
  outColor = vec4(uColor.rgb, uColor.a * coverage);
}`;

/**
 * The define follows the header because a GLSL version directive may have only blanks and comments
 * before it. Both stages need the same one: a fragment shader that reads vDashStart doesn't link
 * with a vertex shader that doesn't write it.
 */
const CURVE = `${HEADER}#define CURVE\n`;
/**
 * Makes the vertex shader step by four texels a segment: two ends, then the normals of the two
 * triangles at the edge. Data laid out for curves, with two texels each, would be misread.
 */
const SILHOUETTE_EDGES = `${HEADER}#define SILHOUETTE\n`;

/**
 * Neighbours share corners where a curve bends by less than 60°; at a straight joint the cosine is
 * 1, so the corner is leftOf(2 * along) / 2, one reach to the left. Dashes add up the segments
 * before, back to a multiple of 32: segment 70 measures 69 down to 64.
 */
export const LINE: ShaderSource = { vertex: CURVE + VERTEX, fragment: CURVE + FRAGMENT };
export const SILHOUETTE: ShaderSource = { vertex: SILHOUETTE_EDGES + VERTEX, fragment: SILHOUETTE_EDGES + FRAGMENT };
/** Passes on the pick id of each segment. */
export const PICK_LINE_VERTEX = `${HEADER}#define PICK\n${VERTEX}`;
