import { addConstraints } from "#foundation/model/sketch/shapes.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { lineEndpoints } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { spareLengths } from "./spare-lengths.ts";

/** In millimetres: what solving or rounding leaves between two places that are level. */
const LEVEL = 1e-6;

/**
 * What was drawn level or upright stays so, whatever made it: a guide, the grid, or a typed length. It would lean as soon
 * as another size changes. A shape turns as a whole, so that one of its lines is enough.
 */
export function keepAsDrawn(before: Sketch, edit: SketchEdit): SketchEdit {
  const { sketch, optional } = edit;
  const known = sketchIndex(before).entities;
  const lines = sketch.entities.filter(({ id, kind }) => kind === "line" && !known.has(id)).map(({ id }) => id);
  const [first] = lines;
  if (first === undefined) return edit;
  const mayMeasure = spareLengths(sketch, first);
  const isHeld = sketch.constraints.some(
    ({ kind, refs }) => (kind === "horizontal" || kind === "vertical") && refs.some((id) => lines.includes(id)),
  );
  const [direction] = isHeld ? [] : lines.flatMap((id) => directionOf(sketch, id) ?? []);
  if (!direction) return { ...edit, mayMeasure };
  const kept = addConstraints(sketch, [direction]);
  return {
    ...edit,
    sketch: kept,
    optional: [...optional, ...kept.constraints.slice(-1).map(({ id }) => id)],
    mayMeasure,
  };
}

function directionOf(sketch: Sketch, line: string) {
  const [a, b] = lineEndpoints(sketchIndex(sketch).entities, line) ?? [];
  if (!a || !b) return undefined;
  if (Math.abs(b[1] - a[1]) < LEVEL) return { kind: "horizontal", refs: [line] } as const;
  return Math.abs(b[0] - a[0]) < LEVEL ? ({ kind: "vertical", refs: [line] } as const) : undefined;
}
