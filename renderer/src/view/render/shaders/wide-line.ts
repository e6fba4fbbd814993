import type { ShaderSource } from "../graphics/shader-program.ts";
import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";

/** In texels of three numbers. */
const SEGMENT_TEXELS = { colour: 2, silhouette: 4, pick: 2 } as const;

/**
 * Each segment is a rectangle on the screen, made of six vertices that know nothing but their number: they read the
 * ends from a texture.
 */
export const wideLineVertex = (variant: keyof typeof SEGMENT_TEXELS): string => `${HEADER}
uniform sampler2D uSegments;
/** Where the batch begins in the texture, and its first segment. */
uniform int uStart;
uniform int uFirst;
uniform mat4 uModel;
uniform mat4 uViewProj;
uniform vec2 uViewportPx;
uniform float uWidthPx;
uniform float uDepthBias;
/** The place beside the line and along it, in pixels. Both are multiplied by w, to vary evenly over the screen. */
out vec3 vLine;
${CLIP_VERTEX}

vec3 texel(sampler2D numbers, int index) {
  int width = textureSize(numbers, 0).x;
  return texelFetch(numbers, ivec2(index % width, index / width), 0).xyz;
}

const float NEAREST_W = 1e-5;

/** How far an end that lies behind the eye has to move towards the other one. */
float pastEye(float w, float otherW) {
  return w < NEAREST_W ? (NEAREST_W - w) / (otherW - w) : 0.0;
}
${variant === "silhouette" ? FACING : ""}
${variant === "pick" ? PASS_ID : ""}
void main() {
  int segment = uFirst + gl_VertexID / 6;
  int corner = gl_VertexID % 6;
  bool atEnd = corner == 1 || corner == 2 || corner == 4;
  float side = corner == 2 || corner == 4 || corner == 5 ? 1.0 : -1.0;
  int first = uStart + segment * ${SEGMENT_TEXELS[variant]};

  vec3 a = (uModel * vec4(texel(uSegments, first), 1.0)).xyz;
  vec3 b = (uModel * vec4(texel(uSegments, first + 1), 1.0)).xyz;
  vec4 clipA = uViewProj * vec4(a, 1.0);
  vec4 clipB = uViewProj * vec4(b, 1.0);
  vLine = vec3(0.0, 0.0, 1.0);
  vClip = 0.0;
  ${variant === "pick" ? "passId(segment);" : ""}
  bool isHidden = max(clipA.w, clipB.w) < NEAREST_W${variant === "silhouette" ? " || !isSilhouette(first, 0.5 * (a + b))" : ""};
  if (isHidden) {
    gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
    return;
  }
  float moveA = pastEye(clipA.w, clipB.w);
  float moveB = pastEye(clipB.w, clipA.w);
  vec4 frontA = mix(clipA, clipB, moveA);
  vec4 frontB = mix(clipB, clipA, moveB);
  vec2 screenA = frontA.xy / frontA.w * uViewportPx * 0.5;
  vec2 screenB = frontB.xy / frontB.w * uViewportPx * 0.5;
  vec2 span = screenB - screenA;
  float len = length(span);
  vec2 along = len > 1e-6 ? span / len : vec2(1.0, 0.0);
  // One pixel more on all sides, for the soft rim.
  float reach = 0.5 * uWidthPx + 1.0;

  vec4 end = atEnd ? frontB : frontA;
  vec2 place = (atEnd ? screenB + along * reach : screenA - along * reach) + vec2(-along.y, along.x) * side * reach;
  passClipDistance(atEnd ? mix(b, a, moveB) : mix(a, b, moveA));
  vLine = vec3(side * reach, atEnd ? len + reach : -reach, 1.0) * end.w;
  gl_Position = vec4(place * 2.0 / uViewportPx * end.w, end.z - uDepthBias, end.w);
}`;

const FACING = `
uniform vec3 uEye;
uniform bool uOrtho;
uniform vec3 uViewDir;

/** Whether one of the triangles at the edge faces the eye and the other one doesn't. */
bool isSilhouette(int first, vec3 middle) {
  vec3 toEye = uOrtho ? uViewDir : uEye - middle;
  mat3 turn = mat3(uModel);
  return dot(turn * texel(uSegments, first + 2), toEye) * dot(turn * texel(uSegments, first + 3), toEye) <= 0.0;
}`;

const PASS_ID = `
uniform sampler2D uLocal;
uniform int uLocalStart;
uniform uint uBase;
flat out uint vId;

void passId(int segment) {
  vId = uBase + uint(texel(uLocal, uLocalStart + segment / 3)[segment % 3] + 0.5);
}`;

const COLOUR_FRAGMENT = `${HEADER}
in vec3 vLine;
uniform vec4 uColor;
uniform float uWidthPx;
uniform float uDashPx;
out vec4 outColor;
${CLIP_FRAGMENT}
void main() {
  discardClipped();
  vec2 place = vLine.xy / vLine.z;
  float coverage = clamp(0.5 * uWidthPx + 0.5 - abs(place.x), 0.0, 1.0);
  bool isGap = uDashPx > 0.0 && mod(place.y, 2.0 * uDashPx) > uDashPx;
  if (isGap || coverage <= 0.0) discard;
  outColor = vec4(uColor.rgb, uColor.a * coverage);
}`;

export const LINE: ShaderSource = { vertex: wideLineVertex("colour"), fragment: COLOUR_FRAGMENT };
export const SILHOUETTE: ShaderSource = { vertex: wideLineVertex("silhouette"), fragment: COLOUR_FRAGMENT };
