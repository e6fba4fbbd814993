import type { Box2 } from "#foundation/basics/math/vec2.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { curveBounds, sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";

import type { ProfileLoop, ProfilePiece } from "./sketch-profile.ts";

const known = new WeakMap<readonly ProfilePiece[], readonly Vec2[]>();

/**
 * The pieces as one polygon, whose last corner is followed by its first. Taken once: finding regions, drawing them and
 * measuring them all need it.
 */
export function piecesPolygon(pieces: readonly ProfilePiece[]): readonly Vec2[] {
  const taken = known.get(pieces);
  if (taken) return taken;
  const polygon: Vec2[] = [];
  for (const { curve } of pieces) {
    for (const point of sampleCurve(curve)) polygon.push(point);
    polygon.pop();
  }
  known.set(pieces, polygon);
  return polygon;
}

/** A loop travelled the other way needs no new points. */
export function shareReversedPolygon(pieces: readonly ProfilePiece[], reversed: readonly ProfilePiece[]): void {
  const [first, ...others] = piecesPolygon(pieces);
  if (first) known.set(reversed, [first, ...others.toReversed()]);
}

export const regionPolygon = ({ pieces }: ProfileLoop): readonly Vec2[] => piecesPolygon(pieces);

export const polygonBox = (polygon: readonly Vec2[]): Box2 => controlPointBox([polygon]);

/** How far the polygons of loops may lie from their curves. */
export function polygonRoughness(loops: readonly ProfileLoop[]): number {
  let largest = 0;
  for (const { pieces } of loops) {
    for (const { curve } of pieces) {
      if (curve.kind === "line") continue;
      const [minX, minY, maxX, maxY] = curveBounds(curve);
      largest = Math.max(largest, maxX - minX, maxY - minY);
    }
  }
  return 0.001 * largest;
}
