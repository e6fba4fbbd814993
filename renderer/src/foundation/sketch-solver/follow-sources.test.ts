/*
 * Feeds followSources a recorded sketch and the present places of its projected curves, then
 * checks where the rest of the drawing ends up. The tests tie holes, pockets or offset outlines to
 * edges and move these by handing over entities with the same ids at other places. Where the
 * outline itself has changed, a redrawn sketch goes along. The answers are read from the sketch,
 * from isSolved and from offsets, which says why an offset outline didn't follow.
 */
import { expect, it } from "vitest";

import { toDegrees } from "#foundation/basics/math/angles.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { EMPTY_SKETCH, type ProjectionSource, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { deleteSketchItems } from "#foundation/sketch-edit/delete-items.ts";
import { offsetSketchCurves } from "#foundation/sketch-edit/offset/offset-curves.ts";
import { trimSketchCurve } from "#foundation/sketch-edit/trim/trim-curve.ts";
import { rectangle } from "#test/support/kernel/solid-steps.ts";
import { circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { followSources } from "./follow-sources.ts";

const TOP: ProjectionSource = {
  kind: "face",
  ref: {
    bodyId: "b",
    key: "top",
    signature: { surface: "plane", normal: [0, 0, 1], centroid: [30, 20, 0], area: 2400, adjacentFaces: 4 },
  },
};

/**
 * The hole is 8 above side and 60 - 10 = 50 left of end, so its dimensions are met as drawn.
 * Nothing ties free and mark to the edges.
 */
const plate: Sketch = {
  ...writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [60, 40], hole: [10, 8], free: [30, 30] },
    curves: {
      side: { kind: "line", a: "a", b: "b", construction: true },
      end: { kind: "line", a: "b", b: "c", construction: true },
      bore: { kind: "circle", center: "hole", radius: 3 },
      mark: { kind: "circle", center: "free", radius: 2 },
    },
    dimensions: { d1: "distance hole side = 8", d2: "distance hole end = 50", d3: "radius bore = 3" },
  }),
  projections: [
    {
      id: "j1",
      source: TOP,
      entities: ["side", "end"],
    },
  ],
};

const placeOf = ({ entities }: Sketch, id: string) => entities.find((entity) => entity.id === id);

/**
 * Shifts hole and free as well, although only a, b and c belong to projected curves. Places given
 * for the others must be passed over, or free would move, too.
 */
const movedBy = (x: number, y: number) => ({
  projectedEntities: plate.entities.map((entity) =>
    entity.kind === "point" ? Object.assign({}, entity, { x: entity.x + x, y: entity.y + y }) : entity,
  ),
});

// A distance can be met on either side of an edge. The second move takes end to x = -140 and side
// to y = 90, where the hole's old place is nearer to -90, 82, across both edges, than to the
// expected -190, 98.
it.each([
  [80, 0],
  [-200, 90],
])("keeps a hole on its side of the edges that carry it by %d, %d, and leaves alone what hangs on nothing", (x, y) => {
  const { sketch, isSolved } = followSources(plate, movedBy(x, y));
  expect(isSolved).toBe(true);
  expect(placeOf(sketch, "hole")).toMatchObject({ x: expect.closeTo(10 + x), y: expect.closeTo(8 + y) });
  expect(placeOf(sketch, "free")).toMatchObject({ x: 30, y: 30 });
});

it("moves only projected geometry where the rest is locked", () => {
  // Once side is at y = 5, the hole fixed at 8 is only 3 away, and the distance of 8 can't be met.
  // The projected points must move all the same.
  const locked = { ...plate, constraints: [{ id: "k", kind: "fixed", refs: ["hole"] }] } as const;
  const dimensions = plate.dimensions.slice(0, 1);
  const { sketch, isSolved } = followSources({ ...locked, dimensions }, movedBy(0, 5));
  expect(isSolved).toBe(false);
  expect([placeOf(sketch, "a"), placeOf(sketch, "hole")]).toMatchObject([{ y: 5 }, { y: 8 }]);
});

it("stretches what has no sizes along with its edge, as when the project was saved", () => {
  const pocket = writtenSketch(rectangle([20, 10], 30, 20));
  const dimensions = writtenSketch({ points: {}, dimensions: { d1: "distance side line0 = 10" } }).dimensions;
  const entities = [...plate.entities, ...pocket.entities];
  const { sketch } = followSources({ ...plate, ...pocket, entities, dimensions }, movedBy(0, 5));
  const heights = pocket.entities.flatMap(({ id, kind }) => (kind === "point" ? [placeOf(sketch, id)] : []));
  // The lower corners rise from 10 to 15 to stay 10 above the edge. No dimension sets the height,
  // so the pocket shrinks from 20 to 15.
  expect(heights).toMatchObject([15, 15, 30, 30].map((y) => ({ y: expect.closeTo(y) })));
});

it("keeps a pocket straight that has only its distances to the edges of a growing face", () => {
  const pocket = rectangle([4, 4], 52, 32);
  // Only points and curves are taken from the pocket, so no constraint asks for level or upright
  // sides; the distances alone tie it.
  const frame = {
    points: { ...pocket.points, a: [0, 0], b: [60, 0], c: [60, 40], d: [0, 40] },
    curves: {
      ...pocket.curves,
      south: { kind: "line", a: "a", b: "b" },
      east: { kind: "line", a: "b", b: "c" },
      north: { kind: "line", a: "c", b: "d" },
      west: { kind: "line", a: "d", b: "a" },
    },
    dimensions: {
      d1: "distance south line0 = 4",
      d2: "distance east line1 = 4",
      d3: "distance north line2 = 4",
      d4: "distance west line3 = 4",
    },
  } as const;
  const projections = [{ id: "j1", source: TOP, entities: ["south", "east", "north", "west"] }];
  const grown = writtenSketch({ points: { a: [0, 0], b: [110, 0], c: [110, 90], d: [0, 90] } });
  const { sketch } = followSources({ ...writtenSketch(frame), projections }, { projectedEntities: grown.entities });
  // The pocket's corners were written before a to d, hence the first four. They belong 4 inside a
  // face of 110 × 90, so at 106 and 86.
  expect(sketch.entities.slice(0, 4)).toMatchObject([
    { x: expect.closeTo(4), y: expect.closeTo(4) },
    { x: expect.closeTo(106), y: expect.closeTo(4) },
    { x: expect.closeTo(106), y: expect.closeTo(86) },
    { x: expect.closeTo(4), y: expect.closeTo(86) },
  ]);
});

it("keeps a hole on the axis of the sketch on which it was drawn when a slanting edge moves", () => {
  const sketch = writtenSketch({
    points: { a: [40, -40], b: [70, 0], p: [20, 0] },
    curves: { edge: line("a", "b"), hole: circle("p", 3) },
    dimensions: { d1: "distance edge p = 40" },
  });
  const moved = writtenSketch({ points: { a: [55, -40], b: [85, 0] } });
  const projections = [{ id: "j1", source: TOP, entities: ["edge"] }];
  const followed = followSources({ ...sketch, projections }, { projectedEntities: moved.entities });
  // The edge moves 15 to the right and is then 65 × 0.8 = 52 from p's old place. The shortest way
  // back to 40 would lead square to the edge, to 29.6, -7.2, but p must stay on the axis.
  expect(placeOf(followed.sketch, "p")).toMatchObject({ x: expect.closeTo(35), y: expect.closeTo(0) });
});

it("keeps what is left of a trimmed side on the edge of its face", () => {
  const drawn = writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [60, 40], d: [20, -5], e: [20, 9] },
    curves: {
      side: { kind: "line", a: "a", b: "b" },
      end: { kind: "line", a: "b", b: "c" },
      across: { kind: "line", a: "d", b: "e" },
    },
  });
  const projections = [{ id: "j1", source: TOP, entities: ["side", "end"] }];
  // Takes away the part right of the cut at x = 20. Should the trim fail, the empty sketch has no
  // side, and the test fails with it.
  const trimmed = trimSketchCurve({ ...drawn, projections }, "side", [40, 0])?.sketch ?? EMPTY_SKETCH;
  const moved = writtenSketch({ points: { a: [0, -7], b: [90, -7], c: [90, 40] } });
  const { sketch } = followSources(trimmed, { projectedEntities: moved.entities });
  const ends = entityPointIds(placeOf(sketch, "side")).map((id) => placeOf(sketch, id));
  expect(ends).toMatchObject([
    { x: 0, y: -7 },
    { x: expect.closeTo(20), y: expect.closeTo(-7) },
  ]);
});

/**
 * The ids are the same for every width, so the entities of a wider rim can serve as the new places
 * of a narrower one's curves.
 */
const rim = (width: number) =>
  writtenSketch({
    points: { a: [0, 0], b: [width, 0], c: [width, 40], d: [0, 40] },
    curves: {
      south: { kind: "line", a: "a", b: "b" },
      east: { kind: "line", a: "b", b: "c" },
      north: { kind: "line", a: "c", b: "d" },
      west: { kind: "line", a: "d", b: "a" },
    },
  });

/** What is drawn on a plate of 60 × 40, once that is as wide as this. */
const onRim = (drawn: WrittenSketch, width: number) => {
  const { entities, ...rest } = writtenSketch(drawn);
  const projections = [{ id: "j1", source: TOP, entities: ["south", "east", "north", "west"] }];
  const sketch = { ...rest, entities: [...rim(60).entities, ...entities], projections };
  return followSources(sketch, { projectedEntities: rim(width).entities });
};

// The outline spans x from 50 to 60, with corner2 tied to c. If its left side stayed, a rim of 50
// would leave it no width, and at 45 the corner would have passed that side. No dimension sets the
// width, which ends as 10 or 5; line1 is upright and gives the height.
it.each([
  { when: "at once", width: 50, dimensions: {}, sides: [40, 50] },
  { when: "part-way", width: 45, dimensions: { d1: "distance line1 = 10" }, sides: [40, 45] },
])("takes an outline along whose corner would reach the opposite one $when", ({ width, dimensions, sides }) => {
  const straight = ["horizontal line0", "vertical line1", "horizontal line2", "vertical line3"];
  const constraints = [...straight, "coincident corner2 c"];
  const { sketch, isSolved } = onRim({ ...rectangle([50, 30], 10, 10), constraints, dimensions }, width);
  expect(isSolved).toBe(true);
  expect([placeOf(sketch, "corner0"), placeOf(sketch, "corner2")]).toMatchObject([
    { x: expect.closeTo(sides[0] ?? 0), y: expect.closeTo(30) },
    { x: expect.closeTo(sides[1] ?? 0), y: expect.closeTo(40) },
  ]);
});

// Corner c goes to 48, 40, which is 17 from the old end. An arm with a given length must be 25
// long again, as it is at 37.255, 17.427. One with a given angle, whose cosine is 0.8, keeps the
// 17 and turns: the end lies 13.6 left of c and 10.2 below.
it.each([
  { typed: "length", constraints: ["pointOnObject hole arm"], size: "distance arm = 25", end: [37.255, 17.427] },
  { typed: "angle", constraints: [], size: `angle north arm = ${toDegrees(Math.acos(0.8))}`, end: [34.4, 29.8] },
])("turns a line with only its $typed as when the project was saved", ({ constraints, size, end: [x = 0, y = 0] }) => {
  const points = { end: [40, 25], hole: [50, 32.5] } as const;
  const curves = { arm: line("c", "end"), bore: circle("hole", 2) };
  const { sketch } = onRim({ points, curves, constraints, dimensions: { d1: size } }, 48);
  expect(placeOf(sketch, "end")).toMatchObject({ x: expect.closeTo(x), y: expect.closeTo(y) });
});

it("keeps each side of a lip at the distance that it has from the rim", () => {
  const projections = [{ id: "j1", source: TOP, entities: ["south", "east", "north", "west"] }];
  const request = { curveId: "south", distance: 2, single: false, distances: new Map([["east", 5]]) };
  const lip = offsetSketchCurves({ ...rim(60), projections }, [request])?.sketch ?? EMPTY_SKETCH;
  const { sketch } = followSources(lip, { projectedEntities: rim(90).entities });
  const drawn = new Set(rim(60).entities.map(({ id }) => id));
  const corners = sketch.entities.flatMap((entity) =>
    entity.kind === "point" && !drawn.has(entity.id) ? [`${Math.round(entity.x)} ${Math.round(entity.y)}`] : [],
  );
  // East has its own distance, so its corners are at 90 - 5 = 85; the other sides keep 2. The
  // pairs are sorted as text.
  expect(corners.toSorted()).toEqual(["2 2", "2 38", "85 2", "85 38"]);
});

it("takes along what was offset from a lip, also once that is deleted", () => {
  const projections = [{ id: "j1", source: TOP, entities: ["south", "east", "north", "west"] }];
  const outside = offsetSketchCurves({ ...rim(60), projections }, [{ curveId: "south", distance: 2, single: false }]);
  // Starts from a curve of the first lip, so the second was never offset from the rim itself. With
  // the first deleted it must still keep 2 + 3 = 5 from the rim, which makes 80 × 30.
  const request = { curveId: outside?.select?.[0] ?? "", distance: 3, single: false };
  const lip = offsetSketchCurves(outside?.sketch ?? EMPTY_SKETCH, [request])?.sketch ?? EMPTY_SKETCH;
  const areas = [lip, deleteSketchItems(lip, outside?.select ?? [])].map((drawn) => {
    const { sketch } = followSources(drawn, { projectedEntities: rim(90).entities });
    return sketchProfiles(sketch).map(({ area }) => Math.round(area));
  });
  expect(areas).toEqual([
    [90 * 40 - 86 * 36, 86 * 36 - 80 * 30, 80 * 30],
    [90 * 40 - 80 * 30, 80 * 30],
  ]);
});

it("keeps a lip on its rim when the hole is gone that a plug in the same sketch was drawn from", () => {
  const sides = ["south", "east", "north", "west"];
  const { entities } = writtenSketch({
    points: { middle: [30, 20] },
    curves: { bore: { kind: "circle", center: "middle", radius: 5 } },
  });
  const drawn = { ...rim(60), entities: [...rim(60).entities, ...entities] };
  const requests = ["south", "bore"].map((curveId) => ({ curveId, distance: 2, single: false }));
  const projections = [{ id: "j1", source: TOP, entities: [...sides, "bore"] }];
  const offset = offsetSketchCurves({ ...drawn, projections }, requests)?.sketch ?? EMPTY_SKETCH;
  // The hole and its centre are gone here and the projection lists the sides alone, while the plug
  // offset from it remains.
  const redrawn = {
    ...offset,
    entities: offset.entities.filter(({ id }) => id !== "bore" && id !== "middle"),
    projections: (offset.projections ?? []).map((projection) => Object.assign({}, projection, { entities: sides })),
  };
  const { sketch, isSolved } = followSources(offset, { redrawn, projectedEntities: rim(90).entities });
  const known = new Set(drawn.entities.map(({ id }) => id));
  const reach = sketch.entities.flatMap((entity) =>
    entity.kind === "point" && !known.has(entity.id) ? [entity.x] : [],
  );
  // The lip belongs at 90 - 2 = 88; one left behind would still end at 58.
  expect([isSolved, Math.max(...reach)]).toEqual([true, expect.closeTo(88)]);
});

/** Its east side runs against the others. */
const mixedRim = (width: number, south: string) =>
  writtenSketch({
    points: { a: [0, 0], b: [width, 0], c: [width, 40], d: [0, 40] },
    curves: {
      [south]: { kind: "line", a: "a", b: "b" },
      east: { kind: "line", a: "c", b: "b" },
      north: { kind: "line", a: "c", b: "d" },
      west: { kind: "line", a: "d", b: "a" },
    },
  }).entities;

it("keeps a lip on its rim when the side that it was offset from is gone, and the next one runs the other way", () => {
  const left = ["east", "north", "west"];
  const projections = [{ id: "j1", source: TOP, entities: ["south", ...left] }];
  const drawn = { ...EMPTY_SKETCH, entities: mixedRim(60, "south"), projections };
  const lip = offsetSketchCurves(drawn, [{ curveId: "south", distance: 2, single: false }])?.sketch ?? EMPTY_SKETCH;
  // Bevel takes the place of south on the same points. East, the next side, runs from c to b, so
  // its left is the outside of the rim.
  const redrawn = {
    ...lip,
    entities: lip.entities.map((entity) =>
      entity.id === "south" ? Object.assign({}, entity, { id: "bevel" }) : entity,
    ),
    projections: (lip.projections ?? []).map((projection) =>
      Object.assign({}, projection, { entities: ["bevel", ...left] }),
    ),
  };
  const { sketch, offsets } = followSources(lip, { redrawn, projectedEntities: mixedRim(90, "bevel") });
  // The largest region tells on which side the lip runs: inside it encloses 86 × 36 = 3096, while
  // outside the rim's own 90 × 40 = 3600 would be the largest.
  const inside = Math.max(...sketchProfiles(sketch).map(({ area }) => area));
  expect([offsets, inside]).toEqual([undefined, expect.closeTo(86 * 36)]);
});

const roundedRim = (radius: number) =>
  writtenSketch({
    points: { a: [radius, 0], b: [60, 0], c: [60, 40], d: [0, 40], e: [0, radius], m: [radius, radius] },
    curves: {
      south: { kind: "line", a: "a", b: "b" },
      east: { kind: "line", a: "b", b: "c" },
      north: { kind: "line", a: "c", b: "d" },
      west: { kind: "line", a: "d", b: "e" },
      corner: { kind: "arc", center: "m", start: "e", end: "a" },
    },
  });

it("gives a lip a sharp corner where the rounding of its rim has become smaller than their distance", () => {
  const projections = [{ id: "j1", source: TOP, entities: ["south", "east", "north", "west", "corner"] }];
  const drawn = { ...roundedRim(5), projections };
  const lip = offsetSketchCurves(drawn, [{ curveId: "south", distance: 2, single: false }])?.sketch ?? EMPTY_SKETCH;
  const areas = [1, 5].map((radius) => {
    const { sketch } = followSources(lip, { projectedEntities: roundedRim(radius).entities });
    return Math.max(...sketchProfiles(sketch).map(({ area }) => area));
  });
  // The lip was drawn with a rounding of 5 - 2 = 3. A rim radius of 1 leaves nothing of that, so
  // the corner is square and the area full; back at 5 the rounding takes off a 3 × 3 square less
  // its quarter disc.
  expect(areas).toEqual([expect.closeTo(56 * 36), expect.closeTo(56 * 36 - (1 - Math.PI / 4) * 3 ** 2)]);
});

it("says that a lip has stayed behind whose corner was dragged away", () => {
  const projections = [{ id: "j1", source: TOP, entities: ["south", "east", "north", "west"] }];
  const request = { curveId: "south", distance: 2, single: false };
  const lip = offsetSketchCurves({ ...rim(60), projections }, [request])?.sketch ?? EMPTY_SKETCH;
  const found = { projectedEntities: rim(90).entities };
  expect(followSources(lip, found).offsets).toBeUndefined();
  // Only the lip's left corners have x = 2. They go to 4, 2 and 40, 38, so this side slants and no
  // longer runs along west.
  const entities = lip.entities.map((entity) =>
    entity.kind === "point" && entity.x === 2 ? Object.assign({}, entity, { x: entity.x + entity.y }) : entity,
  );
  expect(followSources({ ...lip, entities }, found).offsets).toBe("stayed");
});

it("says that a lip is held by a width of its own, unless a formula gave it that", () => {
  const projections = [{ id: "j1", source: TOP, entities: ["south", "east", "north", "west"] }];
  const request = { curveId: "south", distance: 2, single: false };
  const lip = offsetSketchCurves({ ...rim(60), projections }, [request])?.sketch ?? EMPTY_SKETCH;
  const { east = "", west = "" } = lip.projections?.[0]?.offsets?.[0] ?? {};
  // Met as drawn, since 60 - 2 - 2 = 56, but a rim of 50 leaves just 46 for the lip. The same
  // width with an expression isn't reported as holding it.
  const width = { id: "m1", name: "d1", kind: "distance", refs: [east, west], value: 56 } as const;
  const answers = [width, { ...width, expression: "inside - 4" }].map(
    (dimension) => followSources({ ...lip, dimensions: [dimension] }, { projectedEntities: rim(50).entities }).offsets,
  );
  expect(answers).toEqual(["held", undefined]);
});

const halfDisc = (id: string, x: number, y: number, arc = `${id}Arc`) =>
  writtenSketch({
    points: { [`${id}A`]: [x, y], [`${id}B`]: [x + 20, y], [`${id}M`]: [x + 10, y] },
    curves: {
      [`${id}Flat`]: { kind: "line", a: `${id}A`, b: `${id}B` },
      [arc]: { kind: "arc", center: `${id}M`, start: `${id}B`, end: `${id}A` },
    },
  }).entities;

it("keeps a lip inside when the post that it runs round has left its wall's outside, too, with an arc", () => {
  // The arcs' labels differ only in the number after #. Later newArc carries the label of inArc,
  // which tells it from outArc.
  const edges = { outArc: "post#2|top", outFlat: "out|top", inFlat: "in|top" };
  const drawn = { ...EMPTY_SKETCH, entities: [...halfDisc("out", 100, 0), ...halfDisc("in", 0, 0)] };
  const before = { id: "j1", source: TOP, entities: ["outArc", "outFlat", "inArc", "inFlat"] };
  const projections = [{ ...before, edges: { ...edges, inArc: "post#1|top" } }];
  const request = { curveId: "inArc", distance: 2, single: false };
  const lip = offsetSketchCurves({ ...drawn, projections }, [request])?.sketch ?? EMPTY_SKETCH;
  const redrawn = {
    ...lip,
    entities: lip.entities.map((entity) =>
      entity.id === "inArc" ? Object.assign({}, entity, { id: "newArc" }) : entity,
    ),
    projections: (lip.projections ?? []).map((projection) =>
      Object.assign({}, projection, {
        entities: ["outArc", "outFlat", "newArc", "inFlat"],
        edges: { ...edges, newArc: "post#1|top" },
      }),
    ),
  };
  const { sketch } = followSources(lip, { redrawn, projectedEntities: halfDisc("in", 0, 5, "newArc") });
  const known = new Set(drawn.entities.map(({ id }) => id));
  const places = sketch.entities.flatMap((entity) =>
    entity.kind === "point" && !known.has(entity.id) ? [entity] : [],
  );
  // The other disc starts at 100, so x rules that out, and a lip turned outward would have its
  // flat side at 5 - 2 = 3, below the limit.
  expect(places.every(({ x, y }) => x < 20 && y >= 5)).toBe(true);
});
