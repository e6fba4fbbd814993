import { dist2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { Sketch, SketchDimension, SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { areOffsetsHeld } from "#foundation/sketch-edit/offset/are-offsets-held.ts";
import { followOffsets } from "#foundation/sketch-edit/offset/follow-offsets.ts";
import { haveOffsetsStayed } from "#foundation/sketch-edit/offset/have-offsets-stayed.ts";
import { followProjectedSources } from "#foundation/sketch-edit/project/follow-source.ts";
import { takeRedrawnOutlines } from "#foundation/sketch-edit/project/take-redrawn-outlines.ts";

import { refreshDrivenDimensions } from "./dimension-values.ts";
import { solveMoved } from "./moved/solve-moved.ts";

interface FollowedSketch {
  /** The very same one when all is in place. */
  readonly sketch: Sketch;
  /** Where not all constraints can hold, only the projected geometry has moved. */
  readonly isSolved: boolean;
  /** What became of curves that were offset from projected ones, where they didn't follow. */
  readonly offsets?: "crowded" | "stayed" | "held";
}

/** A hole 3 mm from an edge keeps to its side of it over 10 cm. */
const MOST_STEPS = 64;

/** Where an evaluation found the sources of a sketch's projections. */
export type FoundSources = Pick<EvaluatedSketch, "projectedEntities" | "redrawn">;

const known = new WeakMap<readonly SketchEntity[], { readonly from: Sketch; readonly followed: FollowedSketch }>();

/**
 * Moves projected geometry to where an evaluation found its source, and has the rest follow as the constraints ask. The
 * kernel builds on that, and the window shows the same.
 */
export function followSources(sketch: Sketch, found: FoundSources | undefined): FollowedSketch {
  const projectedEntities = found?.projectedEntities;
  if (!projectedEntities) return { sketch, isSolved: true };
  const before = known.get(projectedEntities);
  if (before?.from === sketch) return before.followed;
  const outlined = found.redrawn ? takeRedrawnOutlines(sketch, found.redrawn) : sketch;
  const followed = follow(sketch, outlined, projectedEntities);
  known.set(projectedEntities, { from: sketch, followed });
  return followed;
}

function follow(sketch: Sketch, outlined: Sketch, projectedEntities: readonly SketchEntity[]): FollowedSketch {
  const moved = followProjectedSources(outlined, projectedEntities);
  if (moved === sketch) return { sketch, isSolved: true };
  const offset = followOffsets(sketch, moved);
  if (!offset) return { sketch: moved, isSolved: false, offsets: "crowded" };
  const { sketch: target, strays } = offset;

  const former = new Map(outlined.entities.map((entity) => [entity.id, entity]));
  const starts = new Map(target.entities.map((end) => [end.id, startOf(end, former.get(end.id))]));
  // Formulas may read what only the document knows; the stored values are what they give.
  const dimensions = target.dimensions.map(({ expression: _expression, ...dimension }) => dimension);
  let current: Sketch = {
    ...target,
    dimensions,
    entities: target.entities.map((end) => starts.get(end.id) ?? end),
  };
  // The solver goes to the nearest solution: after a leap across a hole the nearest is on the wrong side of the edge.
  const steps = Math.min(Math.ceil((2 * longestWay(current, target)) / shortestLength(dimensions)), MOST_STEPS) || 1;
  const ends = new Map(target.entities.map((end) => [end.id, end]));
  for (let step = 1; step <= steps; step++) {
    const entities = mapChanged(current.entities, (entity) => {
      const [start, end] = [starts.get(entity.id), ends.get(entity.id)];
      // What is new has its place already, and must not drift on the way.
      const isPlaced = start !== end || !former.has(entity.id);
      return start && end && isPlaced ? between(start, end, step / steps) : entity;
    });
    // As ever, so that saved projects open with the same parts.
    const answer = solveMoved({ ...current, entities });
    if (answer.status !== "ok") return { sketch: target, isSolved: false };
    current = answer.sketch;
  }
  const followed = refreshDrivenDimensions({ ...target, entities: current.entities });
  // Constraints may have carried them.
  if (haveOffsetsStayed(strays, sketch, followed)) return { sketch: followed, isSolved: true, offsets: "stayed" };
  return { sketch: followed, isSolved: true, ...(areOffsetsHeld(target, followed, strays) && { offsets: "held" }) };
}

/** Curves are as they will be, on points that are where they were. */
const startOf = (end: SketchEntity, former: SketchEntity | undefined): SketchEntity =>
  former?.kind === end.kind && (end.kind === "point" || end.kind === "circle") ? former : end;

function between(start: SketchEntity, end: SketchEntity, share: number): SketchEntity {
  if (share === 1 || start === end) return end;
  if (start.kind === "point" && end.kind === "point") {
    const [x, y] = mixPoints([start.x, start.y], [end.x, end.y], share);
    return { ...end, x, y };
  }
  if (start.kind !== "circle" || end.kind !== "circle") return end;
  return { ...end, radius: start.radius + (end.radius - start.radius) * share };
}

function longestWay(from: Sketch, to: Sketch): number {
  const ways = to.entities.map((end, i) => {
    const start = from.entities[i];
    return start?.kind === "point" && end.kind === "point" ? dist2([start.x, start.y], [end.x, end.y]) : 0;
  });
  return Math.max(...ways);
}

/** Infinity where no length is given: then there is no side to keep to. */
const shortestLength = (dimensions: readonly SketchDimension[]): number =>
  Math.min(
    ...dimensions.flatMap(({ kind, value, driven }) => (kind === "angle" || driven || value <= 0 ? [] : [value])),
  );
