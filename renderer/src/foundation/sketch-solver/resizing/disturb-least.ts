import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { difference, type Equation } from "../problem/equations.ts";
import { keepDirection } from "../problem/keep-direction.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import { arrowheads } from "./arrowheads.ts";
import { AXES, bareCentersOf, growingSides, isCentered, levelLines } from "./growing-sides.ts";
import { measuredWays } from "./measured-ways.ts";
import { outlineSides } from "./outline-sides.ts";
import { polygonSides } from "./polygon-sides.ts";
import { asksAnything, ResizeAttempts, type ResizeHolding } from "./resize-attempts.ts";
import { followSides, ribsOf } from "./ribs.ts";
import { roundHeads, spokesOf } from "./round-heads.ts";
import { widestFirst } from "./shape-order.ts";
import { slantingOutlines } from "./slanting-outlines.ts";
import { smoothJoints } from "./smooth-joints.ts";
import { splineWays } from "./spline-ways.ts";
import { centerLines, holesInArcs, levelChords, steadyArcs } from "./steady-arcs.ts";
import { steadyBevels } from "./steady-bevels.ts";
import { tiltedOutlines } from "./tilted-outlines.ts";
import { wallEnds } from "./wall-ends.ts";
import type { WholeShape } from "./whole-shapes.ts";

const placesOf = ({ points }: WholeShape) => [points.map(({ x }) => x), points.map(({ y }) => y)];

/** Copies look like the first one, and stand where it and their pattern have them: of these nothing can be wished. */
function withoutCopies(
  shapes: readonly WholeShape[],
  { patterns = [] }: Sketch,
  geometry: SolverGeometry,
): readonly WholeShape[] {
  const copies = new Set(patterns.flatMap(({ created }) => created.flatMap((id) => geometry.point(id) ?? [])));
  if (copies.size === 0) return shapes;
  return shapes.flatMap((shape) => {
    const points = shape.points.filter((point) => !copies.has(point));
    return points.length > 0 ? [{ ...shape, points }] : [];
  });
}

/** Lines that end on circles or touch two of them, as belts do, go where these are and the sizes have them. */
function withoutBridges(
  shapes: readonly WholeShape[],
  { constraints }: Sketch,
  geometry: SolverGeometry,
): readonly WholeShape[] {
  const onCircles = new Set<SolverPoint>();
  const touching = new Map<SolverPoint, number>();
  for (const { kind, refs } of constraints) {
    const round = refs.find((ref) => isRoundEntity(geometry.entities.get(ref)));
    if (round === undefined) continue;
    const point = kind === "pointOnObject" ? geometry.point(refs[0]) : undefined;
    if (point) onCircles.add(point);
    const line = kind === "tangent" ? refs.flatMap((ref) => geometry.line(ref) ?? [])[0] : undefined;
    if (line) touching.set(line.a, (touching.get(line.a) ?? 0) + 1);
  }
  const isBridge = ({ points }: WholeShape): boolean =>
    points.length === 2 &&
    (points.every((point) => onCircles.has(point)) || points.some((point) => (touching.get(point) ?? 0) > 1));
  return shapes.filter((shape) => !isBridge(shape));
}

/** The radii of drawn circles that others end on: a handle gets longer, and not its head larger. */
function radiiOfHeads({ constraints }: Sketch, geometry: SolverGeometry): ReadonlySet<Unknown> {
  return new Set(
    constraints.flatMap(({ kind, refs: [, curve = ""] }) => {
      const circle = kind === "pointOnObject" ? geometry.entities.get(curve) : undefined;
      const isDrawn = circle?.kind === "circle" && !circle.construction;
      return (isDrawn ? geometry.circle(curve)?.radius : undefined) ?? [];
    }),
  );
}

/**
 * Keeps the points on circles where they are on these, all or none. Where a line touches a circle they have to slide. With
 * `keepsWidths`, level and upright lines that end on a flank stay as far from the centre: a handle is not to get thinner
 * with its head.
 */
function seatsOnCircles(sketch: Sketch, geometry: SolverGeometry, keepsWidths: boolean): SolverPrimitives {
  const { unknowns } = geometry;
  const { curvesAt } = sketchIndex(sketch);
  const touched = new Set(sketch.constraints.flatMap(({ kind, refs }) => (kind === "tangent" ? refs : [])));
  const extent = ({ a, b }: SolverLine, axis: "x" | "y"): number =>
    unknowns.valueOf(b[axis]) - unknowns.valueOf(a[axis]);
  const runsAlong = (line: SolverLine, axis: "x" | "y"): boolean =>
    Math.abs(extent(line, axis === "x" ? "y" : "x")) < SAME_VALUE;
  const equations = sketch.constraints.flatMap(({ kind, refs: [point = "", curve = ""] }) => {
    const circle = geometry.entities.get(curve);
    if (kind !== "pointOnObject" || circle?.kind !== "circle" || touched.has(curve)) return [];
    const spoke = geometry.lineBetween(circle.center, point);
    if (!spoke) return [];
    const lines =
      circle.construction || !keepsWidths ? [] : curvesAt(point).flatMap(({ id }) => geometry.line(id) ?? []);
    const across = (["x", "y"] as const).find(
      (axis) => !runsAlong(spoke, axis) && lines.some((line) => runsAlong(line, axis === "x" ? "y" : "x")),
    );
    if (!across) return keepDirection(geometry, spoke);
    return difference(spoke.a[across], spoke.b[across], unknowns.addConstant(extent(spoke, across)));
  });
  return { equations };
}

/**
 * Gives the geometry its new sizes so that everything else stays as it is, and then where it is, as far as that can be:
 * shapes without sizes of their own move, those that can't stretch, and a line that would turn round keeps its length.
 * The nearest solution would squash them all a little. False when nothing comes of it.
 */
export function disturbLeast(
  geometry: SolverGeometry,
  sketch: Sketch,
  shapes: readonly WholeShape[],
  directions: readonly Equation[],
  resizeHolding: ResizeHolding,
  /** Splines slide where a corner gets another size, and so are no sides to hold. */
  slidesSplines = false,
): boolean {
  const attempts = new ResizeAttempts(geometry, sketch, shapes, resizeHolding);
  const { start, keep, staying, asItIs } = attempts;
  const angles = [
    ...measuredWays(sketch, geometry),
    ...polygonSides(sketch, geometry).map((line) => keepDirection(geometry, line)),
  ].map((equation) => ({ equations: [equation] }));
  const seats = seatsOnCircles(sketch, geometry, true);
  attempts.canMeet([]);
  if (attempts.isSettled) return attempts.takeBest();

  const originals = withoutCopies(shapes, sketch, geometry);
  const ribs = ribsOf(sketch, geometry, originals, start);
  const standing = withoutBridges(originals, sketch, geometry).filter(
    (shape) => !ribs.some((rib) => rib.shape === shape),
  );
  const ordered = widestFirst(standing, start);
  const heads = radiiOfHeads(sketch, geometry);
  const isHead = ({ radii }: WholeShape): boolean => radii.some((radius) => heads.has(radius));
  const headsFirst = ordered.toSorted((a, b) => Number(isHead(b)) - Number(isHead(a)));
  const forms = new Map<WholeShape, SolverPrimitives>(
    headsFirst.flatMap((shape) => (shape.isResized ? [] : [[shape, { equations: shape.equations }]])),
  );
  const formed = keep([], [{ equations: directions }, ...forms.values()]);

  // Single points and helper lines have no form to lose.
  const isWhole = (form: SolverPrimitives | undefined) =>
    form !== undefined && (!asksAnything(form) || formed.includes(form));
  const whole = new Set(ordered.filter((shape) => isWhole(forms.get(shape))));
  const stretchingShapes = ordered.filter((shape) => !whole.has(shape));
  const stretching = stretchingShapes.flatMap(placesOf);
  const tilted = tiltedOutlines(sketch, geometry, stretchingShapes, shapes, start);
  const upright = stretchingShapes.filter((shape) => !tilted.has(shape));
  const bareCenters = bareCentersOf(sketch, geometry);
  const onAxes = upright.flatMap(({ points }) =>
    AXES.map((axis) => {
      // The centre of a curved side may lie there by chance.
      const drawn = isCentered(points, axis, start) ? points : points.filter((point) => !bareCenters.has(point));
      return drawn.map((point) => point[axis]).filter((unknown) => Math.abs(start(unknown)) < SAME_VALUE);
    }),
  );
  const slanting = slantingOutlines(sketch, geometry, upright, start);
  const asTheyAre = (groups: readonly (readonly SolverLine[])[]) =>
    groups.map((lines) => ({ equations: lines.flatMap((line) => asItIs(line).equations ?? []) }));
  const rounds = roundHeads(sketch, geometry, stretchingShapes, start);
  const sides = [
    ...[...slanting.sides, ...centerLines(sketch, geometry, stretchingShapes)].map(staying),
    ...(slidesSplines ? [] : growingSides(sketch, geometry, stretchingShapes, shapes, attempts, rounds)),
    ...[...tilted.values()].map(({ x, y }) => staying([x, y])),
    ...holesInArcs(sketch, geometry, stretchingShapes).map(staying),
  ];
  const levels = levelLines(sketch, geometry, stretchingShapes, start).map((pair) => ({ equal: [pair] }));
  const drawnOutlines = outlineSides(sketch, geometry, stretchingShapes, start);
  const walls = asTheyAre(wallEnds(drawnOutlines));
  const pointed = asTheyAre(arrowheads(drawnOutlines, start));
  const arcs = steadyArcs(sketch, geometry, stretchingShapes, start);
  const chords = levelChords(sketch, geometry, stretchingShapes, start);
  const spokes = asTheyAre(rounds.filter(({ acrossSide }) => !acrossSide).map(spokesOf));
  const bevels = steadyBevels(sketch, geometry, stretchingShapes, start).map(asItIs);
  const smooth = smoothJoints(sketch, geometry, start);
  const splines = (slidesSplines ? [] : splineWays(sketch, geometry, stretchingShapes)).flatMap((way) =>
    (asItIs(way).equations ?? []).map((equation) => ({ equations: [equation] })),
  );
  const aligned = [smooth, arcs, spokes, bevels, walls, slanting.symmetries, pointed, splines, chords].reduce(
    (kept, wishes) => keep(kept, wishes),
    keep(formed, [...angles, ...levels]),
  );
  // A pattern would otherwise leave its center for the sake of a single copy.
  const steady = [...whole].toSorted((a, b) => Number(b.isPivot) - Number(a.isPivot));
  const standingStill = keep(aligned, [...onAxes, ...steady.flatMap(placesOf)].map(staying));
  const seated = keep(standingStill, [seats]);
  // A flat that was further from the centre than the new rim gets nearer to it.
  const placed = seated === standingStill ? keep(standingStill, [seatsOnCircles(sketch, geometry, false)]) : seated;
  const sided = keep(placed, sides);
  if (ribs.length > 0) {
    // The nearest solution would have the outline and its ribs meet halfway.
    const outlines = stretching.flat().map((unknown) => [unknown]);
    const spread = (places: readonly Unknown[]): number => Math.abs(places.map(start).reduce((a, b) => a - b));
    const alongRibs = ribs.flatMap(({ shape }) => placesOf(shape)).toSorted((a, b) => spread(a) - spread(b));
    keep(sided, [...outlines, ...alongRibs].map(staying));
    attempts.takeBest();
    const following = followSides(ribs, geometry, start).map((equation) => ({ equations: [equation] }));
    if (following.length > 0) keep(keep(sided, outlines.map(staying)), [...following, ...alongRibs.map(staying)]);
  }

  if (!attempts.takeBest()) return false;
  const bowed = keep(placed, attempts.flippedArcs().map(asItIs));
  if (bowed !== placed) {
    keep(bowed, sides);
    attempts.takeBest();
  }
  const turned = attempts.turnedLines();
  if (turned.length > 0) turnBack(attempts, turned, shapes, placed, sides);
  return true;
}

/** Keeps the lengths of lines that would turn round, and of their whole shapes if need be. */
function turnBack(
  attempts: ResizeAttempts,
  turned: readonly SolverLine[],
  shapes: readonly WholeShape[],
  placed: readonly SolverPrimitives[],
  sides: readonly SolverPrimitives[],
): void {
  const { keep, staying, asItIs } = attempts;
  let straight = keep(placed, turned.map(asItIs), turned.length - 1);
  if (straight === placed) {
    // What gets a new place along with a size has to move there: no single line could go without turning another.
    const moving = shapes.filter(({ points }) => turned.some(({ a }) => points.includes(a)));
    const lines = attempts.linesOf(moving).filter((line) => !turned.includes(line));
    straight = keep(placed, [...turned, ...lines].map(asItIs));
    attempts.takeBest();
    if (attempts.turnedLines().length === turned.length) {
      keep(placed, sides);
      straight = placed;
    }
  }
  if (straight !== placed) {
    attempts.takeBest();
    keep(straight, [
      ...attempts.changedLines().map(asItIs),
      ...sides,
      ...turned.flatMap(({ a, b }) => [staying([a.x, b.x]), staying([a.y, b.y])]),
    ]);
  }
  attempts.takeBest();
}
