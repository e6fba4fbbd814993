import { toRadians } from "#foundation/basics/math/angles.ts";
import { add2, cross2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";
import type { ConstraintRequest } from "#foundation/sketch-edit/constraint-rules.ts";
import { lineEndpoints } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { nearAxis } from "../snapping/anchor-guides.ts";
import { SKETCH_GUIDE_ANGLE_DEG } from "../snapping/tolerances.ts";

/** In millimetres: what measuring leaves between equal lengths. */
const SAME = 1e-6;
const PARALLEL = Math.cos(toRadians(SKETCH_GUIDE_ANGLE_DEG));

/** A line of an outline, in the direction in which that runs. */
interface Side {
  readonly id: string;
  readonly ends: readonly [from: string, to: string];
  readonly places: readonly [from: Vec2, to: Vec2];
}

function sidesAlong(sketch: Sketch, line: string): readonly Side[] {
  const { entities } = sketchIndex(sketch);
  return sketchCurveChain(sketch, line).flatMap(({ id, reversed }): readonly Side[] => {
    const [side, places] = [entities.get(id), lineEndpoints(entities, id)];
    if (side?.kind !== "line" || !places) return [];
    const [a, b] = places;
    return [reversed ? { id, ends: [side.b, side.a], places: [b, a] } : { id, ends: [side.a, side.b], places: [a, b] }];
  });
}

const wayOf = ({ places: [from, to] }: Side): Vec2 => sub2(to, from);

/** Whether there is a wall between two sides: longer than thick, and the outline comes back along it. */
function isWall(one: Side, other: Side): boolean {
  const along = normalize2(wayOf(one));
  const thickness = Math.abs(cross2(along, sub2(other.places[1], one.places[0])));
  return dot2(along, normalize2(wayOf(other))) < -PARALLEL && thickness < length2(wayOf(one));
}

/** If the same length was typed for both faces of a leaning wall, they stay parallel and equal. */
export function slantingWalls(sketch: Sketch, lines: readonly string[]): readonly ConstraintRequest[] {
  const typedFor = (id: string): number =>
    sketch.dimensions.find(({ kind, refs }) => kind === "distance" && refs.length === 1 && refs[0] === id)?.value ??
    NaN;
  return lines.flatMap((line): readonly ConstraintRequest[] => {
    const length = typedFor(line);
    const sides = Number.isNaN(length) ? [] : sidesAlong(sketch, line);
    const face = sides.find(({ id }) => id === line);
    if (!face || nearAxis(...face.places)) return [];
    const other = sides.findLast((side) => Math.abs(typedFor(side.id) - length) < SAME && isWall(face, side));
    return other ? (["parallel", "equal"] as const).map((kind) => ({ kind, refs: [other.id, line] })) : [];
  });
}

export interface FoldedOutline {
  readonly corners: ReadonlyMap<string, Vec2>;
  /** The ends of the faces. */
  readonly faces: readonly Side["ends"][];
}

/**
 * Where the corners of an outline would lie if its leaning walls had no length. What was typed on both sides of these can
 * be compared there.
 */
export function foldedOutline(sketch: Sketch, line: string): FoldedOutline {
  const sides = sidesAlong(sketch, line);
  const isFace = facesOf(sketch, sides);
  const corners = new Map<string, Vec2>();
  const faces: Side["ends"][] = [];
  let folded: Vec2 = [0, 0];
  for (const side of sides) {
    corners.set(side.ends[0], sub2(side.places[0], folded));
    if (isFace.has(side.id)) {
      folded = add2(folded, wayOf(side));
      faces.push(side.ends);
    }
    corners.set(side.ends[1], sub2(side.places[1], folded));
  }
  return { corners, faces };
}

/** Both sides of each wall whose faces are held parallel and equal. */
function facesOf({ constraints }: Sketch, sides: readonly Side[]): ReadonlySet<string> {
  const held = (wanted: string): readonly string[] =>
    constraints.flatMap(({ kind, refs }) => (kind === wanted ? [refs.toSorted().join(" ")] : []));
  const parallel = new Set(held("parallel"));
  const pairs = held("equal").filter((pair) => parallel.has(pair));
  return new Set(
    pairs.flatMap((pair) => {
      const [one, other] = sides.filter(({ id }) => pair.split(" ").includes(id));
      return one && other && isWall(one, other) ? [one.id, other.id] : [];
    }),
  );
}
