import type { ShaderSource } from "../graphics/shader-program.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { AMBIENT_OCCLUSION } from "./ambient-occlusion.ts";
import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { CURVATURE_COLOUR } from "./curvature-colour.ts";
import { HEADER } from "./header.ts";
import { MODEL_VERTEX } from "./model.ts";

/** The numbers of the looks in `uShading`. */
export const SHADING = { lit: 0, zebra: 1, curvature: 2 } as const;

/** The numbers in `uSides`: which sides of a body's surfaces are drawn. */
export const SIDES = { both: 0, inner: 1, outer: 2 } as const;

/** Shaded surfaces: two lights that follow the camera, light from the sky and the ground, and a coat of lacquer. */
export const LIT: ShaderSource = {
  vertex: `${HEADER}${MODEL_VERTEX}
layout(location = ${INPUT.normal}) in vec3 aNormal;
layout(location = ${INPUT.curvature}) in float aCurvature;
out vec3 vWorld;
out vec3 vNormal;
out float vCurvature;
flat out float vTurnsOver;
${CLIP_VERTEX}
void main() {
  vec4 world = aModel * vec4(aPosition, 1.0);
  passClipDistance(world.xyz);
  vWorld = world.xyz;
  vNormal = mat3(aModel) * aNormal;
  vCurvature = aCurvature;
  vTurnsOver = determinant(mat3(aModel));
  gl_Position = uViewProj * world;
}`,
  fragment: `${HEADER}
in vec3 vWorld;
in vec3 vNormal;
in float vCurvature;
/** Negative for a mirrored copy, whose triangles run the other way round. */
flat in float vTurnsOver;
uniform vec3 uColor;
uniform float uAlpha;
uniform vec3 uEmissive;
uniform int uShading;
uniform int uSides;
uniform bool uClipEnabled;
uniform vec3 uEye;
uniform bool uOrtho;
uniform vec3 uViewDir;
uniform vec3 uUp;
uniform vec3 uKeyDir;
uniform vec3 uFillDir;
uniform vec3 uSky;
uniform vec3 uGround;
uniform float uKeyStrength;
uniform float uRoughness;
uniform float uSpecular;
uniform float uMetalness;
uniform float uClearcoat;
uniform float uWrap;
uniform float uZebra;
out vec4 outColor;
${CLIP_FRAGMENT}
${AMBIENT_OCCLUSION}
${CURVATURE_COLOUR}

vec3 linear(vec3 colour) {
  return pow(colour, vec3(2.2));
}

/** The height above the horizon that is mirrored here, counted in stripes; the stripes stay put when the part turns. */
float zebraPosition(vec3 normal, vec3 toEye) {
  return asin(clamp(dot(reflect(-toEye, normal), uUp), -1.0, 1.0)) / 3.14159265 * uZebra;
}

float zebraGrey(float position, float width) {
  // Flat faces in a parallel view mirror a single height: without a width the stripe would have no defined edge.
  float blur = max(1.2 * width, 1e-4);
  return mix(0.06, 0.95, smoothstep(0.5 - blur, 0.5 + blur, 2.0 * abs(fract(position) - 0.5)));
}

vec3 shade(vec3 base, vec3 n, vec3 v, float occlusion) {
  float rough = clamp(uRoughness, 0.04, 1.0);
  float shininess = mix(900.0, 6.0, rough);
  float rim = pow(1.0 - max(dot(n, v), 0.0), 5.0);
  vec3 sky = linear(uSky);
  vec3 ground = linear(uGround);

  float key = dot(n, uKeyDir);
  float keyDiffuse = max((key + uWrap) / (1.0 + uWrap), 0.0);
  float fillDiffuse = max(dot(n, uFillDir), 0.0);
  float mirrored = max(dot(n, normalize(uKeyDir + v)), 0.0);
  float highlight = key > 0.0 ? pow(mirrored, shininess) * (shininess + 8.0) / 64.0 : 0.0;

  vec3 ambient = mix(ground, sky, 0.5 * n.z + 0.5);
  vec3 diffuse = base * (1.0 - 0.85 * uMetalness);
  vec3 colour = diffuse * (0.42 * ambient + (0.72 * keyDiffuse + 0.22 * fillDiffuse) * uKeyStrength);
  vec3 highlightColour = mix(vec3(0.04 + 0.2 * uSpecular), base, uMetalness);
  colour += highlightColour * highlight * (0.25 + uSpecular) * 0.9 * uKeyStrength;

  vec3 surroundings = mix(ground, 1.3 * sky, smoothstep(-0.2, 0.4, reflect(-v, n).z));
  colour += surroundings * base * uMetalness * mix(0.9, 0.35, rough);
  colour += surroundings * (0.6 * rim + 0.04) * uClearcoat;
  colour += pow(mirrored, 350.0) * uClearcoat * 1.4;
  colour += base * rim * 0.08;
  return colour * occlusion + linear(uEmissive);
}

void main() {
  vec3 n = normalize(vNormal);
  vec3 v = uOrtho ? uViewDir : normalize(uEye - vWorld);
  // Slopes between pixels count only while none of them has been given up.
  float occlusion = uAo ? ambientOcclusion() : 1.0;
  float stripe = 0.0;
  float stripeWidth = 0.0;
  if (uShading == ${SHADING.zebra}) {
    stripe = zebraPosition(n, v);
    stripeWidth = fwidth(stripe);
  }
  discardClipped();
  bool isInner = gl_FrontFacing != vTurnsOver > 0.0;
  if (uSides == (isInner ? ${SIDES.outer} : ${SIDES.inner})) discard;
  if (isInner) {
    // The inside of a body that the section plane has opened.
    if (uClipEnabled) {
      outColor = vec4(uColor * 0.42, uAlpha);
      return;
    }
    n = -n;
  }
  if (uShading == ${SHADING.zebra}) {
    float grey = zebraGrey(stripe, stripeWidth) * (0.8 + 0.2 * max(dot(n, v), 0.0)) * occlusion;
    outColor = vec4(vec3(grey), uAlpha);
    return;
  }
  vec3 base = linear(uShading == ${SHADING.curvature} ? curvatureColour(vCurvature) : uColor);
  outColor = vec4(pow(max(shade(base, n, v, occlusion), 0.0), vec3(1.0 / 2.2)), uAlpha);
}`,
};
