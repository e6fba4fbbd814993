import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { RedrawnSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { sketchGeometry, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { pruneSketch } from "../prune.ts";

/** The sketch with the outlines that an evaluation found; the very same one when it has them already, or none. */
export function takeRedrawnOutlines(sketch: Sketch, redrawn: RedrawnSketch): Sketch {
  const present = new Map(redrawn.projections.map(({ id, entities }) => [id, entities]));
  const isFormer = sketch.projections?.some(({ id, entities }) => !sameContent(present.get(id) ?? entities, entities));
  if (!isFormer) return sketch;
  const { reservedNames } = sketch;
  // Dimensions may have got other names and formulas since.
  const { entities, constraints, projections } = redrawn;
  const taken = pruneSketch({ ...sketchGeometry(sketch), entities, constraints, projections });
  return reservedNames ? { ...taken, reservedNames } : taken;
}
