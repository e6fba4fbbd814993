/*
 * Builds trial sketches for distance dimensions whose requested value differs from the measured
 * one. Each trial locks a single end, so the other is left to take up the change; with nothing to
 * resize the list is empty.
 */
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { addConstraints } from "#foundation/model/sketch/shapes.ts";
import { entityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";

/** In millimetres. */
const SAME_LENGTH = 1e-6;

/** The sketch with a lock on one end of what gets a new length, for each such end. */
export function holdingOneEnd(sketch: Sketch, values: ReadonlyMap<string, number>): readonly Sketch[] {
  const entities = entityMap(sketch);
  const resized = sketch.dimensions.filter(({ id, kind, refs }) => {
    const [value, length] = [values.get(id), measureSketchDimension(entities, kind, refs)];
    // An unmeasurable length counts as unchanged, since value minus itself is 0.
    return kind === "distance" && value !== undefined && !(Math.abs(value - (length ?? value)) < SAME_LENGTH);
  });
  const ends = resized.flatMap(({ refs }) =>
    refs.flatMap((ref) => (entities.get(ref)?.kind === "point" ? [ref] : entityPointIds(entities.get(ref)))),
  );
  // An end shared by two resized dimensions gives one trial, not two.
  return [...new Set(ends)].map((end) => addConstraints(sketch, [{ kind: "fixed", refs: [end] }]));
}
