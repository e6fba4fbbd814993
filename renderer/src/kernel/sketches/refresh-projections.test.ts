/*
 * Projects edges onto the XY plane as sketch geometry, then checks that refreshProjections moves
 * the sketch points along with their source edges. The second argument of addProjectedGeometry is
 * what a refresh later follows; the callback passed to refreshProjections supplies that source's
 * edges afresh, reordered, turned round or shifted. The tests then compare point positions before
 * and after.
 */
import { expect, it } from "vitest";

import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { EMPTY_SKETCH, type ProjectionSource, type Sketch } from "#foundation/model/sketch/sketch.ts";
import type { EdgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import { addProjectedGeometry, fitProjectedCurves } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { refreshProjections } from "./refresh-projections.ts";

const XY = principalPlaneFrame("XY", 0);
const SOURCE: ProjectionSource = {
  kind: "face",
  ref: {
    bodyId: "body:b",
    key: "top",
    signature: { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 2 },
  },
};
/**
 * A closed loop of two edges at height 5. The first has 65 points, with x running from 0 to 64 / 8
 * = 8 and y from 0 to 4096 / 500 = 8.192; the line leads from that same end back to the origin, so
 * both corners are shared.
 */
const EDGES: readonly EdgePolyline[] = [
  {
    curve: "other",
    points: Array.from({ length: 65 }, (_, i): Vec3 => [i / 8, (i * i) / 500, 5]),
  },
  {
    curve: "line",
    points: [
      [8, 4096 / 500, 5],
      [0, 0, 5],
    ],
  },
];

const places = (entities: Sketch["entities"]) =>
  entities.flatMap((entity) => (entity.kind === "point" ? [entity] : []));

const placesOf = ({ entities }: Sketch) => places(entities).map(({ x, y }) => [x, y]);

it("moves curves with edges that came back turned round, and lets their ends stay where they were", () => {
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, fitProjectedCurves(EDGES, XY))?.sketch ?? EMPTY_SKETCH;
  // The same edges in another order change nothing, and the refresh must then return the very same
  // sketch object; toBe compares identity, not content.
  expect(refreshProjections(sketch, XY, () => EDGES.toReversed()).sketch).toBe(sketch);

  // Every edge is shifted and also runs the other way, so its first point is now near the old last
  // one. Matching ends by order alone would swap the two corners.
  const moved = EDGES.map(({ curve, points }) => ({
    curve,
    points: points.map((point) => vecAdd(point, [1, 2, 3])).toReversed(),
  }));
  const { sketch: refreshed, statuses } = refreshProjections(sketch, XY, () => moved);
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  const before = places(sketch.entities);
  // Each point must keep its id and its place in the list while moving by 1 and 2. The shift of 3
  // along z is perpendicular to the plane and leaves no trace.
  expect(
    places(refreshed.entities).map(({ id, x, y }, i) => [id, x - (before[i]?.x ?? 0), y - (before[i]?.y ?? 0)]),
  ).toEqual(before.map(({ id }) => [id, expect.closeTo(1, 9), expect.closeTo(2, 9)]));
});

it("carries a rectangle further than it is long without twisting it", () => {
  const corners: readonly Vec3[] = [
    [0, 0, 0],
    [60, 0, 0],
    [60, 40, 0],
    [0, 40, 0],
  ];
  // Even sides run backwards: side 0 goes from (60, 0) to (0, 0) and side 1 from (60, 0) to (60,
  // 40), so two sides start at one corner instead of following each other.
  const sides = corners.map((corner, i): EdgePolyline => ({
    curve: "line",
    points: i % 2 ? [corner, corners[(i + 1) % 4] ?? corner] : [corners[i + 1] ?? corner, corner],
  }));
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, fitProjectedCurves(sides, XY))?.sketch ?? EMPTY_SKETCH;
  // The shift of 80 exceeds the width of 60 and that of 70 the height of 40, so the moved
  // rectangle does not overlap the old one and the nearest old corner is no guide.
  const moved = sides.map(({ curve, points }) => ({
    curve,
    points: points.map((point) => vecAdd(point, [-80, 70, 0])),
  }));
  expect(placesOf(refreshProjections(sketch, XY, () => moved).sketch)).toEqual(
    placesOf(sketch).map(([x = 0, y = 0]) => [x - 80, y + 70]),
  );
});
