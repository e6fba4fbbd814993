import { addConstraints } from "#foundation/model/sketch/shapes.ts";
import type { Sketch, SketchConstraint } from "#foundation/model/sketch/sketch.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";
import type { ConstraintRequest } from "#foundation/sketch-edit/constraint-rules.ts";
import { newDrivingDimensions } from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import { lineEndpoints } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { commonCentres } from "./common-centres.ts";
import { levelEnds } from "./level-ends.ts";
import { levelsRepeatedBy, repeatedLengths } from "./repeated-lengths.ts";
import { slantingWalls } from "./slanting-walls.ts";
import { smoothJoints } from "./smooth-joints.ts";

/** In millimetres: what solving or rounding leaves between two places that are level. */
const LEVEL = 1e-6;

/**
 * What was drawn level, upright or smooth stays so, whatever made it: a guide, the grid, or a typed length. It would lean
 * or get a kink as soon as another size changes.
 */
export function keepAsDrawn(before: Sketch, edit: SketchEdit): SketchEdit {
  const known = sketchIndex(before).entities;
  const curves = edit.sketch.entities.filter(({ id, kind }) => kind !== "point" && !known.has(id)).map(({ id }) => id);
  const lines = curves.filter((id) => sketchIndex(edit.sketch).entities.get(id)?.kind === "line");
  const drawn = withOptional(edit, [
    ...directionOf(edit.sketch, lines),
    ...smoothJoints(edit.sketch, curves),
    ...commonCentres(edit.sketch, curves),
    ...slantingWalls(edit.sketch, lines),
  ]);
  const held = withOptional(drawn, levelEnds(drawn.sketch, curves));
  const settled = { ...held, sketch: withoutBridged(held.sketch, lines) };
  const { lengths, levels } = repeatedLengths(settled.sketch, lines);
  const typed = newDrivingDimensions(before, edit.sketch).map(({ id }) => id);
  const last = lastTyped(edit.sketch, curves);
  return { ...withOptional(settled, levels), mayMeasure: [...new Set([...lengths, ...typed, ...last])] };
}

/** Records what a new dimension says again, such as the level of a corner, so that it needn't hold the outline there. */
export function measuringRepeated(sketch: Sketch, dimensionId: string): SketchEdit | undefined {
  const dimensions = sketch.dimensions.slice(0, sketch.dimensions.findIndex(({ id }) => id === dimensionId) + 1);
  const dimension = dimensions.at(-1);
  if (!dimension || dimension.driven || dimension.expression !== undefined) return undefined;
  const known = { ...sketch, dimensions };
  const repeated = [...slantingWalls(known, dimension.refs), ...levelsRepeatedBy(known, dimension)];
  if (repeated.length === 0) return undefined;
  return { ...withOptional({ sketch, optional: [] }, repeated), mayMeasure: [dimensionId] };
}

/** An arc may settle the length of the line that it runs on from, as in a ring of even thickness. */
function lastTyped(sketch: Sketch, curves: readonly string[]): readonly string[] {
  const outline = new Set(curves.flatMap((curve) => sketchCurveChain(sketch, curve).map(({ id }) => id)));
  const last = sketch.dimensions.findLast(({ refs, driven }) => !driven && refs.every((id) => outline.has(id)));
  return last ? [last.id] : [];
}

/** Corners that were held level or upright need that no more once a line between them says so. */
function withoutBridged(sketch: Sketch, lines: readonly string[]): Sketch {
  const { entities } = sketchIndex(sketch);
  const bridges = sketch.constraints.flatMap(({ kind, refs: [id = "", ...others] }) => {
    const line = others.length === 0 && lines.includes(id) ? entities.get(id) : undefined;
    return line?.kind === "line" ? [{ kind, ends: [line.a, line.b] }] : [];
  });
  const isBridged = ({ kind, refs }: SketchConstraint): boolean =>
    refs.length === 2 && bridges.some((bridge) => bridge.kind === kind && refs.every((id) => bridge.ends.includes(id)));
  const constraints = sketch.constraints.filter((constraint) => !isBridged(constraint));
  return constraints.length < sketch.constraints.length ? { ...sketch, constraints } : sketch;
}

function withOptional(edit: SketchEdit, added: readonly ConstraintRequest[]): SketchEdit {
  if (added.length === 0) return edit;
  const sketch = addConstraints(edit.sketch, added);
  return {
    ...edit,
    sketch,
    optional: [...edit.optional, ...sketch.constraints.slice(-added.length).map(({ id }) => id)],
  };
}

/** A shape turns as a whole, so that one of its lines is enough. */
function directionOf(sketch: Sketch, lines: readonly string[]): readonly ConstraintRequest[] {
  const isHeld = sketch.constraints.some(
    ({ kind, refs }) => (kind === "horizontal" || kind === "vertical") && refs.some((id) => lines.includes(id)),
  );
  if (isHeld) return [];
  const directions = lines.flatMap((line): readonly ConstraintRequest[] => {
    const [a, b] = lineEndpoints(sketchIndex(sketch).entities, line) ?? [];
    if (!a || !b) return [];
    if (Math.abs(b[1] - a[1]) < LEVEL) return [{ kind: "horizontal", refs: [line] }];
    return Math.abs(b[0] - a[0]) < LEVEL ? [{ kind: "vertical", refs: [line] }] : [];
  });
  return directions.slice(0, 1);
}
