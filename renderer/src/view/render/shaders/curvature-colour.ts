/** For fragment shaders: warm where the surface bulges outwards, cold where it is hollow, stronger the tighter it is. */
export const CURVATURE_COLOUR = `
/** The base 10 logarithms of the widest and the tightest radius that are told apart, as (tightest, widest). */
uniform vec2 uCurvRange;

vec3 curvatureColour(float curvature) {
  const vec3 flatColour = vec3(0.55, 0.62, 0.55);
  float amount = abs(curvature);
  if (amount < 1e-9) return flatColour;
  float logRadius = -log(amount) / log(10.0);
  float t = clamp((uCurvRange.y - logRadius) / (uCurvRange.y - uCurvRange.x), 0.0, 1.0);
  vec3 middle = curvature > 0.0 ? vec3(0.95, 0.85, 0.25) : vec3(0.25, 0.8, 0.9);
  vec3 strong = curvature > 0.0 ? vec3(0.9, 0.2, 0.15) : vec3(0.15, 0.3, 0.9);
  return t < 0.5 ? mix(flatColour, middle, 2.0 * t) : mix(middle, strong, 2.0 * t - 1.0);
}`;
