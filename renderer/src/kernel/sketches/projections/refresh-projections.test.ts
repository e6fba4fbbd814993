/*
 * Checks what refreshProjections makes of a projected outline once its face has changed. The tests
 * share one path: polylines are fitted and added to an empty sketch, then the refresh gets a
 * callback that returns the edges as they are now. Results are read as point places, profile areas
 * or the status of the one projection, j1, which is "ok" when the outline could follow and
 * "changed" when it was left alone. Edges from sidesOf carry no key and have to be known by their
 * geometry, while those from outline are named.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import {
  EMPTY_SKETCH,
  entityMap,
  pointOf,
  type ProjectionSource,
  type Sketch,
} from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import type { EdgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import { addProjectedGeometry, fitProjectedCurves } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { refreshProjections } from "./refresh-projections.ts";

/**
 * Sketch coordinates in this frame equal the x and y of the edge points; z drops out.
 */
const XY = principalPlaneFrame("XY", 0);
/**
 * The callbacks in these tests ignore their arguments and return fixed edges, so no body has to
 * exist for this reference.
 */
const SOURCE: ProjectionSource = {
  kind: "face",
  ref: {
    bodyId: "body:b",
    key: "top",
    signature: { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 2 },
  },
};
/**
 * A curve sampled at 65 points from (0, 0) to (8, 8.192), closed by a line that runs back from its
 * last point, since 64 * 64 / 500 is 8.192.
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
  // toBe asks for the same object: edges that are merely listed in another order must not produce
  // a new sketch.
  expect(refreshProjections(sketch, XY, () => EDGES.toReversed()).sketch).toBe(sketch);

  // Each polyline is shifted and also reversed, so a start point may no longer be taken for the
  // old start. The shift of 3 in z must not show in the sketch.
  const moved = EDGES.map(({ curve, points }) => ({
    curve,
    points: points.map((point) => vecAdd(point, [1, 2, 3])).toReversed(),
  }));
  const { sketch: refreshed, statuses } = refreshProjections(sketch, XY, () => moved);
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  const before = places(sketch.entities);
  // Comparing by position in the list also proves that the points kept their ids and their order.
  expect(
    places(refreshed.entities).map(({ id, x, y }, i) => [id, x - (before[i]?.x ?? 0), y - (before[i]?.y ?? 0)]),
  ).toEqual(before.map(({ id }) => [id, expect.closeTo(1, 9), expect.closeTo(2, 9)]));
});

const CORNERS: readonly Vec3[] = [
  [0, 0, 0],
  [60, 0, 0],
  [60, 40, 0],
  [0, 40, 0],
];

/** Every other side runs backwards. */
const sidesOf = (corners: readonly Vec3[]) =>
  corners.map((corner, i): EdgePolyline => {
    // The remainder closes the outline, as side 3 leads from corner 3 back to corner 0. Even sides
    // run from next to corner, odd ones forwards.
    const next = corners[(i + 1) % 4] ?? corner;
    return { curve: "line", points: i % 2 ? [corner, next] : [next, corner] };
  });

// The first move takes the 60 by 40 rectangle 80 to the left and 70 up, so (60, 40) lands on (-20,
// 110), clear of the old outline. The second halves it to 30 by 20, where x && 30 keeps the left
// side at 0, and order lists the last side second.
it.each<[name: string, order: readonly number[], move: (corner: Vec3) => Vec3]>([
  ["carries a rectangle further than it is long without twisting it", [0, 1, 2, 3], ([x, y]) => [x - 80, y + 70, 0]],
  ["knows the sides of a face that a fillet has shrunk and listed anew", [0, 3, 1, 2], ([x, y]) => [x && 30, y / 2, 0]],
])("%s", (_name, order, move) => {
  const drawn = fitProjectedCurves(sidesOf(CORNERS), XY);
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, drawn)?.sketch ?? EMPTY_SKETCH;
  const sides = sidesOf(CORNERS.map(move));
  const { sketch: refreshed, statuses } = refreshProjections(sketch, XY, () => order.flatMap((i) => sides[i] ?? []));
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  // Every point must land where the move takes that same point; sides swapped or turned by one
  // corner would fail here even though the outline looks alike.
  expect(placesOf(refreshed)).toEqual(placesOf(sketch).map(([x = 0, y = 0]) => move([x, y, 0]).slice(0, 2)));
});

it("leaves an outline alone whose sides no longer meet", () => {
  const drawn = fitProjectedCurves(sidesOf(CORNERS), XY);
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, drawn)?.sketch ?? EMPTY_SKETCH;
  // Three sides move 5 to the right while the fourth is put at x = -9 instead of 5, which leaves
  // 14 between it and its neighbours.
  const [south, east, north] = sidesOf(CORNERS.map(([x, y]) => [x + 5, y, 0]));
  const apart = [
    south,
    east,
    north,
    {
      curve: "line",
      points: [
        [-9, 0, 0],
        [-9, 40, 0],
      ],
    } as const,
  ];
  const refreshed = refreshProjections(sketch, XY, () => apart.flatMap((edge) => edge ?? []));
  expect(refreshed).toMatchObject({ sketch, statuses: [{ id: "j1", status: "changed" }] });
});

/**
 * names[i] is the side from corner i to the next, the last one leading back to the first corner,
 * so both lists need the same length.
 */
const outline = (names: readonly string[], corners: readonly Vec2[]): readonly EdgePolyline[] =>
  corners.map(([x, y], i): EdgePolyline => {
    const [endX, endY] = corners[(i + 1) % corners.length] ?? [x, y];
    const points: readonly Vec3[] = [
      [x, y, 0],
      [endX, endY, 0],
    ];
    return { key: `top|${names[i]}`, curve: "line", points };
  });

/**
 * Corners run counter-clockwise from the origin with a fixed height of 100. Callers slice off the
 * first one or two to put a bevel or a gap in their place.
 */
const rectangle = (width: number): readonly Vec2[] => [
  [0, 0],
  [width, 0],
  [width, 100],
  [0, 100],
];

describe("an outline that has lost a bevel and shrunk", () => {
  // SE cuts the corner at (200, 0), running from (180, 0) to (200, 20).
  const bevelled = outline(["S", "SE", "E", "N", "W"], [[0, 0], [180, 0], [200, 20], ...rectangle(200).slice(2)]);
  const sharp = outline(["S", "E", "N", "W"], rectangle(40));
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, fitProjectedCurves(bevelled, XY))?.sketch ?? EMPTY_SKETCH;

  it("has its sides set out from where they would have met", () => {
    // Two results are compared: sketch has the new width of 40, while redrawn still has the old
    // width of 200 but already the sharp corner at (200, 0) in place of the bevel.
    const { sketch: refreshed, redrawn } = refreshProjections(sketch, XY, () => sharp);
    expect(placesOf(refreshed)).toEqual(expect.arrayContaining([...rectangle(40)]));
    // From here on the solver has what is dimensioned from them follow.
    expect(places(redrawn?.entities ?? []).map(({ x, y }) => [x, y])).toEqual(
      expect.arrayContaining([...rectangle(200)]),
    );
  });

  it("stays when something hangs on the bevel", () => {
    // The second entity is the bevel, as the curves were added in the order of their names. A
    // dimension that refers to it keeps the redraw from removing it, so the outline can't take its
    // new shape.
    const [, bevel = ""] = sketch.projections?.[0]?.entities ?? [];
    const dimensions = [{ id: "m", name: "d1", kind: "distance", refs: [bevel], value: 28, driven: true }] as const;
    const { statuses } = refreshProjections({ ...sketch, dimensions }, XY, () => sharp);
    expect(statuses).toMatchObject([{ status: "changed" }]);
  });
});

it("leads the inner outline of a rim past a gap in the wall, but round a post that stands in the way", () => {
  const sides = ["south", "east", "north", "west"];
  const outer = outline(
    sides.map((side) => `outer ${side}`),
    [
      [0, 0],
      [60, 0],
      [60, 40],
      [0, 40],
    ],
  );
  const inner = outline(
    sides.map((side) => `inner ${side}`),
    [
      [2, 2],
      [58, 2],
      [58, 38],
      [2, 38],
    ],
  );
  const drawn = fitProjectedCurves([...outer, ...inner], XY);
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, drawn, false)?.sketch ?? EMPTY_SKETCH;

  // Each entry names the side that starts at its point. All sixteen form a single loop: in through
  // the gap at x = 20, round the inside with the 6 by 4 post, and out again at x = 30. The refresh
  // has to part it into an outer and an inner outline.
  const withGapAndPost: readonly (readonly [side: string, x: number, y: number])[] = [
    ["outer south", 0, 0],
    ["gap west", 20, 0],
    ["inner south", 20, 2],
    ["inner west", 2, 2],
    ["inner north", 2, 38],
    ["post west", 30, 38],
    ["post south", 30, 34],
    ["post east", 36, 34],
    ["inner north", 36, 38],
    ["inner east", 58, 38],
    ["inner south", 58, 2],
    ["gap east", 30, 2],
    ["outer south", 30, 0],
    ["outer east", 60, 0],
    ["outer north", 60, 40],
    ["outer west", 0, 40],
  ];
  const edges = outline(
    withGapAndPost.map(([side]) => side),
    withGapAndPost.map(([, x, y]) => [x, y]),
  );
  const { sketch: refreshed, statuses } = refreshProjections(sketch, XY, () => edges);
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  const areas = sketchProfiles(refreshed).map(({ area }) => area);
  // The inside is 56 * 36 less the post of 24, which makes 1992; the rim is the rest of 2400,
  // which makes 408.
  expect(areas).toEqual([60 * 40 - (56 * 36 - 6 * 4), 56 * 36 - 6 * 4]);
});

it("lets a side run on to its bevelled corner where the user has drawn something in place of its neighbour", () => {
  const sharp = fitProjectedCurves(outline(["S", "E", "N", "W"], rectangle(200)), XY);
  const whole = addProjectedGeometry(EMPTY_SKETCH, SOURCE, sharp)?.sketch ?? EMPTY_SKETCH;
  // Only entities loses the southern line; the record in edges stays, so the projection still
  // knows that this side was drawn and later taken out.
  const projections = (whole.projections ?? []).map((projection) =>
    Object.assign({}, projection, { entities: projection.entities.slice(1) }),
  );
  const withoutSouth = { ...whole, entities: whole.entities.filter(({ id }) => id !== "l1"), projections };
  // SW now runs from (0, 20) to (20, 0), across the corner where the removed side used to start.
  const bevelled = outline(["SW", "S", "E", "N", "W"], [[0, 20], [20, 0], ...rectangle(200).slice(1)]);
  const { sketch, statuses } = refreshProjections(withoutSouth, XY, () => bevelled);
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  // No point may move: the western side still ends at (0, 0) rather than at the bevel, because its
  // neighbour there is no longer the projection's own.
  expect(placesOf(sketch)).toEqual(placesOf(withoutSouth));
});

it("bevels a lid whose sides were all trimmed along with its case", () => {
  const edges = fitProjectedCurves(outline(["S", "E", "N", "W"], rectangle(200)), XY);
  const guides = addProjectedGeometry(EMPTY_SKETCH, SOURCE, edges)?.sketch ?? EMPTY_SKETCH;
  // What is left of each side meets in its middle.
  const composer = new SketchComposer(guides);
  // Walks the entities of guides, not those of the composer, so the halves added on the way aren't
  // split again.
  for (const side of guides.entities) {
    if (side.kind !== "line") continue;
    const [a = [0, 0], b = [0, 0]] = [side.a, side.b].map((end) => pointOf(composer.entities.byId, end));
    const middle = composer.addPoint(mixPoints(a, b, 0.5));
    composer.addLine(side.a, middle);
    composer.addLine(middle, side.b);
  }
  const bevelled = outline(["SW", "S", "E", "N", "W"], [[0, 20], [20, 0], ...rectangle(200).slice(1)]);
  const { sketch } = refreshProjections(composer.data, XY, () => bevelled);
  // The bevel takes a triangle of 20 * 20 / 2 = 200 off the 20000, so the lines drawn over the
  // sides have to be bevelled along with them.
  expect(sketchProfiles(sketch).map(({ area }) => area)).toEqual([200 * 100 - 200]);
});

// Each row gives the edges before and after, and the profile areas to expect. The wall is 10
// thick, so the inside measures 180 * 80 = 14400. A post from (40, 10) to (10, 40) cuts 30 * 30 /
// 2 = 450 off it, and one from (20, 0) to (0, 20) cuts 200 off the outer outline. In the last row
// that makes 13950 inside and 5850 for the rim.
it.each<[name: string, before: readonly EdgePolyline[], after: readonly EdgePolyline[], areas: readonly number[]]>([
  [
    "parts a rim that was drawn with a gap into its two outlines once the gap is closed",
    outline(
      ["S", "gap", "inner S", "inner W", "inner N", "inner E", "inner S#2", "gap#2", "S#2", "E", "N", "W"],
      [
        [0, 0],
        [90, 0],
        [90, 10],
        [10, 10],
        [10, 90],
        [190, 90],
        [190, 10],
        [110, 10],
        [110, 0],
        ...rectangle(200).slice(1),
      ],
    ),
    [
      ...outline(["S", "E", "N", "W"], rectangle(200)),
      ...outline(
        ["inner S", "inner E", "inner N", "inner W"],
        [
          [10, 10],
          [190, 10],
          [190, 90],
          [10, 90],
        ],
      ),
    ],
    [200 * 100 - 180 * 80, 180 * 80],
  ],
  [
    "keeps the inside of a case when the hollow behind a post in its corner is filled",
    [
      ...outline(
        ["inner S#1", "post#1", "inner W#1"],
        [
          [10, 10],
          [20, 10],
          [10, 20],
        ],
      ),
      ...outline(
        ["inner S#2", "inner E", "inner N", "inner W#2", "post#2"],
        [
          [40, 10],
          [190, 10],
          [190, 90],
          [10, 90],
          [10, 40],
        ],
      ),
    ],
    outline(
      ["inner S", "inner E", "inner N", "inner W", "post"],
      [
        [40, 10],
        [190, 10],
        [190, 90],
        [10, 90],
        [10, 40],
      ],
    ),
    [180 * 80 - 450],
  ],
  [
    "leads both outlines of a rim past a gap when a post reaches through its wall",
    [
      ...outline(["S", "E", "N", "W", "post#1"], [[20, 0], ...rectangle(200).slice(1), [0, 20]]),
      ...outline(
        ["inner S", "inner E", "inner N", "inner W", "post#2"],
        [
          [40, 10],
          [190, 10],
          [190, 90],
          [10, 90],
          [10, 40],
        ],
      ),
    ],
    outline(
      [
        "S",
        "E",
        "N#1",
        "gap E",
        "inner N#1",
        "inner E",
        "inner S",
        "post#2",
        "inner W",
        "inner N#2",
        "gap W",
        "N#2",
        "W",
        "post#1",
      ],
      [
        [20, 0],
        [200, 0],
        [200, 100],
        [110, 100],
        [110, 90],
        [190, 90],
        [190, 10],
        [40, 10],
        [10, 40],
        [10, 90],
        [90, 90],
        [90, 100],
        [0, 100],
        [0, 20],
      ],
    ),
    [200 * 100 - 200 - (180 * 80 - 450), 180 * 80 - 450],
  ],
])("%s", (_name, before, after, areas) => {
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, fitProjectedCurves(before, XY), false)?.sketch;
  const { sketch: refreshed, statuses } = refreshProjections(sketch ?? EMPTY_SKETCH, XY, () => after);
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  // The order counts too: where there are two profiles, the rim comes before the inside.
  expect(sketchProfiles(refreshed).map(({ area }) => area)).toEqual(areas);
});

it("leads no outline past a gap where only one piece of the side beside it has a bevel", () => {
  const inside = [
    [10, 10],
    [190, 10],
    [190, 90],
    [10, 90],
  ] as const;
  const rim = [...outline(["S", "E", "N", "W"], rectangle(200)), ...outline(["iS", "iE", "iN", "iW"], inside)];
  const drawn = addProjectedGeometry(EMPTY_SKETCH, SOURCE, fitProjectedCurves(rim, XY), false);
  // With 0 both pieces of S lie on one line and can be joined across the gap from 90 to 110. With
  // 1 the eastern piece is raised to y = 1, so no straight side fits both.
  const withGap = (bevel: number): readonly EdgePolyline[] =>
    outline(
      ["S", "gap W", "iS", "iW", "iN", "iE", "iS", "gap E", "S", "E", "N", "W"],
      [
        [0, 0],
        [90, 0],
        [90, 10],
        [10, 10],
        [10, 90],
        [190, 90],
        [190, 10],
        [110, 10],
        [110, bevel],
        [200, bevel],
        [200, 100],
        [0, 100],
      ],
    );
  const statuses = [0, 1].map(
    (bevel) => refreshProjections(drawn?.sketch ?? EMPTY_SKETCH, XY, () => withGap(bevel)).statuses[0]?.status,
  );
  expect(statuses).toEqual(["ok", "changed"]);
});

/** The southern and the western one end before their corner. */
const sidesFrom = (south: number, west: number): readonly EdgePolyline[] =>
  outline(["S", "E", "N", "W", "gap"], [[south, 0], ...rectangle(200).slice(1), [0, west]]).slice(0, 4);

it("rounds the corner of a lid as it was drawn when a gap takes that of its case away", () => {
  const [radius, steps] = [20, 64];
  const rounding: EdgePolyline = {
    key: "top|SW",
    curve: "circle",
    points: Array.from({ length: steps + 1 }, (_, i): Vec3 => {
      // A quarter turn about (20, 20), from (0, 20) at the start to (20, 0) at the end, where the
      // sides from sidesFrom(20, 20) stop.
      const angle = Math.PI + (i / steps) * (Math.PI / 2);
      return [radius + radius * Math.cos(angle), radius + radius * Math.sin(angle), 0];
    }),
  };
  const rounded = [...sidesFrom(radius, radius), rounding];
  const sketch = addProjectedGeometry(EMPTY_SKETCH, SOURCE, fitProjectedCurves(rounded, XY))?.sketch ?? EMPTY_SKETCH;
  // The southern side now ends at x = 50 and the western one at y = 40, and the rounding is
  // missing. Both have to run on to (20, 0) and (0, 20), with the arc between them as before.
  const { sketch: refreshed, statuses } = refreshProjections(sketch, XY, () => sidesFrom(50, 40));
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  expect(placesOf(refreshed)).toEqual(placesOf(sketch).map((place) => place.map((value) => expect.closeTo(value, 6))));
});

it("knows the pieces of a wall by their places when a tab has gone and a post has cut off another piece", () => {
  // S#1 runs from 0 to 90 and S#2 from 110 to 200, with the tab between them.
  const before = outline(
    ["S#1", "tab W", "tab N", "tab E", "S#2", "E", "N", "W"],
    [[0, 0], [90, 0], [90, 10], [110, 10], [110, 0], ...rectangle(200).slice(1)],
  );
  // The numbers are given out anew: S#1 is now the short piece from 0 to 10 in the hollow behind
  // the post, and S#2 runs from 30 to 200. Going by the full names would draw the first piece into
  // the hollow.
  const after = [
    ...outline(
      ["S#1", "post#1", "W#1"],
      [
        [0, 0],
        [10, 0],
        [0, 10],
      ],
    ),
    ...outline(["S#2", "E", "N", "W#2", "post#2"], [[30, 0], ...rectangle(200).slice(1), [0, 30]]),
  ];
  const drawn = addProjectedGeometry(EMPTY_SKETCH, SOURCE, fitProjectedCurves(before, XY), false)?.sketch;
  const { sketch, statuses } = refreshProjections(drawn ?? EMPTY_SKETCH, XY, () => after);
  expect(statuses).toEqual([{ id: "j1", status: "ok" }]);
  // One of the two pieces is gone, and none has moved into the hollow behind the post.
  const pieces = sketch.entities.flatMap((entity) => {
    // l1 and l5 are the lines drawn for the two southern pieces, first and fifth in the list of
    // names.
    if (entity.kind !== "line" || !["l1", "l5"].includes(entity.id)) return [];
    return [[entity.a, entity.b].map((id) => pointOf(entityMap(sketch), id))];
  });
  expect(pieces).toEqual([
    [
      [30, 0],
      [200, 0],
    ],
  ]);
});
