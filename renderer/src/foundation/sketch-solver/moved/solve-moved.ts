import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dot2, length2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch, type SketchConstraint } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { cornerAngle } from "../problem/corner-angle.ts";
import { drawnShapes } from "../problem/drawn-shapes.ts";
import { heldPoints } from "../problem/held-geometry.ts";
import type { SolveResult } from "../solve-request.ts";
import { solveSketch } from "../solve-sketch.ts";

/** In millimetres: what moves by less is in place. */
const IN_PLACE = 1e-6;

/** Solves a sketch whose projected edges have moved, and takes along what hangs on them. */
export function solveMoved(sketch: Sketch): SolveResult {
  const answer = solve(sketch);
  if (answer.status === "ok") return answer;
  // The nearest way for a corner alone may lead through the opposite one, where there is no way on.
  const carried = carryOutlines(sketch);
  return carried === sketch ? answer : solve(carried);
}

const solve = (sketch: Sketch): SolveResult =>
  solveSketch(null, { sketch: pullLooseEnds(sketch), followsSources: true });

/**
 * Gives lines and axes of ellipses their length or angle by an end on which nothing else depends. In the nearest solution
 * what lies on them would go part of the way, and they would turn.
 */
function pullLooseEnds(sketch: Sketch): Sketch {
  const { entities, curvesAt } = sketchIndex(sketch);
  const endsOf = (id = ""): readonly string[] => entityPointIds(entities.get(id));
  const ways = new Map<string, Vec2>();
  for (const dimension of sketch.dimensions) {
    const { kind, refs, value, driven } = dimension;
    if (driven || (kind !== "distance" && kind !== "angle")) continue;
    const isFree = (id: string): boolean =>
      [...sketch.constraints, ...sketch.dimensions].every((each) => each === dimension || !each.refs.includes(id));
    const isLoose = ([start = "", end = ""]: readonly string[]): boolean => {
      const [curve, ...others] = curvesAt(end);
      return others.length === 0 && curve?.kind !== "arc" && entityPointIds(curve).includes(start) && isFree(end);
    };
    const measured = refs.length === 1 ? [endsOf(refs[0])] : [refs];
    const arms = kind === "angle" ? refs.toReversed().filter(isFree).map(endsOf) : measured;
    const arm = arms.flatMap((ends) => [ends, ends.toReversed()]).find(isLoose);
    if (!arm) continue;
    const [way, end = ""] = [wayAlong(sketch, arm), arm[1]];
    const [first = way, second = way] = refs.map((id) => wayAlong(sketch, endsOf(id)));
    const turn = missingTurn(first, second, value) * (endsOf(refs[1]).includes(end) ? 1 : -1);
    const wanted = kind === "angle" ? rotate2(way, turn) : scale2(normalize2(way), value);
    ways.set(end, sub2(wanted, way));
  }
  return moveBy(sketch, (id) => ways.get(id));
}

function missingTurn(from: Vec2, to: Vec2, degrees: number): number {
  const turn = Math.atan2(cross2(from, to), dot2(from, to));
  return (turn < 0 ? -1 : 1) * cornerAngle(degrees) - turn;
}

/** Takes outlines along as they are, each with the projected point to which one of its corners is tied. */
function carryOutlines(sketch: Sketch): Sketch {
  const held = heldPoints(sketch, sketchIndex(sketch).entities);
  const isHeld = (id = ""): boolean => held.has(id);
  const isTie = ({ kind, refs }: SketchConstraint): boolean => kind === "coincident" && refs.some(isHeld);
  const outlines = drawnShapes({ ...sketch, constraints: sketch.constraints.filter((each) => !isTie(each)) });
  const ways = new Map<ReadonlySet<string>, Vec2>();
  for (const { refs } of sketch.constraints.filter(isTie)) {
    const [corner = "", target = ""] = isHeld(refs[0]) ? refs.toReversed() : refs;
    const outline = outlines.of(corner);
    if (![...outline].some(isHeld)) ways.set(outline, wayAlong(sketch, [corner, target]));
  }
  return moveBy(sketch, (id) => ways.get(outlines.of(id)));
}

function wayAlong(sketch: Sketch, ends: readonly string[]): Vec2 {
  const { entities } = sketchIndex(sketch);
  const [from = [0, 0], to = [0, 0]] = ends.map((id) => pointOf(entities, id));
  return sub2(to, from);
}

function moveBy(sketch: Sketch, wayOf: (pointId: string) => Vec2 | undefined): Sketch {
  const entities = mapChanged(sketch.entities, (entity) => {
    const way = entity.kind === "point" && wayOf(entity.id);
    if (!way || length2(way) < IN_PLACE) return entity;
    const [x, y] = add2([entity.x, entity.y], way);
    return { ...entity, x, y };
  });
  return entities === sketch.entities ? sketch : { ...sketch, entities };
}
