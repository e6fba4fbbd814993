/**
 * For fragment shaders: darkens a place by how far its surroundings stand out of its own tangent plane, read from a
 * depth image of half the size.
 */
export const AMBIENT_OCCLUSION = `
uniform bool uAo;
uniform sampler2D uDepthTex;
uniform vec2 uViewportPx;
uniform float uAoRadiusPx;
uniform float uAoStrength;
uniform float uNear;
uniform float uFar;
uniform float uWorldPerPxAt1;

const int AO_TAPS = 8;
const float GOLDEN_ANGLE = 2.3999632;

float linearDepth(float windowDepth) {
  float z = 2.0 * windowDepth - 1.0;
  if (uOrtho) return 0.5 * (z * (uFar - uNear) + uFar + uNear);
  return 2.0 * uNear * uFar / (uFar + uNear - z * (uFar - uNear));
}

/** What varies linearly over a plane on the screen: the depth in a parallel view, else its inverse. */
float planarDepth(float depth) {
  return uOrtho ? depth : 1.0 / depth;
}

/**
 * The mean over the four pixels that are always drawn together. Half of the places they look at differ between the
 * columns and half between the rows, which makes it exact even where a driver takes the same slopes for all four.
 */
float meanOfFour(float value) {
  vec2 toNeighbour = 1.0 - 2.0 * mod(floor(gl_FragCoord.xy), 2.0);
  value += 0.5 * toNeighbour.x * dFdx(value);
  return value + 0.5 * toNeighbour.y * dFdy(value);
}

/** Call it while all neighbouring pixels still run. */
float ambientOcclusion() {
  float depth = linearDepth(gl_FragCoord.z);
  // The tangent plane: the value here, and how it grows to the right and upwards.
  float here = planarDepth(depth);
  vec2 slope = vec2(dFdx(here), dFdy(here));
  float radius = uAoRadiusPx * uWorldPerPxAt1 * (uOrtho ? 1.0 : depth);
  vec2 texels = vec2(textureSize(uDepthTex, 0));
  vec2 parity = mod(floor(gl_FragCoord.xy), 2.0);
  float sum = 0.0;
  for (int i = 0; i < AO_TAPS; i += 1) {
    float place = 2.0 * float(i) + (2 * i < AO_TAPS ? parity.x : parity.y);
    float angle = place * GOLDEN_ANGLE;
    float reach = uAoRadiusPx * (0.25 + 0.75 * fract(place * 0.618034 + 0.31));
    vec2 tap = (gl_FragCoord.xy + vec2(cos(angle), sin(angle)) * reach) / uViewportPx;
    // The plane has to be asked about the very point that the depth was taken at, which lies within the picture.
    vec2 centre = (clamp(floor(tap * texels), vec2(0.0), texels - 1.0) + 0.5) / texels;
    float expected = here + dot(slope, centre * uViewportPx - gl_FragCoord.xy);
    if (!uOrtho) expected = 1.0 / max(expected, 1e-9);
    float nearer = expected - linearDepth(texture(uDepthTex, centre).r);
    // What stands far in front is another object, and shades nothing here.
    sum += clamp(nearer / radius, 0.0, 1.0) * (1.0 - smoothstep(2.0 * radius, 5.0 * radius, nearer));
  }
  return 1.0 - uAoStrength * meanOfFour(sum) / float(AO_TAPS);
}`;
