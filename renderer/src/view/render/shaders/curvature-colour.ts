/*
 * Builds the shader code that colours a surface by its signed curvature, with the palette written
 * in as constants. The sign picks the palette and the logarithm of the radius the strength: for a
 * range of (0, 2), curvature 0.1 means radius 10 and t = 0.5, the middle colour.
 */
import { CURVATURE_COLOURS } from "../curvature-colours.ts";
import type { Rgb } from "../frame.ts";

const { flat, convex, concave } = CURVATURE_COLOURS;

/**
 * Fixed decimals keep the point that a float needs in GLSL: 1 becomes 1.000.
 */
const vec3 = (colour: Rgb): string => `vec3(${colour.map((part) => part.toFixed(3)).join(", ")})`;

/** For fragment shaders: the same as `curvatureColour`. */
export const CURVATURE_COLOUR = `
/** The base 10 logarithms of the widest and the tightest radius that are told apart, as (tightest, widest). */
uniform vec2 uCurvRange;

vec3 curvatureColour(float curvature) {
  const vec3 flatColour = ${vec3(flat)};
  float amount = abs(curvature);
  if (amount < 1e-9) return flatColour;
  float logRadius = -log(amount) / log(10.0);
  float t = clamp((uCurvRange.y - logRadius) / (uCurvRange.y - uCurvRange.x), 0.0, 1.0);
  vec3 middle = curvature > 0.0 ? ${vec3(convex.middle)} : ${vec3(concave.middle)};
  vec3 strong = curvature > 0.0 ? ${vec3(convex.strong)} : ${vec3(concave.strong)};
  return t < 0.5 ? mix(flatColour, middle, 2.0 * t) : mix(middle, strong, 2.0 * t - 1.0);
}`;
