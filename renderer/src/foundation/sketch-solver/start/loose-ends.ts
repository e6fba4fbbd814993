/*
 * Moves end points directly to where new dimension values put them, before any equations are
 * solved. For each dimension, movesFor proposes candidate moves in order of preference, and the
 * first whose end belongs to a single curve and is otherwise unconstrained and unmeasured wins.
 * Dimensions without such a move are left as they are. The input sketch isn't changed, and comes
 * back itself when nothing moves.
 */
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dist2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isEllipticEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch, type SketchDimension, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { cornerAngle } from "../problem/corner-angle.ts";
import { heldPoints } from "../problem/held-geometry.ts";

/** A line, or an axis of an ellipse, from the end that stays to the one that may move. */
type Arm = readonly [from: string, to: string];

/** In millimetres: what moves by less is in place. */
const IN_PLACE = 1e-6;

/**
 * Gives lines and axes of ellipses their new lengths and angles by moving an end on which nothing else depends. The
 * nearest solution would share the way out: the rest of the sketch would shift, and an ellipse turn.
 */
export function moveLooseEnds(sketch: Sketch, values: ReadonlyMap<string, number>): Sketch {
  const { entities, curvesAt } = sketchIndex(sketch);
  const moved = new Map<string, SketchEntity>();
  let named: ReadonlySet<string> | undefined;
  const isLoose = (id: string, dimension: SketchDimension): boolean => {
    // Gathered once, and only when a candidate gets this far.
    named ??= new Set([...sketch.constraints.flatMap(({ refs }) => refs), ...heldPoints(sketch, entities)]);
    const isMeasured = sketch.dimensions.some((other) => other !== dimension && other.refs.includes(id));
    return !isMeasured && !named.has(id);
  };
  for (const dimension of sketch.dimensions) {
    const value = values.get(dimension.id);
    // A missing value or a zero proposes nothing; a zero length would collapse the arm.
    const moves = value ? movesFor(sketch, dimension, value) : [];
    const move = moves.find(
      ({ arm: [, end], turns }) =>
        curvesAt(end).length === 1 && isLoose(end, dimension) && (turns === undefined || isLoose(turns, dimension)),
    );
    const end = move && pointOf(entities, move.arm[1]);
    if (!end || dist2(end, move.to) < IN_PLACE) continue;
    const [x, y] = move.to;
    moved.set(move.arm[1], { id: move.arm[1], kind: "point", x, y });
  }
  if (moved.size === 0) return sketch;
  return { ...sketch, entities: sketch.entities.map((entity) => moved.get(entity.id) ?? entity) };
}

interface Move {
  readonly arm: Arm;
  readonly to: Vec2;
  /** The line that turns along. */
  readonly turns?: string;
}

function movesFor(sketch: Sketch, dimension: SketchDimension, value: number): readonly Move[] {
  const { entities } = sketchIndex(sketch);
  const wayOf = ([from, to]: Arm): readonly [Vec2, Vec2] | undefined => {
    const [start, end] = [pointOf(entities, from), pointOf(entities, to)];
    // An arm this short has no usable direction, and scaling it would divide by almost zero.
    return start && end && dist2(start, end) > IN_PLACE ? [start, sub2(end, start)] : undefined;
  };
  if (dimension.kind === "distance") {
    return measuredArms(sketch, dimension.refs).flatMap((arm) => {
      const [start, way] = wayOf(arm) ?? [];
      // Keeps the direction: an arm of length 10 with value 25 is scaled by 2.5 from its start.
      return start && way ? [{ arm, to: add2(start, scale2(way, value / Math.hypot(...way))) }] : [];
    });
  }
  const [first, second] = dimension.refs.map((id) => entities.get(id));
  if (dimension.kind !== "angle" || first?.kind !== "line" || second?.kind !== "line") return [];
  const [, from] = wayOf([first.a, first.b]) ?? [];
  const [, to] = wayOf([second.a, second.b]) ?? [];
  if (!from || !to) return [];
  const turn = Math.atan2(cross2(from, to), dot2(from, to));
  // Keeps the side to which the second line now turns. With a turn of -60° and a corner angle of
  // 90°, -90° is wanted and -30° is missing.
  const missing = (turn < 0 ? -1 : 1) * cornerAngle(value) - turn;
  return [second, first].flatMap((line) =>
    bothWays(line.a, line.b).flatMap((arm) => {
      const [start, way] = wayOf(arm) ?? [];
      // Turning the first line backwards changes the angle between them just as turning the second
      // forwards does.
      const angle = line === second ? missing : -missing;
      return start && way ? [{ arm, to: add2(start, rotate2(way, angle)), turns: line.id }] : [];
    }),
  );
}

/** The line or axis that a distance measures. */
function measuredArms(sketch: Sketch, [first = "", second]: readonly string[]): readonly Arm[] {
  const { entities, curvesAt } = sketchIndex(sketch);
  const line = entities.get(first);
  // A single reference must be a line; two must be points on a common curve.
  if (second === undefined) return line?.kind === "line" ? bothWays(line.a, line.b) : [];
  const curve = curvesAt(first).find((each) => curvesAt(second).includes(each));
  if (curve?.kind === "line") return bothWays(first, second);
  if (!curve || !isEllipticEntity(curve)) return [];
  // Only arms that start at the centre remain, so the centre stays and the axis end moves.
  return bothWays(first, second).filter(([center]) => center === curve.center);
}

/**
 * The second point is tried first as the moving end, then the first.
 */
const bothWays = (a: string, b: string): readonly Arm[] => [
  [a, b],
  [b, a],
];
