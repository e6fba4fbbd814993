/*
 * Mirrors an arc, an ellipse and a polyline with a bulge, and follows the point half way along
 * each curve. That point lies away from the ends, so it shows whether angles and bulges were
 * reversed too, and not just the positions.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { pointOnCircle, polylineSegments, sweepBetween } from "./arcs.ts";
import { ellipsePoint } from "./curve-points.ts";
import type { DrawingEntity } from "./drawing-entity.ts";
import { mirrorDrawingEntities } from "./mirror-entities.ts";

/** As wide as anything here, from 0 to 10. */
const WIDTH = { kind: "line", a: [0, 0], b: [10, 0] } as const;

/** Half way along the curve. */
function pointOn(entity: DrawingEntity | undefined): Vec2 {
  if (entity?.kind === "arc") {
    const { center, radius, start, end } = entity;
    return pointOnCircle(center, radius, start + sweepBetween(start, end) / 2);
  }
  if (entity?.kind === "ellipse") return ellipsePoint(entity, (entity.start + entity.end) / 2);
  // Only the first segment is looked at; a straight one has no arc and fails the test.
  const arc = entity?.kind === "polyline" ? polylineSegments(entity)[0]?.arc : null;
  if (!arc) throw new Error("No curve");
  return pointOnCircle(arc.c, arc.r, arc.a0 + arc.sweep / 2);
}

it.each<DrawingEntity>([
  { kind: "arc", center: [4, 2], radius: 3, start: 0.2, end: 1.4 },
  { kind: "ellipse", center: [4, 2], major: [2, 1], ratio: 0.4, start: 0.3, end: 1.2 },
  {
    kind: "polyline",
    points: [
      [1, 1],
      [3, 2],
    ],
    bulges: [0.4, 0],
    closed: false,
  },
])("mirrors the $kind to the other side, and back", (curve) => {
  // The line spans x from 0 to 10 and the curves stay within it, so x must become 10 - x. The
  // order is kept, so the curve is still at index 1.
  const once = mirrorDrawingEntities([WIDTH, curve]);
  const [x, y] = pointOn(curve);
  expect(rounded(pointOn(once[1]))).toEqual(rounded([10 - x, y]));
  expect(rounded(pointOn(mirrorDrawingEntities(once)[1]))).toEqual(rounded([x, y]));
});
