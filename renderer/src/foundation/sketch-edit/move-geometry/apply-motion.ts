import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch, SketchConstraint, SketchDimension, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { measureSketchDimension } from "../dimensions/measure-dimension.ts";
import type { EditRefusal } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";

import type { MovingPart } from "./moving-part.ts";

export type MovedSketch = { readonly ok: true; readonly sketch: Sketch } | ({ readonly ok: false } & EditRefusal);

export const refuse = (reason: string): MovedSketch => ({ ok: false, reason });

export interface Motion {
  readonly verb: "move" | "turn";
  readonly place: (position: Vec2) => Vec2;
  /** By how many degrees texts turn. */
  readonly turn: number;
  /**
   * What a constraint on the moving part reads afterwards; `whole` when all that it names moves along. Without an
   * answer it ties the part to its place.
   */
  readonly constraint: (constraint: SketchConstraint, whole: boolean) => SketchConstraint | EditRefusal | undefined;
  readonly dimension: (dimension: SketchDimension, whole: boolean) => SketchDimension;
}

/** A change of a measured length or angle below this is rounding. */
const MEASURE_TOLERANCE = 1e-9;

/**
 * Moves part of a sketch without solving it: what was true of the geometry has to be true afterwards, and dimensions
 * take the values that they then measure.
 */
export function applyMotion(sketch: Sketch, part: MovingPart, motion: Motion): MovedSketch {
  const { verb } = motion;
  if (part.points.size === 0) return refuse(`Nothing to ${verb}.`);
  const rigid = [...part.stretched.values()].find(({ kind }) => kind !== "line" && kind !== "spline");
  if (rigid) {
    const name = rigid.kind === "ellipse" ? "ellipse" : "arc";
    return refuse(`An ${name} that stays uses one of its points; disconnect that point or ${verb} the whole sketch.`);
  }
  const concerns = ({ refs }: { readonly refs: readonly string[] }) =>
    refs.some((id) => part.carried.has(id) || part.stretched.has(id));
  const isWhole = ({ refs }: { readonly refs: readonly string[] }) => refs.every((id) => part.carried.has(id));

  const constraints: SketchConstraint[] = [];
  for (const constraint of sketch.constraints) {
    if (!concerns(constraint)) {
      constraints.push(constraint);
      continue;
    }
    if (constraint.kind === "fixed") return refuse("A locked point or curve is part of it; unlock it first.");
    const after = motion.constraint(constraint, isWhole(constraint));
    if (!after) {
      const kind = constraint.kind === "pointOnObject" ? "point-on-curve" : constraint.kind;
      return refuse(`A ${kind} constraint ties it to geometry that stays; remove it or ${verb} the whole sketch.`);
    }
    if ("reason" in after) return refuse(after.reason);
    constraints.push(after);
  }

  const entities = sketch.entities.map((entity) => (part.carried.has(entity.id) ? moved(entity, motion) : entity));
  const [then, now] = [sketchIndex(sketch).entities, sketchIndex({ entities }).entities];
  const dimensions: SketchDimension[] = [];
  for (const dimension of sketch.dimensions) {
    if (!concerns(dimension)) {
      dimensions.push(dimension);
      continue;
    }
    const after = motion.dimension(dimension, isWhole(dimension));
    const before = measureSketchDimension(then, dimension.kind, dimension.refs);
    const value = measureSketchDimension(now, after.kind, after.refs);
    const measured = before === undefined || value === undefined ? after : remeasured(after, value, value - before);
    if ("reason" in measured) return refuse(measured.reason);
    dimensions.push(measured);
  }
  return { ok: true, sketch: { ...sketch, entities, constraints, dimensions } };
}

function moved(entity: SketchEntity, { place, turn }: Motion): SketchEntity {
  if (entity.kind === "text" && turn !== 0) return { ...entity, angle: entity.angle + turn };
  if (entity.kind !== "point") return entity;
  const [x, y] = place([entity.x, entity.y]);
  return { ...entity, x, y };
}

function remeasured(dimension: SketchDimension, value: number, change: number): SketchDimension | EditRefusal {
  if (Math.abs(change) <= MEASURE_TOLERANCE) return dimension;
  const { name, kind, expression, driven } = dimension;
  if (expression !== undefined) {
    return { reason: `Dimension ${name} (${expression}) fixes its position; edit the formula instead.` };
  }
  const mayBeZero = driven || kind === "horizontalDistance" || kind === "verticalDistance";
  // No solver could hold the geometry to it, and every later edit would fail.
  if (value <= MEASURE_TOLERANCE && !mayBeZero) {
    return { reason: `Dimension ${name} would become 0; remove it first.` };
  }
  return { ...dimension, value };
}
