import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { countLabel } from "#foundation/basics/text/count-text.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { measureBoundaries } from "#foundation/model/profiles/finding/boundary-curves.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/** Nobody sees a narrower gap in an outline: in millimetres, and as a share of the drawing's reach. */
const WIDEST = 0.2;
const WIDEST_SHARE = 0.002;

interface End {
  readonly id: string;
  readonly at: Vec2;
}

/** Empty unless curves stop just short of each other, so that what looks closed has no region. */
export function drawingGapLines(entities: Sketch["entities"]): readonly string[] {
  const { curves, extent, tolerance } = measureBoundaries(sketchCurves({ entities }));
  const ends = curves
    .flatMap(({ id, curve, closed }) => (closed ? [] : [0, 1].map((end): End => ({ id, at: curvePoint(curve, end) }))))
    .toSorted((a, b) => a.at[0] - b.at[0]);
  const reach = Math.min(WIDEST, WIDEST_SHARE * extent);
  // Closer ends count as one when regions are looked for.
  const gaps = gapsToNearest(ends, reach);
  const open = ends
    .map(({ at }, index) => ({ at, gap: gaps[index] ?? Infinity }))
    .filter(({ gap }) => gap > 10 * tolerance && gap <= reach)
    .toSorted((one, other) => other.gap - one.gap);
  const [widest] = open;
  if (!widest) return [];
  const [x, y] = widest.at.map((value) => Number(value.toFixed(1)));
  return [
    `${countLabel(Math.ceil(open.length / 2), "gap")} of up to ${Number(widest.gap.toPrecision(2))} mm between curves, the widest at (${x}, ${y}): an outline with a gap can't be extruded. In the sketch, select both ends with a box and choose Coincident.`,
  ];
}

/** For each of the ends, which are ordered by their x; infinite where no other curve ends near. */
function gapsToNearest(ends: readonly End[], reach: number): readonly number[] {
  const nearest = ends.map(() => Infinity);
  for (const [index, end] of ends.entries()) {
    for (let other = index + 1; other < ends.length; other++) {
      const next = ends[other] ?? end;
      if (next.at[0] - end.at[0] > reach) break;
      if (next.id === end.id) continue;
      const gap = dist2(end.at, next.at);
      nearest[index] = Math.min(nearest[index] ?? gap, gap);
      nearest[other] = Math.min(nearest[other] ?? gap, gap);
    }
  }
  return nearest;
}
