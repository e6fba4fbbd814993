import { cross2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, type ArcCurve, type LineCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import { entityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { PointGroups } from "./problem/point-groups.ts";

/** Millimetres. */
const LEVEL = 1e-6;
const TOUCHING = 1e-3;
/** Share of an arc or of what it meets. */
const AT_END = 1e-3;
const BESIDE_END = 0.03;

interface Side {
  readonly curve: LineCurve | ArcCurve;
  readonly from: Vec2;
  readonly to: Vec2;
  readonly ends: readonly [string, string];
}

/**
 * Whether sizes have left an outline that no one can build: one of its level or upright sides has come out with less than
 * no length, and so runs the other way, or two of its sides cross that didn't.
 */
export function isTurnedInsideOut(before: Sketch, after: Sketch): boolean {
  const [drawn, now] = [sidesOf(before), sidesOf(after)];
  if (drawn.some((side, i) => runsBack(side, now[i]))) return true;
  const outlines = new PointGroups();
  for (const { ends } of now) outlines.join(ends);
  return now.some((side, i) =>
    now.slice(0, i).some((other, k) => {
      if (outlines.of(side.ends[0]) !== outlines.of(other.ends[0]) || !doCross(side, other)) return false;
      const [one, two] = [drawn[i], drawn[k]];
      return one && two && !doCross(one, two);
    }),
  );
}

function sidesOf(sketch: Sketch): readonly Side[] {
  const entities = entityMap(sketch);
  return sketch.entities.flatMap((entity) => {
    const ends = entity.construction === true ? undefined : entityEndpoints(entity);
    const curve = ends && entityCurve(entities, entity);
    if (curve?.kind !== "line" && curve?.kind !== "arc") return [];
    return ends ? [{ curve, from: curvePoint(curve, 0), to: curvePoint(curve, 1), ends }] : [];
  });
}

const wayOf = ({ from, to }: Side): Vec2 => sub2(to, from);

function runsBack(side: Side, now: Side | undefined): boolean {
  if (!now || side.curve.kind === "arc") return false;
  const [[x, y], [nowX, nowY]] = [wayOf(side), wayOf(now)];
  const isLevelOrUpright =
    Math.max(Math.abs(x), Math.abs(nowX)) < LEVEL || Math.max(Math.abs(y), Math.abs(nowY)) < LEVEL;
  return isLevelOrUpright && dot2([x, y], [nowX, nowY]) < 0;
}

/** In their middles, and not where one ends on the other; nor may one lie on the other. */
function doCross(one: Side, other: Side): boolean {
  if (one.curve.kind === "arc" || other.curve.kind === "arc") return doCrossRound(one, other);
  if (shareWay(one, other)) return true;
  const partsOf = (line: Side, { from, to }: Side): boolean => {
    const way = wayOf(line);
    const reach = LEVEL * Math.hypot(...way);
    const [first, second] = [cross2(way, sub2(from, line.from)), cross2(way, sub2(to, line.from))];
    return Math.min(first, second) < -reach && Math.max(first, second) > reach;
  };
  return partsOf(one, other) && partsOf(other, one);
}

/** Where a web's two sides have changed places, those beside them run over each other. */
function shareWay(one: Side, other: Side): boolean {
  const way = normalize2(wayOf(one));
  const ends = [other.from, other.to].map((end) => sub2(end, one.from));
  if (ends.some((end) => Math.abs(cross2(way, end)) > TOUCHING)) return false;
  const along = ends.map((end) => dot2(way, end));
  return Math.min(Math.max(...along), length2(wayOf(one))) - Math.max(Math.min(...along), 0) > TOUCHING;
}

/** Where an arc isn't quite smooth, it passes its neighbour by a hair near their common end. */
function doCrossRound(one: Side, other: Side): boolean {
  const meetings = intersectCurves(one.curve, other.curve);
  const least = one.ends.some((end) => other.ends.includes(end)) ? BESIDE_END : AT_END;
  return meetings.some(({ t1, t2 }) => [t1, t2].every((t) => t > least && t < 1 - least));
}
