/*
 * Defines the lines and arcs of a flat outline and measures them. Lengths, areas and labels build
 * on the sweep of an arc and on the direction of travel from a to b, so whoever swaps the ends of
 * an arc must also flip its ccw flag. Values are never changed in place: reversing gives new
 * segments.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { cross2, dist2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";

interface SegmentBase {
  readonly a: Vec2;
  readonly b: Vec2;
  /** The faces that it is the trace of. */
  readonly faces: readonly number[];
}

export interface Line2D extends SegmentBase {
  readonly kind: "line";
}

/** A whole circle when its ends are one point. */
export interface Arc2D extends SegmentBase {
  readonly kind: "arc";
  readonly c: Vec2;
  readonly r: number;
  readonly ccw: boolean;
}

export type Segment2D = Line2D | Arc2D;

/** Each segment starts where the one before ends. Outer loops run counter-clockwise. */
export type Loop = readonly Segment2D[];

export const reverseSegment = (segment: Segment2D): Segment2D => ({
  ...segment,
  a: segment.b,
  b: segment.a,
  ...(segment.kind === "arc" && { ccw: !segment.ccw }),
});

/**
 * The angle travelled from a to b, above 0 and up to a full turn. From (1, 0) to (0, 1) around the
 * origin it is 90° counter-clockwise and 270° clockwise.
 */
export function arcSweep({ a, b, c, ccw }: Arc2D): number {
  const turn = Math.atan2(b[1] - c[1], b[0] - c[0]) - Math.atan2(a[1] - c[1], a[0] - c[0]);
  let sweep = ccw ? turn : -turn;
  // Coinciding ends give 0, which is raised to a full turn; this is what makes a closed arc a
  // whole circle.
  while (sweep <= 1e-12) sweep += 2 * Math.PI;
  return sweep;
}

/**
 * Unit direction of travel. On an arc it is the radius at that end, turned a quarter to the left
 * or right.
 */
export function tangentAt(segment: Segment2D, end: "a" | "b"): Vec2 {
  if (segment.kind === "line") return normalize2(sub2(segment.b, segment.a));
  const [x, y] = normalize2(sub2(segment[end], segment.c));
  return segment.ccw ? [-y, x] : [y, -x];
}

export const segmentLength = (segment: Segment2D): number =>
  segment.kind === "line" ? dist2(segment.a, segment.b) : segment.r * arcSweep(segment);

/**
 * Signed area between the arc and its chord, positive for counter-clockwise arcs.
 */
function bulgeArea(arc: Arc2D): number {
  const sweep = arcSweep(arc);
  return ((arc.ccw ? 1 : -1) * arc.r ** 2 * (sweep - Math.sin(sweep))) / 2;
}

/**
 * Chords add up to the polygon's area and the bulges correct it. Two half circles of radius 1 have
 * chords that cancel out and bulges of π/2 each, so the area is π; a clockwise loop gives a
 * negative value.
 */
export const loopArea = (loop: Loop): number =>
  sumOf(loop, (segment) => cross2(segment.a, segment.b) / 2 + (segment.kind === "arc" ? bulgeArea(segment) : 0));

/**
 * The order of the segments and each segment itself must both be reversed, or ends would no longer
 * meet.
 */
export const orientCounterClockwise = (loop: Loop): Loop =>
  loopArea(loop) >= 0 ? loop : loop.toReversed().map(reverseSegment);

/** "40 × 20" for a loop of four lines. */
export const sidesText = (loop: Loop): string | undefined =>
  loop.length === 4 && loop.every(({ kind }) => kind === "line")
    ? loop
        .slice(0, 2)
        .map((side) => formatMm(segmentLength(side)))
        .join(" × ")
    : undefined;

export function profileLabel(loop: Loop): string {
  const [first] = loop;
  const isRound = first?.kind === "arc" && loop.length <= 2 && loop.every(({ kind }) => kind === "arc");
  return isRound ? `Ø${formatMm(2 * first.r)}` : (sidesText(loop) ?? "outline");
}
