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

/** Call it while all neighbouring pixels still run: the value here, and how it grows to the right and upwards. */
vec3 tangentPlane() {
  float here = planarDepth(linearDepth(gl_FragCoord.z));
  return vec3(here, dFdx(here), dFdy(here));
}

float ambientOcclusion(vec3 plane) {
  float depth = uOrtho ? plane.x : 1.0 / plane.x;
  float radius = uAoRadiusPx * uWorldPerPxAt1 * (uOrtho ? 1.0 : depth);
  vec2 texels = vec2(textureSize(uDepthTex, 0));
  // Each pixel looks in directions of its own, or the few taps would show as rings.
  float turn = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) * 6.2831853;
  float sum = 0.0;
  for (int i = 0; i < AO_TAPS; i += 1) {
    float angle = turn + float(i) * GOLDEN_ANGLE;
    float reach = uAoRadiusPx * (0.25 + 0.75 * fract(float(i) * 0.618034 + 0.31));
    vec2 tap = (gl_FragCoord.xy + vec2(cos(angle), sin(angle)) * reach) / uViewportPx;
    // The plane has to be asked about the very point that the depth was taken at.
    vec2 centre = (floor(tap * texels) + 0.5) / texels;
    vec2 offset = centre * uViewportPx - gl_FragCoord.xy;
    float expected = plane.x + dot(plane.yz, offset);
    if (!uOrtho) expected = 1.0 / max(expected, 1e-9);
    float nearer = expected - linearDepth(texture(uDepthTex, centre).r);
    // What stands far in front is another object, and shades nothing here.
    sum += clamp(nearer / radius, 0.0, 1.0) * (1.0 - smoothstep(2.0 * radius, 5.0 * radius, nearer));
  }
  return 1.0 - uAoStrength * sum / float(AO_TAPS);
}`;
