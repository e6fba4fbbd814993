/*
 * Finds fillets and chamfers in a closed outline and restores the sharp corners under them. Each
 * segment is tested together with its two neighbours: if both are lines that meet in a plausible
 * corner, the middle segment is taken out, the lines are drawn out to the corner, and the blend is
 * recorded with its size and directions. The scan then starts over, as longer lines can change the
 * verdict on other segments.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { add2, cross2, dist2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { isNear } from "../geometry/axes.ts";

import { segmentLength, tangentAt, type Loop, type Segment2D } from "./segment.ts";

export type BlendSize =
  | { readonly kind: "fillet"; readonly radius: number }
  | { readonly kind: "chamfer"; readonly distance: number; readonly distance2: number };

export interface CornerBlend {
  readonly size: BlendSize;
  /** The sharp corner that the blend took the place of. */
  readonly corner: Vec2;
  /**
   * True for a right turn, which on a counter-clockwise loop is an inside corner.
   */
  readonly concave: boolean;
  readonly faces: readonly number[];
  readonly inDir: Vec2;
  readonly outDir: Vec2;
}

function blendBetween(before: Segment2D, middle: Segment2D, after: Segment2D, tolerance: number): CornerBlend | null {
  if (before.kind !== "line" || after.kind !== "line") return null;
  const [inDir, outDir] = [tangentAt(before, "b"), tangentAt(after, "a")];
  const turn = cross2(inDir, outDir);
  // Parallel lines have no single crossing point, and the division below would blow up.
  if (Math.abs(turn) < 1e-9) return null;
  // Distance from the end of the first line to the crossing point. With a line ending at (8, 0)
  // going right and one starting at (10, 2) going up, turn is 1 and ahead is 2, so the corner is
  // (10, 0).
  const ahead = cross2(sub2(after.a, before.b), outDir) / turn;
  const corner = add2(before.b, scale2(inDir, ahead));
  // The corner must lie past the end of the first line and before the start of the second;
  // otherwise the lines would have to be cut back instead of drawn out.
  if (ahead < -tolerance || dot2(sub2(after.a, corner), outDir) < -tolerance) return null;
  const blend = { corner, concave: turn < 0, faces: middle.faces, inDir, outDir };
  const [distance, distance2] = [dist2(corner, middle.a), dist2(corner, middle.b)];
  const [entering, leaving] = [tangentAt(middle, "a"), tangentAt(middle, "b")];

  if (middle.kind === "arc") {
    const isTangent = Math.min(dot2(entering, inDir), dot2(leaving, outDir)) >= 1 - 1e-6;
    // A tangent arc begins r · tan(half the turn) from the corner. For radius 2 at a right angle
    // that is 2 · tan 45° = 2, as in the example above.
    const setback = middle.r * Math.tan(Math.acos(clamp(dot2(inDir, outDir), -1, 1)) / 2);
    const fits = isTangent && isNear(distance, setback, 10 * Math.max(tolerance, 1e-6 * middle.r));
    return fits ? { ...blend, size: { kind: "fillet", radius: middle.r } } : null;
  }
  // At both ends the bevel must bend the same way as the corner itself, which rules out a jog
  // between two lines.
  const turnsAlong = [cross2(inDir, entering), cross2(leaving, outDir)].every((part) => part * Math.sign(turn) >= 1e-6);
  const shorterSide = Math.min(segmentLength(before) + distance, segmentLength(after) + distance2);
  // A bevel counts as a chamfer up to a quarter of the shorter side, measured to the sharp corner:
  // with sides of 40 and 20 the limit is 5. Longer ones stay as sides of the outline.
  const fits = turnsAlong && Math.max(distance, distance2) <= shorterSide / 4 + tolerance;
  return fits ? { ...blend, size: { kind: "chamfer", distance, distance2 } } : null;
}

/** Makes the loop's rounded and bevelled corners sharp. Segments to `keep` are neither taken out nor lengthened. */
export function removeCornerBlends(
  blended: Loop,
  tolerance: number,
  keep: (segment: Segment2D) => boolean = () => false,
): { readonly loop: Loop; readonly blends: readonly CornerBlend[] } {
  const loop = [...blended];
  const blends: CornerBlend[] = [];
  // Stopping at three segments keeps the outline closed with an area. Every restart follows a
  // removal, so the scan must end.
  for (let at = 0; loop.length > 3 && at < loop.length; at += 1) {
    const [beforeAt, afterAt] = [(at + loop.length - 1) % loop.length, (at + 1) % loop.length];
    const [before, middle, after] = [loop[beforeAt], loop[at], loop[afterAt]];
    if (!before || !middle || !after || keep(before) || keep(middle) || keep(after)) continue;
    const blend = blendBetween(before, middle, after, tolerance);
    if (!blend) continue;
    blends.push(blend);
    loop[beforeAt] = { ...before, b: blend.corner };
    loop[afterAt] = { ...after, a: blend.corner };
    loop.splice(at, 1);
    // Longer sides may make a chamfer of what was passed over.
    at = -1;
  }
  return { loop, blends };
}
