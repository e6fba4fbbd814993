import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveTangent, ellipseAngleOf, ellipsePointAtAngle } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints, entityPointIds, isEllipticEntity } from "#foundation/model/sketch/entities.ts";
import { ellipseFromPoints, entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import {
  entityMap,
  ORIGIN_POINT_ID,
  pointOf,
  type EllipseEntity,
  type EllipticArcEntity,
  type EntityMap,
  type Sketch,
  type SketchConstraint,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";
import { splineEndHandle } from "#foundation/sketch-edit/spline-end-handle.ts";

import { commonEnd } from "./problem/common-end.ts";
import { heldPoints } from "./problem/held-geometry.ts";

type Moves = readonly (readonly [pointId: string, to: Vec2])[];

/** What is closer than this is in place. */
const IN_PLACE = 1e-6;
/** A line that would keep less than this share of its length turns instead. */
const VANISHING = 0.1;
/** By so many radians the nearest way would stretch a line to more than twice its length. */
const FAR_OFF = Math.PI / 3;

/**
 * A better start for constraints that are far from being met. The solver takes the nearest way, which can be to squash
 * an ellipse, a line or a spline's handle to nothing; here the loose end comes to the other one instead. Geometry that
 * is in place, or held, stays.
 */
export function firstGuess(sketch: Sketch): Sketch {
  const entities = new Map(entityMap(sketch));
  const held = heldPoints(sketch, entities);
  const standing = new Set([...held, ...pointsAtOrigin(sketch)]);
  let moved = false;
  for (const constraint of sketch.constraints) {
    const moves = [
      ...movesFor(entities, constraint),
      ...turnToLine(entities, constraint, standing),
      ...turnToPoint(entities, constraint, standing),
    ].filter(([id, to]) => dist2(pointOf(entities, id) ?? to, to) > IN_PLACE);
    if (moves.some(([id]) => held.has(id))) continue;
    for (const [id, [x, y]] of moves) {
      const point = entities.get(id);
      if (point?.kind === "point") entities.set(id, { ...point, x, y });
    }
    moved ||= moves.length > 0;
  }
  return moved ? { ...sketch, entities: [...entities.values()] } : sketch;
}

function movesFor(entities: EntityMap, { kind, refs }: SketchConstraint): Moves {
  const [first, second] = refs.map((ref) => entities.get(ref));
  if (kind === "horizontal" || kind === "vertical") return first ? turnVanishingLine(entities, first, kind) : [];
  if (!first || !second) return [];
  if (kind === "pointOnObject") return isEllipticEntity(second) ? ontoEllipse(entities, first.id, second) : [];
  if (kind !== "tangent") return [];
  const joint = commonEnd(first, second);
  if (joint !== undefined) return turnSmooth(entities, first, second, joint);
  if (second.kind === "ellipse") return lineToEllipse(entities, first, second);
  return first.kind === "ellipse" ? lineToEllipse(entities, second, first) : [];
}

function turnVanishingLine(entities: EntityMap, line: SketchEntity, kind: "horizontal" | "vertical"): Moves {
  const [a, b] = entityPointIds(line).map((id) => pointOf(entities, id));
  if (line.kind !== "line" || !a || !b) return [];
  const length = dist2(a, b);
  const axis = kind === "horizontal" ? 0 : 1;
  const extent = b[axis] - a[axis];
  if (Math.abs(extent) >= VANISHING * length) return [];
  const step = extent < 0 ? -length : length;
  return [[line.b, axis === 0 ? [a[0] + step, a[1]] : [a[0], a[1] + step]]];
}

const pointsAtOrigin = ({ constraints }: Sketch): readonly string[] =>
  constraints.flatMap(({ kind, refs }) => (kind === "coincident" && refs.includes(ORIGIN_POINT_ID) ? refs : []));

/** Turns one of two lines that are far from parallel or perpendicular about an end, which keeps it as long as it is. */
function turnToLine(entities: EntityMap, { kind, refs }: SketchConstraint, standing: ReadonlySet<string>): Moves {
  if (kind !== "parallel" && kind !== "perpendicular") return [];
  const lines = refs.flatMap((ref) => {
    const line = entities.get(ref);
    const [a, b] = entityPointIds(line).map((id) => pointOf(entities, id));
    return line?.kind === "line" && a && b ? [{ line, a, b, way: sub2(b, a) }] : [];
  });
  const [first, second] = lines;
  if (!first || !second) return [];
  const missing = turnBetween(first.way, second.way, kind === "parallel" ? 0 : Math.PI / 2);
  if (Math.abs(missing) < FAR_OFF) return [];
  const ends = [second, first].flatMap(({ line, a, b, way }) => {
    const turned = rotate2(way, line === second.line ? missing : -missing);
    return [
      { id: line.b, to: add2(a, turned) },
      { id: line.a, to: sub2(b, turned) },
    ];
  });
  const free = ends.find(({ id }) => !standing.has(id));
  return free ? [[free.id, free.to]] : [];
}

/** Turns a line about the end that stands until it points to a point that stands, too, or away from it. */
function turnToPoint(entities: EntityMap, { kind, refs }: SketchConstraint, standing: ReadonlySet<string>): Moves {
  const [pointId = "", lineId = ""] = refs;
  const line = entities.get(lineId);
  if (kind !== "pointOnObject" || line?.kind !== "line" || !standing.has(pointId)) return [];
  const [pivotId, endId] = standing.has(line.a) ? [line.a, line.b] : [line.b, line.a];
  const [point, pivot, end] = [pointId, pivotId, endId].map((id) => pointOf(entities, id));
  if (!standing.has(pivotId) || standing.has(endId) || !point || !pivot || !end) return [];
  const way = sub2(end, pivot);
  const missing = turnBetween(sub2(point, pivot), way, 0);
  return Math.abs(missing) < FAR_OFF ? [] : [[endId, add2(pivot, rotate2(way, missing))]];
}

/** By how much the second way must turn to be at this angle to the first, or to its opposite. */
function turnBetween(first: Vec2, second: Vec2, wanted: number): number {
  const angle = Math.atan2(cross2(first, second), dot2(first, second));
  return wanted + Math.round((angle - wanted) / Math.PI) * Math.PI - angle;
}

function ontoEllipse(entities: EntityMap, pointId: string, entity: EllipseEntity | EllipticArcEntity): Moves {
  const ellipse = ellipseOf(entities, entity);
  const point = pointOf(entities, pointId);
  return ellipse && point ? [[pointId, ellipsePointAtAngle(ellipse, ellipseAngleOf(ellipse, point))]] : [];
}

/** Shifts the line sideways until it touches. */
function lineToEllipse(entities: EntityMap, line: SketchEntity, entity: EllipseEntity): Moves {
  const [a, b] = entityPointIds(line).map((id) => pointOf(entities, id));
  const ellipse = ellipseOf(entities, entity);
  if (line.kind !== "line" || !a || !b || !ellipse) return [];
  const along = normalize2(sub2(b, a));
  const normal: Vec2 = [-along[1], along[0]];
  const [x, y] = rotate2(normal, -ellipse.rot);
  const distance = dot2(sub2(a, ellipse.c), normal);
  const reach = Math.hypot(ellipse.rx * x, ellipse.ry * y);
  const shift = scale2(normal, (distance < 0 ? -reach : reach) - distance);
  return [
    [line.a, add2(a, shift)],
    [line.b, add2(b, shift)],
  ];
}

function ellipseOf(entities: EntityMap, { center, major, minor }: EllipseEntity | EllipticArcEntity) {
  const [c, m, n] = [center, major, minor].map((id) => pointOf(entities, id));
  return c && m && n && ellipseFromPoints(c, m, n);
}

/** How little a curve is meant to give way to another that it joins. */
const STIFFNESS: Partial<Record<SketchEntity["kind"], number>> = { ellipticArc: 2, line: 1, arc: 1, spline: 0 };

/** Turns the less stiff curve about the joint until it runs on from the other. */
function turnSmooth(entities: EntityMap, first: SketchEntity, second: SketchEntity, joint: string): Moves {
  if (![first, second].some(({ kind }) => kind === "ellipticArc" || kind === "spline")) return [];
  const secondStays = (STIFFNESS[second.kind] ?? 0) > (STIFFNESS[first.kind] ?? 0);
  const [staying, turning] = secondStays ? [second, first] : [first, second];
  const arrival = directionInto(entities, staying, joint);
  const opposite = directionInto(entities, turning, joint);
  const center = pointOf(entities, joint);
  if (!arrival || !opposite || !center) return [];
  const sine = cross2(arrival, opposite);
  if (Math.abs(sine) < IN_PLACE) return [];
  const angle = Math.atan2(sine, -dot2(arrival, opposite));
  const handle = turning.kind === "spline" ? splineEndHandle(turning, joint) : undefined;
  const ids = turning.kind === "spline" ? [handle ?? joint] : entityPointIds(turning);
  return ids.flatMap((id): Moves => {
    const point = pointOf(entities, id);
    return point ? [[id, add2(center, rotate2(sub2(point, center), angle))]] : [];
  });
}

/** The direction in which a curve runs into its end. */
function directionInto(entities: EntityMap, entity: SketchEntity, end: string): Vec2 | undefined {
  const curve = entityCurve(entities, entity);
  if (!curve) return undefined;
  return entityEndpoints(entity)?.[0] === end ? scale2(curveTangent(curve, 0), -1) : curveTangent(curve, 1);
}
