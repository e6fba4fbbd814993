/*
 * Finds out whether a drag takes hold of a whole line or arc, and turns it into equations that say
 * where that side must come to lie, rather than where its points go. A line is put onto a parallel
 * one, an arc is made to touch one. Other drags give undefined, and so do sides for which this has
 * no clear meaning.
 */
import { add2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { spans } from "../drawing/drawn-sides.ts";
import { distanceToLine, pointOnLine, type Equation } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";
import type { DragTarget } from "../solve-request.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

/** A side that is pulled across: its ends may slide along it. */
export interface PulledSide {
  readonly way: Vec2;
  /** What is asked of it there. */
  readonly equations: (geometry: SolverGeometry) => readonly Equation[];
}

/** The line or the bow that is pulled by all its points. */
export function pulledSide(sketch: Sketch, drag: readonly DragTarget[]): PulledSide | undefined {
  const places = entityMap(sketch);
  const at = (id: string): Vec2 => pointOf(places, id) ?? [0, 0];
  const pulled = new Set(drag.map(({ pointId }) => pointId));
  const side = sketch.entities.find((entity) => {
    const ids = entity.kind === "line" || entity.kind === "arc" ? entityPointIds(entity) : [];
    return ids.length === pulled.size && ids.every((id) => pulled.has(id));
  });
  const [pull, ...others] = drag.map(({ pointId, target }) => sub2(target, at(pointId)));
  // The points have to go the same way, or the side would be turned or stretched rather than
  // pulled across.
  if (!side || !pull || others.some((other) => dist2(other, pull) > SAME_VALUE)) return undefined;

  if (side.kind === "line") {
    // A free end has nothing to slide along, so both need a neighbour or an object that they lie
    // on.
    const isJoined = (id: string): boolean =>
      sketch.entities.some((entity) => entity !== side && entityPointIds(entity).includes(id)) ||
      sketch.constraints.some(({ kind, refs }) => kind === "pointOnObject" && refs[0] === id);
    if (!isJoined(side.a) || !isJoined(side.b)) return undefined;
    const along = normalize2(sub2(at(side.b), at(side.a)));
    // What goes along the line is taken off: a level line pulled by [3, 4] goes by [0, 4].
    const way = sub2(pull, scale2(along, dot2(pull, along)));
    return {
      way,
      equations(geometry) {
        const [drawn, place] = [geometry.line(side.id), lineThrough(geometry, add2(at(side.a), way), along)];
        return drawn ? [pointOnLine(drawn.a, place), pointOnLine(drawn.b, place)] : [];
      },
    };
  }

  const curve = entityCurve(places, side);
  // A round end is as wide as the sides that run into it.
  const isSmooth = sketch.constraints.some(({ kind, refs }) => kind === "tangent" && refs.includes(side.id));
  if (isSmooth || curve?.kind !== "arc") return undefined;
  const { c, r } = curve;
  const ahead = normalize2(pull);
  // The arc must bulge either ahead or behind, not both or neither, for one outermost spot to be
  // pulled.
  const [out, opposite] = [ahead, scale2(ahead, -1)].filter((each) => spans(curve, each));
  if (!out || opposite) return undefined;
  return {
    way: pull,
    equations(geometry) {
      const circle = geometry.circle(side.id);
      if (!circle) return [];
      // With centre [20, 21], radius 11.18 and a pull of [0, -2], the lowest spot is at 9.82 and
      // this line at 7.82.
      const across = lineThrough(geometry, add2(add2(c, scale2(out, r)), pull), [-out[1], out[0]]);
      const touching = distanceToLine(circle.center, across, circle.radius);
      // On this side of the line only: a small one could else hop across.
      return [{ ...touching, errors: (valueOf) => [(touching.side?.(valueOf) ?? 0) - valueOf(circle.radius)] }];
    },
  };
}

/**
 * Constants, so that the side has to come to the line.
 */
function lineThrough({ unknowns }: SolverGeometry, place: Vec2, along: Vec2): SolverLine {
  const fixed = ([x, y]: Vec2): SolverPoint => ({ x: unknowns.addConstant(x), y: unknowns.addConstant(y) });
  return { a: fixed(place), b: fixed(add2(place, along)) };
}
