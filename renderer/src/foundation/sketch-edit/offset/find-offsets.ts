/*
 * Recognises drawn curves as offsets of a projected outline when nothing has recorded them as
 * such. Drawn curves are taken chain by chain, and a chain drops out once a constraint, or a
 * dimension without projected geometry, refers to one of its curves or points. For the rest,
 * distances to the outline are measured, the outline is offset again with these, and the outcome
 * has to coincide with the chain curve by curve. The sketch that is passed in serves as the input
 * of each trial.
 */
import { cross2, dist2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, curveTangent, isClosedCurve, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { OffsetCurves, Sketch, SketchProjection } from "#foundation/model/sketch/sketch.ts";

import { sketchCurveChain } from "../chain.ts";
import { projectedEntityIds } from "../project/projected-geometry.ts";
import { sketchIndex } from "../sketch-index.ts";

import { offsetAgain } from "./offset-again.ts";
import { signedOffsetDistance } from "./signed-distance.ts";

/**
 * Bounds both the distance between points and the cross product of two tangents.
 */
const IN_PLACE = 1e-4;

/**
 * The curves that were offset from projected ones, where no record says so: they run exactly beside these, and at most
 * dimensions from these hold them. What was drawn there has constraints or sizes of its own.
 */
export function findOffsets(sketch: Sketch, projection: SketchProjection): readonly OffsetCurves[] {
  const { entities, curves } = sketchIndex(sketch);
  const drawn = new Map(curves().map(({ id, curve }) => [id, curve]));
  const projected = projectedEntityIds(sketch);
  // A dimension that refers to even one projected entity is left out here, so it doesn't rule out
  // the curve that it places.
  const own = sketch.dimensions.filter(({ refs }) => !refs.some((ref) => projected.has(ref)));
  const held = new Set([...sketch.constraints, ...own].flatMap(({ refs }) => refs));
  // Points count as well: a dimension on a corner rules out both lines that end there.
  const isFree = (id: string): boolean =>
    !projected.has(id) && [id, ...entityPointIds(entities.get(id))].every((each) => !held.has(each));
  const left = new Set(drawn.keys());
  const found: OffsetCurves[] = [];
  // Deleting from a set during its iteration skips what hasn't been visited yet, so a chain is
  // tried once, not once for each of its curves.
  for (const id of left) {
    const chain = sketchCurveChain(sketch, id).map((link) => link.id);
    for (const link of chain) left.delete(link);
    const offset = chain.every(isFree) && offsetSources(sketch, projection, drawn, chain);
    if (offset) found.push(offset);
  }
  return found;
}

/** The nearest outline wins: the inside of a wall rather than its outside. */
function offsetSources(
  sketch: Sketch,
  { id, entities }: SketchProjection,
  drawn: ReadonlyMap<string, Curve2D>,
  chain: readonly string[],
): OffsetCurves | undefined {
  const [first] = chain.flatMap((link) => drawn.get(link) ?? []);
  if (!first) return undefined;
  // The sources that run the same way as the curve, nearest first. The distance keeps its sign,
  // which tells the side, and only the order ignores it.
  const besides = (curve: Curve2D, sources: readonly string[]) =>
    sources
      .flatMap((curveId) => {
        const source = drawn.get(curveId);
        if (!source || !runAlike(source, curve)) return [];
        return [{ curveId, distance: signedOffsetDistance(sketch, curveId, curvePoint(curve, 0.5)) }];
      })
      .toSorted((a, b) => Math.abs(a.distance) - Math.abs(b.distance));
  // An open curve that is joined to nothing may run beside one side of a whole outline, so only
  // that side is offset for it.
  const single = chain.length === 1 && !isClosedCurve(first);
  for (const request of besides(first, entities)) {
    const outline = sketchCurveChain(sketch, request.curveId).map((link) => link.id);
    // Each side gets its own distance, as a dimension may have moved one: a lip can be 8 from its
    // east side and 2 from the others.
    const nearest = chain.flatMap((link) => besides(drawn.get(link) ?? first, outline).slice(0, 1));
    const distances = new Map(nearest.map(({ curveId, distance }) => [curveId, distance]));
    const again = offsetAgain(sketch, id, { ...request, single, distances });
    const expected = new Map(
      again &&
        sketchIndex(again.sketch)
          .curves()
          .map((each) => [each.id, each.curve]),
    );
    const found = Object.entries(again?.curves ?? {}).flatMap(([source, offset]) => {
      const place = expected.get(offset);
      const curve = place && chain.find((link) => isSamePlace(drawn.get(link), place));
      return curve === undefined ? [] : [[source, curve] as const];
    });
    // The second condition rejects a chain that matches just a part of the new offset. With 8
    // curves drawn and a chain of 4, the trial has to end with 12.
    if (found.length === chain.length && expected.size === drawn.size + chain.length) return Object.fromEntries(found);
  }
  return undefined;
}

/**
 * Arcs have to share their centre, and lines have to be parallel, in the same or the opposite
 * direction. For other kinds the kind is enough, since the comparison with the new offset decides.
 */
function runAlike(a: Curve2D, b: Curve2D): boolean {
  if (a.kind === "arc" && b.kind === "arc") return dist2(a.c, b.c) <= IN_PLACE;
  return (
    a.kind === b.kind && (a.kind !== "line" || Math.abs(cross2(curveTangent(a, 0), curveTangent(b, 0))) <= IN_PLACE)
  );
}

/**
 * Start, middle and end are compared, with the first curve read forwards and then backwards, as it
 * may have been drawn the other way round.
 */
const isSamePlace = (a: Curve2D | undefined, b: Curve2D): boolean =>
  a?.kind === b.kind &&
  [
    [0, 0.5, 1],
    [1, 0.5, 0],
  ].some((places) => places.every((t, i) => dist2(curvePoint(a, t), curvePoint(b, i / 2)) <= IN_PLACE));
