import { cross2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { PointGroups } from "./problem/point-groups.ts";

/** Millimetres. */
const LEVEL = 1e-6;

interface Side {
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
      if (!doCross(side, other) || outlines.of(side.ends[0]) !== outlines.of(other.ends[0])) return false;
      const [one, two] = [drawn[i], drawn[k]];
      return one && two && !doCross(one, two);
    }),
  );
}

function sidesOf(sketch: Sketch): readonly Side[] {
  const entities = entityMap(sketch);
  return sketch.entities.flatMap((entity) => {
    if (entity.kind !== "line" || entity.construction === true) return [];
    const [from, to] = [pointOf(entities, entity.a), pointOf(entities, entity.b)];
    return from && to ? [{ from, to, ends: [entity.a, entity.b] }] : [];
  });
}

const wayOf = ({ from, to }: Side): Vec2 => sub2(to, from);

function runsBack(side: Side, now: Side | undefined): boolean {
  if (!now) return false;
  const [[x, y], [nowX, nowY]] = [wayOf(side), wayOf(now)];
  const isStraight = Math.max(Math.abs(x), Math.abs(nowX)) < LEVEL || Math.max(Math.abs(y), Math.abs(nowY)) < LEVEL;
  return isStraight && dot2([x, y], [nowX, nowY]) < 0;
}

/** In their middles, and not where one ends on the other. */
function doCross(one: Side, other: Side): boolean {
  const partsOf = (line: Side, { from, to }: Side): boolean => {
    const way = wayOf(line);
    const reach = LEVEL * Math.hypot(...way);
    const [first, second] = [cross2(way, sub2(from, line.from)), cross2(way, sub2(to, line.from))];
    return Math.min(first, second) < -reach && Math.max(first, second) > reach;
  };
  return partsOf(one, other) && partsOf(other, one);
}
