import { cross2, dist2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import type { EntityMap, SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { IN_PLACE } from "./follower.ts";
import { areJoined, endsAt, loopsOf, runsOf, sideOf } from "./outline-loops.ts";

const TAKEN_OUT = -1;

/**
 * A gap for a cable in the wall of a case leaves sides in pieces, and joins the inner outline of the rim to the outer
 * one: a lid still runs along all of them. A post that divides a side does neither, and the lid runs round it.
 */
export function acrossGaps(
  entities: EntityMap,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly ProjectedCurve[] {
  const loops = loopsOfSides(entities, projection);
  const loopsAt = ({ edge }: ProjectedCurve): readonly number[] => loops.get(sideOf(edge)) ?? [];
  const runs = runsOf(curves.filter((curve) => loopsAt(curve).length === 0));
  const gapSides = new Set(
    runs
      .filter((run) => {
        const [first, ...others] = curves.filter(
          (curve) => !run.includes(curve) && run.some((part) => areJoined(part, curve)),
        );
        return first && !loopsAt(first).some((loop) => others.every((other) => loopsAt(other).includes(loop)));
      })
      .flat(),
  );
  const left = curves.filter((curve) => !gapSides.has(curve));
  const isLoose = (end: Vec2): boolean => left.filter((curve) => endsAt(curve, end)).length === 1;
  return [...groupBy(left, ({ edge }) => sideOf(edge)).values()].flatMap((pieces) => joinedPieces(pieces, isLoose));
}

/**
 * By the side that they follow; what the user took out counts as one loop. A side can belong to several: that of a post
 * which cuts off the corner of a case, or reaches through its wall.
 */
function loopsOfSides(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
): ReadonlyMap<string, readonly number[]> {
  const loops = loopsOf(entities, ids).map((loop) => new Set(loop.map((id) => sideOf(edges[id]))));
  return new Map(
    Object.values(edges).map((edge) => {
      const along = loops.flatMap((sides, i) => (sides.has(sideOf(edge)) ? [i] : []));
      return [sideOf(edge), along.length > 0 ? along : [TAKEN_OUT]];
    }),
  );
}

/** Made one wherever two loose ends of the same side face each other. */
function joinedPieces(pieces: readonly ProjectedCurve[], isLoose: (end: Vec2) => boolean): readonly ProjectedCurve[] {
  const lines = pieces.flatMap((piece) => (piece.kind === "line" ? [piece] : []));
  const arcs = pieces.flatMap((piece) => (piece.kind === "arc" ? [piece] : []));
  if (lines.length === pieces.length) return joinedLines(lines, isLoose);
  return arcs.length === pieces.length ? joinedArcs(arcs, isLoose) : pieces;
}

/** A bevel may run along one piece only, which then lies further in. */
const runAlong = (curve: Extract<ProjectedCurve, { kind: "line" | "arc" }>, ends: readonly Vec2[]): boolean => {
  if (curve.kind === "arc")
    return ends.every((end) => Math.abs(dist2(curve.c, end) - dist2(curve.c, curve.start)) <= IN_PLACE);
  const along = normalize2(sub2(curve.b, curve.a));
  return ends.every((end) => Math.abs(cross2(along, sub2(end, curve.a))) <= IN_PLACE);
};

function joinedLines(
  lines: readonly Extract<ProjectedCurve, { kind: "line" }>[],
  isLoose: (end: Vec2) => boolean,
): readonly ProjectedCurve[] {
  const [first] = lines;
  const along = (end: Vec2): number => (first ? curveParameterOf(first, end) : 0);
  const turned = lines.map((line) => (along(line.a) <= along(line.b) ? line : { ...line, a: line.b, b: line.a }));
  const joined: (typeof turned)[number][] = [];
  for (const line of turned.toSorted((one, other) => along(one.a) - along(other.a))) {
    const last = joined.at(-1);
    if (last && isLoose(last.b) && isLoose(line.a) && runAlong(last, [line.a, line.b]))
      joined.splice(-1, 1, { ...last, b: line.b });
    else joined.push(line);
  }
  return joined;
}

function joinedArcs(
  arcs: readonly Extract<ProjectedCurve, { kind: "arc" }>[],
  isLoose: (end: Vec2) => boolean,
): readonly ProjectedCurve[] {
  const angle = ({ c, start }: (typeof arcs)[number]): number => Math.atan2(start[1] - c[1], start[0] - c[0]);
  const around = arcs.toSorted((one, other) => angle(one) - angle(other));
  const isJoined = (i: number): boolean => {
    const [arc, next] = [around.at(i), around[(i + 1) % around.length]];
    return (
      arc !== undefined &&
      next !== undefined &&
      isLoose(arc.end) &&
      isLoose(next.start) &&
      runAlong(arc, [next.start, next.end])
    );
  };
  const breaks = around.flatMap((arc, i) => (isJoined(i) ? [] : [{ arc, i }]));
  const [first] = around;
  // The library also divides a circle where its face has its seam.
  const isWhole =
    breaks.length < around.length &&
    breaks.every(({ arc, i }) => areJoined(arc, around[(i + 1) % around.length] ?? arc));
  if (first && isWhole) return [{ ...first, kind: "circle", r: dist2(first.c, first.start) }];
  const joined: (typeof arcs)[number][] = [];
  const start = (breaks[0]?.i ?? -1) + 1;
  for (let i = start; i < start + around.length; i++) {
    const arc = around[i % around.length];
    const last = joined.at(-1);
    if (!arc) continue;
    if (last && isJoined((i - 1) % around.length)) joined.splice(-1, 1, { ...last, end: arc.end });
    else joined.push(arc);
  }
  return joined;
}
