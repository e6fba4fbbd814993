import { add2, dist2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";
import { isEllipticEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch, type SketchDimension, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { heldPoints } from "./first-guess.ts";

/** What differs by less has its length. */
const SAME_LENGTH = 1e-6;

/**
 * Gives lines and axes of ellipses their new lengths by moving an end on which nothing else depends. The nearest solution
 * would share the way out: the rest of the sketch would shift, and an ellipse turn.
 */
export function stretchLooseEnds(sketch: Sketch, lengths: ReadonlyMap<string, number>): Sketch {
  const { entities, curvesAt } = sketchIndex(sketch);
  const moved = new Map<string, SketchEntity>();
  let named: ReadonlySet<string> | undefined;
  for (const dimension of sketch.dimensions) {
    const length = lengths.get(dimension.id);
    const ends = length === undefined ? [] : measuredEnds(sketch, dimension);
    for (const [fixed, loose] of ends) {
      const [from, to] = [pointOf(entities, fixed), pointOf(entities, loose)];
      const before = from && to ? dist2(from, to) : 0;
      if (!from || !to || length === undefined || Math.abs(before - length) < SAME_LENGTH || before < SAME_LENGTH)
        break;
      named ??= new Set([...sketch.constraints.flatMap(({ refs }) => refs), ...heldPoints(sketch, entities)]);
      const isMeasured = sketch.dimensions.some((other) => other !== dimension && other.refs.includes(loose));
      if (isMeasured || named.has(loose) || curvesAt(loose).length !== 1) continue;
      const [x, y] = add2(from, scale2(sub2(to, from), length / before));
      moved.set(loose, { id: loose, kind: "point", x, y });
      break;
    }
  }
  if (moved.size === 0) return sketch;
  return { ...sketch, entities: sketch.entities.map((entity) => moved.get(entity.id) ?? entity) };
}

/** The ends of the line or axis that a dimension measures, as pairs of one that stays and one that may move. */
function measuredEnds(sketch: Sketch, { kind, refs }: SketchDimension): readonly (readonly [string, string])[] {
  if (kind !== "distance") return [];
  const { entities, curvesAt } = sketchIndex(sketch);
  const [first = "", second] = refs;
  const line = entities.get(first);
  if (second === undefined) return line?.kind === "line" ? bothWays(line.a, line.b) : [];
  const curve = curvesAt(first).find((each) => curvesAt(second).includes(each));
  if (curve?.kind === "line") return bothWays(first, second);
  if (!curve || !isEllipticEntity(curve)) return [];
  return bothWays(first, second).filter(([center]) => center === curve.center);
}

const bothWays = (a: string, b: string) =>
  [
    [a, b],
    [b, a],
  ] as const;
