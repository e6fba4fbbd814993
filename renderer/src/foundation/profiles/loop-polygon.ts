import { controlPointBox } from "../curves/bezier.ts";
import { sampleCurve } from "../curves/curve-measures.ts";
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
  const polygon = pieces.flatMap(({ curve }) => sampleCurve(curve).slice(0, -1));
  known.set(pieces, polygon);
  return polygon;
}

export const regionPolygon = ({ pieces }: ProfileLoop): readonly Vec2[] => piecesPolygon(pieces);

export const polygonBox = (polygon: readonly Vec2[]): Box2 => controlPointBox([polygon]);
