import { add2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import type { Sketch, SketchConstraint } from "#foundation/model/sketch/sketch.ts";

import { movablePointIds } from "../movable-points.ts";
import { sketchIndex } from "../sketch-index.ts";

import { applyMotion, refuse, type MovedSketch } from "./apply-motion.ts";
import { MOVE_SAFE_CONSTRAINT_KINDS, movingPart, profileCurves } from "./moving-part.ts";

/** Shifts one profile in the plane of its sketch, or without a key all that is drawn there. */
export function moveSketchGeometry(sketch: Sketch, regionKey: string | undefined, du: number, dv: number): MovedSketch {
  if (!Number.isFinite(du) || !Number.isFinite(dv)) return refuse("Invalid offset.");
  const { entities } = sketchIndex(sketch);
  // The kernel puts projected geometry back in its place.
  const projected = new Set(
    sketch.projections?.flatMap((projection) =>
      projection.entities.flatMap((id) => [id, ...movablePointIds(entities.get(id))]),
    ),
  );
  const seeds =
    regionKey === undefined ? sketch.entities.filter(({ id }) => !projected.has(id)) : profileCurves(sketch, regionKey);
  if (!seeds) return refuse("That profile no longer exists.");
  const part = movingPart(sketch, seeds);
  if ([...part.points].some((id) => projected.has(id))) {
    return refuse("Projected geometry is part of it; unlink it first.");
  }

  const shift: Vec2 = [du, dv];
  const isRigidCurve = (id: string) => isCurveEntity(entities.get(id)) && !part.stretched.has(id);
  const survives = ({ kind, refs }: SketchConstraint) =>
    MOVE_SAFE_CONSTRAINT_KINDS.has(kind) && (refs.every(isRigidCurve) || isAlong(kind, shift));
  return applyMotion(sketch, part, {
    verb: "move",
    turn: 0,
    place: (position) => add2(position, shift),
    constraint: (constraint, whole) => (whole || survives(constraint) ? constraint : undefined),
    dimension: (dimension) => dimension,
  });
}

/** Two points, or a line of which one end moves, stay level when the shift itself is level. */
const isAlong = (kind: SketchConstraint["kind"], [du, dv]: Vec2): boolean =>
  (kind === "horizontal" && Math.abs(dv) < 1e-9) || (kind === "vertical" && Math.abs(du) < 1e-9);
