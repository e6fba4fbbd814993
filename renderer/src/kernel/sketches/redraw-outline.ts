import { dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList, groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { compareText, edgeSide } from "#foundation/model/references/topology-keys.ts";
import { entityEndpoints, entityPointIds, isCurveEntity, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type EntityMap, type SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { moveToPoints } from "#foundation/sketch-edit/copy/move-to-points.ts";
import { extendedMeetings } from "#foundation/sketch-edit/extended-meetings.ts";
import { fittedCurveEnds } from "#foundation/sketch-edit/project/fit-edge.ts";
import { addProjectedCurve, type ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { follower, isInPlace, type Follower } from "./follower.ts";

const SAME_CORNER = 1e-6;

/**
 * Gives a projected outline the curves that its face has now, when corners were rounded or a notch was cut: what still
 * has its edge stays, with all that is tied to it, and what the user took out stays out. Answers which entity follows
 * which edge; nothing when none has kept its edge, when loops have opened or run together, or when something hangs on a
 * curve that is gone.
 */
export const redrawOutline = (
  composer: SketchComposer,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly Follower[] | undefined =>
  redraw(composer, projection, curves) ??
  redraw(composer, projection, acrossGaps(composer.entities.byId, projection, curves));

/**
 * A gap for a cable in the wall of a case leaves sides in pieces, and joins the inner outline of the rim to the outer
 * one: a lid still runs along all of them. A post that divides a side does neither, and the lid runs round it.
 */
function acrossGaps(
  entities: EntityMap,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly ProjectedCurve[] {
  const loops = loopsOfSides(entities, projection);
  const loopOf = (curve: ProjectedCurve): number | undefined => loops.get(sideOf(curve.edge));
  const runs = groupsOf(new Set(curves.filter((curve) => loopOf(curve) === undefined)), areJoined);
  const gapSides = new Set(
    runs
      .filter((run) => {
        const beside = curves.filter((curve) => run.some((part) => areJoined(part, curve)));
        return new Set(beside.flatMap((curve) => loopOf(curve) ?? [])).size > 1;
      })
      .flat(),
  );
  const left = curves.filter((curve) => !gapSides.has(curve));
  const isLoose = (end: Vec2): boolean => left.filter((curve) => endsAt(curve, end)).length === 1;
  return [...groupBy(left, ({ edge }) => sideOf(edge)).values()].flatMap((pieces) => joinedPieces(pieces, isLoose));
}

/** By the side that each entity follows; what the user took out counts as one loop. */
function loopsOfSides(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
): ReadonlyMap<string, number> {
  const loops = loopsOf(entities, ids);
  return new Map(
    Object.entries(edges).map(([id, edge]) => [sideOf(edge), loops.findIndex((loop) => loop.includes(id))]),
  );
}

/** Made one wherever two loose ends of the same side face each other. */
function joinedPieces(pieces: readonly ProjectedCurve[], isLoose: (end: Vec2) => boolean): readonly ProjectedCurve[] {
  const lines = pieces.flatMap((piece) => (piece.kind === "line" ? [piece] : []));
  const arcs = pieces.flatMap((piece) => (piece.kind === "arc" ? [piece] : []));
  if (lines.length === pieces.length) return joinedLines(lines, isLoose);
  return arcs.length === pieces.length ? joinedArcs(arcs, isLoose) : pieces;
}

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
    if (last && isLoose(last.b) && isLoose(line.a)) joined.splice(-1, 1, { ...last, b: line.b });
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
    return arc !== undefined && next !== undefined && isLoose(arc.end) && isLoose(next.start);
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

function redraw(
  composer: SketchComposer,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly Follower[] | undefined {
  const { edges = {} } = projection;
  const kept = upToCorners(
    composer.entities.byId,
    projection,
    curves,
    keptCurves(composer.entities.byId, projection, curves),
  );
  if (kept.size === 0) return undefined;
  const added = addedCurves(projection, curves, kept);
  if (!keepsLoops(composer.entities.byId, projection, kept, added)) return undefined;
  const drawn = composer.entities.items;
  const gone = new Set(projection.entities);
  for (const { entity } of kept.values()) gone.delete(entity.id);
  if ([...gone].some((id) => isHeldTo(composer, id))) return undefined;
  composer.entities.revise((entity) => (gone.has(entity.id) ? undefined : entity));

  const corners = tieCorners(composer, [...kept.values()]);
  const ids = new Map([...kept].map(([curve, { entity }]) => [curve, entity.id]));
  for (const { curve, construction } of added) {
    ids.set(
      curve,
      addProjectedCurve(composer, curve, (at) => cornerAt(composer, corners, at), construction),
    );
  }
  const entities = curves.flatMap((curve) => ids.get(curve) ?? []);
  if (composer.entities.items !== drawn) {
    const left = Object.entries(edges).filter(([id]) => !gone.has(id));
    const present = [...ids].map(([{ edge = "" }, id]) => [id, edge] as const);
    composer.projections.set({ ...projection, entities, edges: Object.fromEntries([...left, ...present]) });
  }
  return curves.flatMap((curve) => {
    const id = ids.get(curve);
    const aligned = kept.get(curve)?.curve ?? curve;
    return (id !== undefined && follower(composer.entities.byId, id, aligned, fittedCurveEnds(aligned)[0])) || [];
  });
}

type KeptCurves = ReadonlyMap<ProjectedCurve, Follower>;

/** Each curve whose edge an entity was drawn from. */
function keptCurves(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
  curves: readonly ProjectedCurve[],
): KeptCurves {
  const kept = new Map<ProjectedCurve, Follower>();
  const left = new Set(ids);
  const ordered = curves.toSorted(byEdge);
  const keep = (isMeant: (found: Follower, edge: string) => boolean): void => {
    for (const id of left) {
      for (const curve of ordered) {
        const found = kept.has(curve) ? undefined : follower(entities, id, curve, startAlong(entities, id, curve));
        if (!found || !isMeant(found, edges[id] ?? "")) continue;
        kept.set(curve, found);
        left.delete(id);
        break;
      }
    }
  };
  keep(({ curve }, edge) => curve.edge === edge);
  // Counters come and go with pieces of the same side.
  keep(({ curve }, edge) => sideOf(curve.edge) === sideOf(edge));
  keep(isInPlace);
  return kept;
}

/**
 * A side whose neighbour the user has taken out still runs to where the two would meet when the corner between them is
 * rounded: what was drawn in place of the neighbour begins there.
 */
function upToCorners(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
  curves: readonly ProjectedCurve[],
  kept: KeptCurves,
): KeptCurves {
  const drawn = new Set(Object.values(edges).map(sideOf));
  const added = curves.filter((curve) => !drawn.has(sideOf(curve.edge)));
  const takenOut = curves.filter((curve) => !kept.has(curve) && !added.includes(curve));
  const cornerAfter = (line: LineCurve, end: Vec2): Vec2 => {
    const rounding = added.find((curve) => endsAt(curve, end));
    const neighbour = rounding && takenOut.find((curve) => areJoined(rounding, curve));
    return (neighbour?.kind === "line" && extendedMeetings(line, neighbour)[0]) || end;
  };
  return new Map(
    [...kept].map(([key, found]) => {
      const { entity, curve } = found;
      if (entity.kind !== "line" || curve.kind !== "line") return [key, found];
      const isAlone = (point: string): boolean =>
        ids.every((id) => id === entity.id || !entityEndpoints(entities.get(id))?.includes(point));
      const a = isAlone(entity.a) ? cornerAfter(curve, curve.a) : curve.a;
      const b = isAlone(entity.b) ? cornerAfter(curve, curve.b) : curve.b;
      return [key, follower(entities, entity.id, { ...curve, a, b }, a) ?? found];
    }),
  );
}

const byEdge = (a: ProjectedCurve, b: ProjectedCurve): number => compareText(a.edge ?? "", b.edge ?? "");

const sideOf = (edge = ""): string => edgeSide(edge);

/** The end of the curve at which the entity starts when it keeps its direction. */
function startAlong(entities: EntityMap, id: string, curve: ProjectedCurve): Vec2 | undefined {
  const [start, end] = (entityEndpoints(entities.get(id)) ?? []).map((point) => pointOf(entities, point));
  const [first, last] = fittedCurveEnds(curve);
  return start && end && first && last && dot2(sub2(end, start), sub2(last, first)) < 0 ? last : first;
}

interface AddedCurve {
  readonly curve: ProjectedCurve;
  readonly construction: boolean;
}

/**
 * New edges that run between curves of the outline, and new holes while the outline is whole. In the order of their
 * names, for the body lists them anew after every change, and faces of later steps are named after these curves.
 */
function addedCurves(
  { entities, edges = {} }: SketchProjection,
  curves: readonly ProjectedCurve[],
  kept: KeptCurves,
): readonly AddedCurve[] {
  const present = new Set(entities);
  const takenOut = Object.entries(edges).flatMap(([id, edge]) => (present.has(id) ? [] : [sideOf(edge)]));
  const left = new Set(curves.filter((curve) => !kept.has(curve) && !takenOut.includes(sideOf(curve.edge))));
  const added = groupsOf(left, areJoined).flatMap((run) => {
    const beside = curves.filter((curve) => !run.includes(curve) && run.some((part) => areJoined(part, curve)));
    const isWanted =
      beside.length > 0 ? beside.every((curve) => kept.has(curve)) : !takenOut.length && isClosedLoop(run);
    if (!isWanted) return [];
    const models = beside.length > 0 ? beside.flatMap((curve) => kept.get(curve) ?? []) : [...kept.values()];
    const construction = models.every(({ entity }) => entity.construction);
    return run.map((curve) => ({ curve, construction }));
  });
  return added.toSorted((a, b) => byEdge(a.curve, b.curve));
}

function loopsOf(entities: EntityMap, ids: readonly string[]): readonly (readonly string[])[] {
  const endIds = (id: string): readonly string[] => entityEndpoints(entities.get(id)) ?? [];
  return groupsOf(ids, (a, b) => endIds(a).some((end) => endIds(b).includes(end)));
}

/**
 * Whether every loop is still one of its own. A gap through the wall of a case joins the two outlines of its rim, and
 * would leave nothing of a lid but a bent strip.
 */
function keepsLoops(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
  kept: KeptCurves,
  added: readonly AddedCurve[],
): boolean {
  const endIds = (id: string): readonly string[] => entityEndpoints(entities.get(id)) ?? [];
  const loops = loopsOf(entities, ids);
  const present = groupsOf([...kept.keys(), ...added.map(({ curve }) => curve)], areJoined);
  const keptIn = (group: readonly ProjectedCurve[]) => group.flatMap((curve) => kept.get(curve)?.entity.id ?? []);
  return loops.every((loop) => {
    const isClosed = loop.flatMap(endIds).every((end, _i, all) => all.filter((other) => other === end).length === 2);
    // A circle may have become an arc, which is another curve.
    const sides = new Set(loop.map((id) => sideOf(edges[id])));
    const isHeir = (curve: ProjectedCurve): boolean =>
      loop.includes(kept.get(curve)?.entity.id ?? "") || (!kept.has(curve) && sides.has(sideOf(curve.edge)));
    const heirs = present.filter((group) => group.some(isHeir));
    if (!isClosed || heirs.length === 0) return true;
    const [heir = []] = heirs;
    return heirs.length === 1 && isClosedLoop(heir) && keptIn(heir).every((id) => loop.includes(id));
  });
}

const isClosedLoop = (curves: readonly ProjectedCurve[]): boolean =>
  curves
    .flatMap(fittedCurveEnds)
    .every((end, _i, all) => all.filter((other) => dist2(end, other) <= SAME_CORNER).length === 2);

/** What is joined directly or through others, together. */
function groupsOf<Item>(items: Iterable<Item>, isJoined: (a: Item, b: Item) => boolean): readonly (readonly Item[])[] {
  const left = new Set(items);
  const groups: Item[][] = [];
  for (const first of left) {
    const group = [first];
    left.delete(first);
    for (const item of group) {
      for (const next of left) {
        if (!isJoined(item, next)) continue;
        group.push(next);
        left.delete(next);
      }
    }
    groups.push(group);
  }
  return groups;
}

const endsAt = (curve: ProjectedCurve, at: Vec2): boolean =>
  fittedCurveEnds(curve).some((end) => dist2(end, at) <= SAME_CORNER);

const areJoined = (a: ProjectedCurve, b: ProjectedCurve): boolean =>
  fittedCurveEnds(a).some((end) => fittedCurveEnds(b).some((other) => dist2(end, other) <= SAME_CORNER));

interface Corner {
  readonly id: string;
  readonly at: Vec2;
}

/** The point of a corner; that which is given, or a new one at a place, where there is none yet. */
function cornerAt(composer: SketchComposer, corners: Corner[], at: Vec2, otherwise: string | Vec2 = at): string {
  const known = corners.find((corner) => dist2(corner.at, at) <= SAME_CORNER);
  if (known) return known.id;
  const id = typeof otherwise === "string" ? otherwise : composer.addPoint(otherwise);
  corners.push({ id, at });
  return id;
}

interface CurveEnd extends Follower {
  readonly at: Vec2;
}

/** Where curves still meet they share their point; where they have parted each gets an end of its own. */
function tieCorners(composer: SketchComposer, kept: readonly Follower[]): Corner[] {
  const endsOf = new Map<string, CurveEnd[]>();
  for (const found of kept) {
    const places = fittedCurveEnds(found.curve);
    for (const [i, id] of (entityEndpoints(found.entity) ?? []).entries()) {
      const at = places[i];
      if (at) addToList(endsOf, id, { ...found, at });
    }
  }
  const corners: Corner[] = [];
  const parted: (readonly [id: string, ends: readonly CurveEnd[]])[] = [];
  for (const [id, ends] of endsOf) {
    const [first] = ends;
    if (!first || ends.some(({ at }) => dist2(at, first.at) > SAME_CORNER)) parted.push([id, ends]);
    else {
      const corner = cornerAt(composer, corners, first.at, id);
      if (corner !== id) joinEnds(composer, { id, ends }, { id: corner, ends: endsOf.get(corner) ?? [] });
    }
  }
  for (const [id, ends] of parted) partEnds(composer, corners, id, ends);
  return corners;
}

interface EndPoint {
  readonly id: string;
  readonly ends: readonly CurveEnd[];
}

/** A rounding that is gone leaves two ends at one place. They set out from where their sides met before. */
function joinEnds(composer: SketchComposer, { id, ends }: EndPoint, corner: EndPoint): void {
  const [first, second] = [ends, corner.ends].map(
    (joined) => joined.flatMap((end) => formerLine(composer, end) ?? [])[0],
  );
  const [sharp] = first && second ? extendedMeetings(first, second) : [];
  if (sharp) composer.entities.set({ id: corner.id, kind: "point", x: sharp[0], y: sharp[1] });
  for (const end of ends) moveEnd(composer, end, id, corner.id);
  if (isNamed(composer, id)) composer.constrain("coincident", [id, corner.id]);
}

function formerLine({ entities }: SketchComposer, { entity }: Pick<Follower, "entity">): LineCurve | undefined {
  const [a, b] = entity.kind === "line" ? [entity.a, entity.b].map((end) => pointOf(entities.byId, end)) : [];
  return a && b && { kind: "line", a, b };
}

function moveEnd(composer: SketchComposer, { entity }: CurveEnd, from: string, to: string): void {
  const curve = composer.entities.get(entity.id);
  if (from !== to && isCurveEntity(curve)) {
    composer.entities.set(moveToPoints(curve, (point) => (point === from ? to : point)));
  }
}

/** The corner point stays where the sides would meet, and with it all that was measured from there. */
function partEnds(composer: SketchComposer, corners: Corner[], id: string, ends: readonly CurveEnd[]): void {
  const lines = ends.flatMap(({ curve }) => (curve.kind === "line" ? [curve] : []));
  const [first, second] = lines;
  const [sharp] = first && second ? extendedMeetings(first, second) : [];
  const place = sharp ?? ends[0]?.at;
  if (!place) return;
  if (ends.some(({ at }) => dist2(at, place) <= SAME_CORNER)) corners.push({ id, at: place });
  for (const end of ends) {
    moveEnd(composer, end, id, cornerAt(composer, corners, end.at, startOf(composer, end)));
  }
  if (corners.some((corner) => corner.id === id) || !isNamed(composer, id)) return;
  for (const { entity } of ends) composer.constrain("pointOnObject", [id, entity.id]);
}

/** A line sets out from where it was, so that what is dimensioned from it keeps to its side. */
function startOf(composer: SketchComposer, end: CurveEnd): Vec2 {
  const line = formerLine(composer, end);
  return line ? mixPoints(line.a, line.b, curveParameterOf(line, end.at)) : end.at;
}

/** A screw hole in the middle of a rounding would stay behind without it, and nobody would notice. */
function isHeldTo(composer: SketchComposer, id: string): boolean {
  const { entities, constraints, dimensions } = composer;
  const curve = entities.get(id);
  const held = new Set([id, ...(isRoundEntity(curve) ? [curve.center] : [])]);
  return (
    [...constraints.items, ...dimensions.items].some(({ refs }) => refs.some((ref) => held.has(ref))) ||
    entities.items.some((other) => other.id !== id && entityPointIds(other).some((point) => held.has(point)))
  );
}

const isNamed = ({ entities, constraints, dimensions }: SketchComposer, point: string): boolean =>
  [...constraints.items, ...dimensions.items].some(({ refs }) => refs.includes(point)) ||
  entities.items.some((entity) => entityPointIds(entity).includes(point));
