import { sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type LineEntity, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { changeLeast } from "../least-change/change-least.ts";
import { pointOnLine, type Equation } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import type { SolverPoint, Unknown } from "../problem/unknowns.ts";
import { solvedSketch } from "../solved-sketch.ts";
import { solveArranged } from "../solving/solve-problem.ts";

/** A side that is pulled across: its ends may slide along it. */
export interface PulledSide {
  readonly line: LineEntity;
  readonly way: Vec2;
}

interface Following {
  /** What may follow, as it was drawn, with what it follows. */
  readonly part: Sketch;
  readonly problem: SolverProblem;
  /** Tells the points that stay where they were dragged to. */
  readonly isHeld: (pointId: string) => boolean;
  readonly pulled?: ReadonlySet<string>;
  readonly side?: PulledSide | undefined;
  readonly values: ReadonlyMap<string, number>;
}

/** A dragged sketch in which the rest follows what is held, by the least change; nothing where it can't. */
export function followHeld(
  dragged: Sketch,
  { part, problem, isHeld, pulled = new Set(), side, values }: Following,
): Sketch | undefined {
  const { geometry, items } = problem;
  const { unknowns } = geometry;
  const places = entityMap(dragged);
  const pull = new Map<string, Vec2>();
  const held: (readonly [Unknown, Unknown])[] = [];
  const hold = (unknown: Unknown, value: number): void => void held.push([unknown, unknowns.addConstant(value)]);
  for (const entity of part.entities) {
    if (entity.kind === "circle" && isHeld(entity.center)) {
      const [circle, next] = [geometry.circle(entity.id), places.get(entity.id)];
      if (circle && next?.kind === "circle") hold(circle.radius, next.radius);
    }
    const [point, place] = [geometry.point(entity.id), pointOf(places, entity.id)];
    if (entity.kind !== "point" || !point || !place || !isHeld(entity.id)) continue;
    if (side && pulled.has(entity.id)) {
      pull.set(entity.id, side.way);
      continue;
    }
    if (pulled.has(entity.id)) pull.set(entity.id, sub2(place, [entity.x, entity.y]));
    hold(point.x, place[0]);
    hold(point.y, place[1]);
  }
  const staying: SolverItem = { ownerId: "", asks: { equal: held, equations: side ? onSide(geometry, side) : [] } };
  const pulledProblem = { ...problem, items: [...items, staying] };
  const canFollow = changeLeast(pulledProblem, part, pull) && solveArranged(null, pulledProblem).solved;
  return canFollow ? solvedSketch(dragged, geometry, unknowns.valueOf, values) : undefined;
}

function onSide(geometry: SolverGeometry, { line, way }: PulledSide): readonly Equation[] {
  const drawn = geometry.line(line.id);
  if (!drawn) return [];
  const { unknowns } = geometry;
  const moved = ({ x, y }: SolverPoint): SolverPoint => ({
    x: unknowns.addConstant(unknowns.valueOf(x) + way[0]),
    y: unknowns.addConstant(unknowns.valueOf(y) + way[1]),
  });
  const place = { a: moved(drawn.a), b: moved(drawn.b) };
  return [pointOnLine(drawn.a, place), pointOnLine(drawn.b, place)];
}
