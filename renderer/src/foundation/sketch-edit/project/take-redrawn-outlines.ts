import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { RedrawnSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { sketchGeometry, type Sketch, type SketchProjection } from "#foundation/model/sketch/sketch.ts";

import { pruneSketch } from "../prune.ts";
import { sketchIndex } from "../sketch-index.ts";

/** The sketch with the outlines that an evaluation found; the very same one when it has them already, or none. */
export function takeRedrawnOutlines(sketch: Sketch, redrawn: RedrawnSketch): Sketch {
  const present = new Map(redrawn.projections.map((projection) => [projection.id, projection]));
  const isFormer = sketch.projections?.some(
    (projection) => !sameContent(pointsOf(redrawn, present.get(projection.id)), pointsOf(sketch, projection)),
  );
  if (!isFormer) return sketch;
  const { reservedNames } = sketch;
  // Dimensions may have got other names and formulas since.
  const { entities, constraints, projections } = redrawn;
  const taken = pruneSketch({ ...sketchGeometry(sketch), entities, constraints, projections }, sketch);
  return reservedNames ? { ...taken, reservedNames } : taken;
}

const pointsOf = (sketch: Pick<Sketch, "entities">, { entities = [] }: Partial<SketchProjection> = {}) =>
  entities.map((id) => ({ id, points: entityPointIds(sketchIndex(sketch).entities.get(id)) }));
