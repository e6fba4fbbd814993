import { controlPointBox } from "../curves/bezier.ts";
import { curveBounds, sampleCurve } from "../curves/curve-measures.ts";
import type { Box2 } from "../curves/curve.ts";
import type { Vec2 } from "../math/vec2.ts";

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
    polygon.push(...sampleCurve(curve));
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

/** How far the polygon of a loop may lie from its curves. */
export function polygonRoughness({ pieces }: ProfileLoop): number {
  const sizes = pieces.map(({ curve }) => {
    if (curve.kind === "line") return 0;
    const [minX, minY, maxX, maxY] = curveBounds(curve);
    return Math.max(maxX - minX, maxY - minY);
  });
  return 0.001 * sizes.reduce((largest, size) => Math.max(largest, size), 0);
}
