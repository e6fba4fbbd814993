/*
 * Draws random plates, slots, circles and ellipses as sketch entities and checks the regions that
 * sketchProfiles finds in them. Touching shapes are judged by their known areas and by keys that
 * must survive rounding, a belt around two wheels by its expected keys, and shapes crossing at
 * random by a slower search that tries the pairs of curves one by one. The seeds are fixed, so a
 * failure can be repeated.
 */
import fc from "fast-check";
import { expect, test } from "vitest";

import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { runToEnd } from "#foundation/basics/values/run-to-end.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { curveSegment } from "#foundation/geometry/curves/sub-curve.ts";

import { sketchCurves } from "../sketch/entity-curves.ts";
import type { SketchEntity } from "../sketch/sketch.ts";

import { measureBoundaries, type BoundaryCurve } from "./finding/boundary-curves.ts";
import { lonelyLoops, nestLoops } from "./finding/nest-loops.ts";
import { withoutDanglingEnds } from "./finding/pieces-to-keep.ts";
import type { Vertex } from "./finding/vertices.ts";
import { walkFaces } from "./finding/walk-faces.ts";
import { assignRegionKeys } from "./region-keys.ts";
import type { SketchProfile } from "./sketch-profile.ts";
import { sketchProfiles } from "./sketch-profiles.ts";

// Closed shapes at random, so that the right answer is known: every shape is the sum of the regions inside it.

interface Shape {
  readonly kind: "plate" | "slot" | "circle" | "ellipse";
  /** Half its width and height; a slot has its round ends on top of that. */
  readonly size: Vec2;
  /**
   * In radians, about the centre.
   */
  readonly turn: number;
  readonly centre: Vec2;
}

/**
 * The sizes are halves, so a plate of size [3, 2] covers 24. The two round ends of a slot add up
 * to one full circle of radius b.
 */
function areaOf({ kind, size: [a, b] }: Shape): number {
  if (kind === "plate") return 4 * a * b;
  return kind === "slot" ? 4 * a * b + Math.PI * b * b : Math.PI * a * b;
}

/**
 * Turns the point back into the shape's own axes first. A slot holds what is nearer than b to its
 * middle line: with a = 3 and b = 1, the point (3.5, 0.5) is 0.71 from the end of that line and so
 * inside.
 */
function holds({ kind, size: [a, b], turn, centre }: Shape, point: Vec2): boolean {
  const [x, y] = rotate2(sub2(point, centre), -turn);
  if (kind === "plate") return Math.abs(x) < a && Math.abs(y) < b;
  if (kind === "slot") return Math.hypot(Math.max(0, Math.abs(x) - a), y) < b;
  return (x / a) ** 2 + (y / b) ** 2 < 1;
}

/** The point of the shape that lies furthest in a direction, seen from its centre. */
function furthest({ kind, size: [a, b], turn }: Shape, direction: Vec2): Vec2 {
  // The direction must have length 1, since the round end of a slot is reached by scaling it with
  // b.
  const [x, y] = rotate2(direction, -turn);
  // Square to a side, all points of that side are equally far. Zero picks its middle, where the
  // sign of a rounding error would pick one corner or the other.
  const flat = Math.abs(x) < 1e-9 ? 0 : Math.sign(x) * a;
  if (kind === "plate") return rotate2([flat, Math.abs(y) < 1e-9 ? 0 : Math.sign(y) * b], turn);
  if (kind === "slot") return rotate2([flat + b * x, b * y], turn);
  // For a = 2 and b = 1 along the first axis this gives (4, 0) / 2, the end of the axis at (2, 0).
  return rotate2(scale2([a * a * x, b * b * y], 1 / Math.hypot(a * x, b * y)), turn);
}

/** Draws the shapes; `off` moves every point a little, as solving and rounding do. */
function draw(shapes: readonly Shape[], off: () => number): SketchEntity[] {
  const entities: SketchEntity[] = [];
  let count = 0;
  // Points and curves share one count, so drawing the same shapes again gives the same ids
  // whatever `off` returns. Comparing the keys of two drawings depends on this.
  const nextId = (): string => `e${++count}`;
  for (const { kind, size, turn, centre } of shapes) {
    const [a, b] = size;
    // Takes a place in the shape's own axes. `off` is called for each coordinate, so even points
    // meant to coincide end up slightly apart.
    const point = (x: number, y: number): string => {
      const [px, py] = add2(centre, rotate2([x, y], turn));
      const id = nextId();
      entities.push({ id, kind: "point", x: px + off(), y: py + off() });
      return id;
    };
    const line = (from: string, to: string) => entities.push({ id: nextId(), kind: "line", a: from, b: to });
    if (kind === "circle") entities.push({ id: nextId(), kind, center: point(0, 0), radius: a + off() });
    if (kind === "ellipse") {
      const [center, major, minor] = [point(0, 0), point(a, 0), point(0, b)];
      entities.push({ id: nextId(), kind, center, major, minor });
    }
    if (kind === "circle" || kind === "ellipse") continue;
    // Counter-clockwise from the lower left, before the turn.
    const corners = [point(-a, -b), point(a, -b), point(a, b), point(-a, b)] as const;
    line(corners[0], corners[1]);
    line(corners[2], corners[3]);
    if (kind === "plate") {
      // Each line may have corners of its own.
      line(point(a, -b), point(a, b));
      line(corners[3], corners[0]);
    } else {
      // Taken counter-clockwise from start to end, both arcs bulge outwards, as the area of a slot
      // assumes.
      const [right, left] = [point(a, 0), point(-a, 0)];
      entities.push({ id: nextId(), kind: "arc", center: right, start: corners[1], end: corners[2] });
      entities.push({ id: nextId(), kind: "arc", center: left, start: corners[3], end: corners[0] });
    }
  }
  return entities;
}

/** How much area of the shapes their regions don't account for. */
function lostArea(shapes: readonly Shape[], entities: readonly SketchEntity[]): number {
  const total = shapes.reduce((sum, shape) => sum + areaOf(shape), 0);
  // A region inside n shapes counts n times, as it does in the total. Two plates of 10 that share
  // 2 give regions of 8, 8 and 2, and 8 + 8 + 2 · 2 is 20 again. A gap enclosed between shapes
  // lies in none and counts nothing.
  const found = sketchProfiles({ entities }).map(
    ({ area, sample }) => area * shapes.filter((shape) => holds(shape, sample)).length,
  );
  return Math.abs(total - found.reduce((sum, area) => sum + area, 0)) / total;
}

/** Evenly spread: curves meet by design here, not because the generator likes round numbers. */
const number = (min: number, max: number) =>
  fc.noBias(fc.integer({ min: 0, max: 2 ** 30 })).map((part) => min + ((max - min) * part) / 2 ** 30);
/**
 * Quarter turns are mixed in on purpose, since sides that lie exactly along one another would
 * hardly come up by chance.
 */
const turns = fc.oneof(fc.constantFrom(0, 0.5, 1, 1.5), number(0, 2)).map((halves) => halves * Math.PI);
const shapes = fc
  .record({
    kind: fc.constantFrom("plate", "slot", "circle", "ellipse"),
    a: number(1, 10),
    b: number(1, 10),
    turn: turns,
  })
  .map(({ kind, a, b, turn }): Shape => {
    // A circle uses one radius for both sizes, so the formulas for an ellipse hold for it too.
    const round = kind === "circle";
    return { kind, size: [a, round ? a : b], turn: round ? 0 : turn, centre: [0, 0] };
  });

/**
 * Areas are rounded to hundredths, so that noise in the points doesn't show while a changed key or
 * a lost hole does.
 */
const summary = (profiles: readonly SketchProfile[]): string[] =>
  profiles.map(({ key, area, holes }) => `${key}: ${area.toFixed(2)} mm², ${holes.length} holes`);

/** The shape put where it touches another, from outside or, made smaller, from inside. */
function touching(first: Shape, { kind, size, turn }: Shape, direction: number, inside: boolean): Shape {
  // Measured from the first shape's own turn, so a quarter turn faces one of its sides squarely.
  const outwards = rotate2([1, 0], first.turn + direction);
  const shape = { kind, size: scale2(size, inside ? 0.2 : 1), turn, centre: first.centre };
  // The point that will lie on the contact: the foremost one for a shape inside, the rearmost for
  // one outside. Circles of radius 5 and 2 thus get centres 7 apart outside; inside, the second
  // shrinks to 0.4 and its centre lies at 4.6.
  const back = furthest(shape, inside ? outwards : scale2(outwards, -1));
  return { ...shape, centre: sub2(add2(first.centre, furthest(first, outwards)), back) };
}

const roundings = fc.constantFrom(1e-12, 1e-9, 1e-8);
const noise = fc.infiniteStream(number(-1, 1));

// Each neighbour touches the first shape, but two neighbours may overlap freely, which the count
// of shapes per region allows for.
test("loses no region where shapes touch, though rounding has moved their points", () => {
  const others = fc.array(fc.tuple(shapes, turns, fc.boolean()), { minLength: 1, maxLength: 2 });
  fc.assert(
    fc.property(shapes, others, roundings, noise, (first, neighbours, rounding, random) => {
      const drawn = [first, ...neighbours.map((neighbour) => touching(first, ...neighbour))];
      const entities = draw(drawn, () => rounding * (random.next().value ?? 0));
      expect(lostArea(drawn, entities)).toBeLessThan(5e-4);
    }),
    { numRuns: 1000, seed: 1 },
  );
});

// Both drawings have the same shapes and ids and differ only in noise, so keys, areas and holes
// must agree.
test("renames no region when rounding moves the points of shapes that touch", () => {
  fc.assert(
    fc.property(shapes, shapes, turns, roundings, noise, (first, second, direction, rounding, random) => {
      const drawn = [first, touching(first, second, direction, false)];
      const rounded = draw(drawn, () => rounding * (random.next().value ?? 0));
      expect(summary(sketchProfiles({ entities: rounded }))).toEqual(
        summary(sketchProfiles({ entities: draw(drawn, () => 0) })),
      );
    }),
    { numRuns: 1000, seed: 1 },
  );
});

test("closes a belt around two wheels, though it ends just before or after the places where it touches them", () => {
  const offsets = fc.tuple(number(-1, 1), number(-1, 1), number(-1, 1), number(-1, 1));
  fc.assert(
    fc.property(number(1, 5), number(1, 5), number(1.1, 3), turns, offsets, (r1, r2, apart, turn, offs) => {
      // At least 1.1 times the sum of the radii, so the wheels stay apart.
      const width = apart * (r1 + r2);
      // The sine of the belt's tilt, and `flat` its cosine. For radii 3 and 1 at a distance of 8
      // they are 0.25 and 0.97, so the belt touches the wheels at (0.75, 2.9) and (8.25, 0.97).
      const slope = (r1 - r2) / width;
      const flat = Math.sqrt(1 - slope * slope);
      const entities: SketchEntity[] = [];
      const point = (place: Vec2): string => {
        const id = `p${entities.length}`;
        const [x, y] = rotate2(place, turn);
        entities.push({ id, kind: "point", x, y });
        return id;
      };
      const wheels = [point([0, 0]), point([width, 0])] as const;
      entities.push({ id: "c1", kind: "circle", center: wheels[0], radius: r1 });
      entities.push({ id: "c2", kind: "circle", center: wheels[1], radius: r2 });
      for (const side of [1, -1]) {
        // A solver that holds an end to a circle within 1e-9 leaves it this free to slide along the tangent.
        const slide = (k: number): Vec2 => scale2([flat, -side * slope], 1e-5 * (offs[k + side + 1] ?? 0));
        // With `side` 1 the two ends use offsets 2 and 3, with -1 offsets 0 and 1, so the four
        // ends slide independently.
        const a = point(add2([slope * r1, side * flat * r1], slide(0)));
        const b = point(add2([width + slope * r2, side * flat * r2], slide(1)));
        entities.push({ id: `l${side + 2}`, kind: "line", a, b });
      }
      // The two wheels, and between them the space that the belt closes off. A belt end that
      // failed to join its wheel would lose or rename the middle one.
      expect(sketchProfiles({ entities }).map(({ key }) => key)).toEqual(["c1", "c1+c2+l1+l3", "c2"]);
    }),
    { seed: 1 },
  );
});

/** The regions by crossings alone: every pair of curves is tried and every vertex looked up in turn. */
function plainRegions(entities: readonly SketchEntity[]): readonly SketchProfile[] {
  const curves = sketchCurves({ entities });
  const measured = measureBoundaries(curves);
  const { curves: boundaries, tolerance } = measured;
  // An open curve is cut at its own ends from the start; a closed one has no place to start from
  // until something meets it.
  const cuts = new Map(
    boundaries.map((boundary): [BoundaryCurve, number[]] => [boundary, boundary.closed ? [] : [0, 1]]),
  );
  for (const first of boundaries) {
    for (const second of boundaries.slice(boundaries.indexOf(first) + 1)) {
      for (const { t1, t2 } of intersectCurves(first.curve, second.curve, tolerance)) {
        cuts.get(first)?.push(t1);
        cuts.get(second)?.push(t2);
      }
    }
  }
  const vertices: Vertex[] = [];
  const vertexAt = (point: Vec2): Vertex => {
    // Crossings computed on different curves differ by rounding. Reusing a nearby vertex makes
    // them one object, by which pieces can be linked.
    const found = vertices.find((vertex) => dist2(vertex.point, point) < 10 * tolerance);
    const vertex = found ?? { point, order: vertices.length };
    if (!found) vertices.push(vertex);
    return vertex;
  };
  const pieces = [...cuts].flatMap(([{ id, curve, closed, length }, places]) => {
    const ordered = places.toSorted((a, b) => a - b);
    // A closed curve wraps around: cuts at 0.2 and 0.7 give 0.2 to 0.7 and 0.7 to 1.2. On an open
    // one the last cut has no end, falls back to itself and is dropped below as a piece without
    // length.
    const ends = closed ? [...ordered.slice(1), (ordered[0] ?? 0) + 1] : ordered.slice(1);
    return ordered.flatMap((start, i) => {
      const end = ends[i] ?? start;
      if ((end - start) * length <= tolerance) return [];
      const part = curveSegment(curve, start, end);
      return [{ id, curve: part, from: vertexAt(curvePoint(part, 0)), to: vertexAt(curvePoint(part, 1)) }];
    });
  });
  // Only closed curves can have no cuts, and those that meet nothing are loops by themselves.
  const lone = [...cuts].flatMap(([boundary, places]) => (places.length === 0 ? lonelyLoops(boundary) : []));
  const loops = [...walkFaces(withoutDanglingEnds(pieces), 0), ...lone];
  return assignRegionKeys(runToEnd(nestLoops(loops, measured)), curves);
}

test("finds what plain crossings give where shapes cross at random", () => {
  // Centres spread over 40 each way and half sizes of up to 10 make many shapes overlap, without
  // any being placed to touch.
  const placed = fc
    .tuple(shapes, number(-20, 20), number(-20, 20))
    .map(([{ kind, size, turn }, x, y]): Shape => ({ kind, size, turn, centre: [x, y] }));
  fc.assert(
    fc.property(fc.array(placed, { minLength: 2, maxLength: 9, size: "max" }), (drawn) => {
      const entities = draw(drawn, () => 0);
      expect(summary(sketchProfiles({ entities }))).toEqual(summary(plainRegions(entities)));
    }),
    { numRuns: 500, seed: 1 },
  );
});
