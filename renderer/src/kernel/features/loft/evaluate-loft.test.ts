/*
 * Builds small models with lofts and compares their volumes, face areas, face counts and error
 * messages with values worked out by hand. Tests that run on both WORLD and SLANTED expect the
 * same numbers from each, so a result must not depend on how the profiles are placed. Expected
 * volumes come from integrating the section's area along the loft, and many are compared as a
 * ratio, which makes the tolerance independent of size.
 */
import { describe, expect, it } from "vitest";

import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import {
  arc,
  disc,
  lofted,
  radial,
  SLANTED,
  square,
  WORLD,
  xy,
  xz,
  type PlacedProfile,
} from "#test/support/kernel/profile-steps.ts";
import { primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

const { PI } = Math;
type Fields = Partial<LoftFeature>;
/**
 * Radii 10 and 5 at a distance of 20. The mean square radius is (100 + 50 + 25) / 3, which is
 * where the 175 / 3 in the expected volumes comes from; the pyramid has the same numbers as side
 * lengths.
 */
const CONE: readonly PlacedProfile[] = [
  [disc(10), xy()],
  [disc(5), xy(20)],
];
const PYRAMID: readonly PlacedProfile[] = [
  [square(10), xy()],
  [square(5), xy(20)],
];
/**
 * The same condition at both ends, which makes the size change along a cubic that is level at each
 * end instead of a straight line.
 */
const tangent = (magnitude = 1) =>
  ({ start: { continuity: "g1", magnitude }, end: { continuity: "g1", magnitude } }) as const;
/** The mean square of a size that eases from 10 to 5 along a cubic. */
const EASED = 100 - 50 + (25 * 13) / 35;
/** Its sections blend from one disc to the other along a cubic; this is ∫ width × advance, for a bend radius of 30. */
const ELBOW = 30 + (30 * Math.SQRT2) / 5;
/**
 * The same profile repeated on planes turned by these angles, for elbows, rings and frames.
 */
const around = (profile: PlacedProfile[0], ...angles: readonly number[]) =>
  angles.map((angle) => [profile, radial(angle)] as const);

// The frame runs between squares of radius 27.5 and 32.5 measured to the corners, so it holds 5 ×
// 2 × (32.5² − 27.5²) = 3000. The ring is only near a torus of 2π² × 30 × 5², hence its wider
// tolerance. In the twist each corner moves straight to the next one, so the section shrinks to
// half its area midway and averages two thirds of 100 over the height of 20.
describe.each([WORLD, SLANTED])("$name", (stage) => {
  it.each<[string, readonly PlacedProfile[], Fields, volume: number, within?: number]>([
    ["a cone", CONE, {}, (20 * PI * 175) / 3],
    ["a pyramid", PYRAMID, {}, (20 * 175) / 3],
    [
      "ruled sides",
      [
        [square(10), xy()],
        [square(20), xy(20)],
        [square(10), xy(50)],
      ],
      { ruled: true },
      (50 * 700) / 3,
    ],
    ["a cone with tangent ends", CONE, tangent(), 20 * PI * EASED],
    ["a pyramid with tangent ends", PYRAMID, tangent(), 20 * EASED],
    ["a frame", around(square(5, 30), 0, 90, 180, 270), { periodic: true, ruled: true }, 25 * 120],
    ["a ring, near a torus", around(disc(5, 30), 0, 60, 120, 180, 240, 300), { periodic: true }, 1500 * PI * PI, 0.01],
    ["an elbow", around(disc(10, 30), 0, 90), tangent(), 100 * PI * ELBOW],
    [
      "a quarter twist",
      [
        [square(10), xy()],
        [square(10), xy(20)],
      ],
      { connectors: [[stage.point(5, 5, 0), stage.point(-5, 5, 20)]] },
      4000 / 3,
    ],
  ])("lofts %s", { timeout: 120_000 }, async (_name, profiles, fields, volume, within = 1e-5) => {
    // A relative error, since the volumes differ widely in size.
    const model = await showModel(...lofted(stage, profiles, fields));
    expect(Math.abs(model.body("f").volume / volume - 1)).toBeLessThan(within);
  });
});

it("follows a guide", async () => {
  // The arc has a radius of 25 about x = -10, so it bulges from x = 10 to x = 15 halfway up.
  const guide = WORLD.sketch("g", arc([-10, 15], [10, 0], [10, 30]), xz());
  const guides = [{ kind: "sketchCurves", featureId: "g", curves: ["arc"] }] as const;
  const { volume, max } = (
    await showModel(
      ...guide,
      ...lofted(
        WORLD,
        [
          [disc(10), xy()],
          [disc(10), xy(30)],
        ],
        { guides },
      ),
    )
  ).body("f");
  // The volume stays that of a straight cylinder, so the guide moves the sections aside without
  // changing their area, and the far side reaches 15.
  expect([volume / (3000 * PI), max[0]]).toEqual([expect.closeTo(1, 4), expect.closeTo(15, 2)]);
});

/** A radius from 10 to 10 that starts with the slope of the cone below and no bend, and ends level. */
const quintic = (s: number) => 10 - 5 * s + 25 * s ** 3 - 30 * s ** 4 + 10 * s ** 5;

it("leaves a face the way its neighbours lead, and flat with G2", { timeout: 120_000 }, async () => {
  // The radius falls by 5 over a height of 20, so going on for another 20 at this slope leads to a
  // radius of 5. That is the first case below, and also the -5 in the quintic.
  const base = await showModel(primitiveStep("base", "cone", { radius: 15, radius2: 10, height: 20 }));
  const profiles = [
    { kind: "face", face: base.face("base", "base:top") },
    { kind: "sketch", featureId: "s0" },
  ] as const;
  const lofting = (radius: number, continuity: "g1" | "g2") =>
    base.with(...lofted(WORLD, [[disc(radius), xy(40)]], { profiles, start: { continuity, magnitude: 1 } }));
  // Towards a circle on the same cone it is that cone.
  expect((await lofting(5, "g1")).body("f").volume / ((20 * PI * 175) / 3)).toBeCloseTo(1, 4);
  // The mean of the squared radius by the midpoint rule, as the section's area goes with the
  // square.
  const meanSquare = Array.from({ length: 1000 }, (_, i) => quintic((i + 0.5) / 1000) ** 2 / 1000).reduce(
    (a, b) => a + b,
  );
  expect((await lofting(10, "g2")).body("f").volume / (20 * PI * meanSquare)).toBeCloseTo(1, 4);
});

it.each([WORLD, SLANTED])("makes a cone that can be hollowed into a funnel ($name)", async (stage) => {
  const model = await showModel(...lofted(stage, CONE));
  // Both end caps are opened, so only the conical wall remains.
  const faces = ["f:start:0", "f:end:0"].map((key) => model.face("f", key));
  const funnel = await model.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 2 }));
  // The wall is 2 thick square to the slope, and measured level it is 2 × √(20² + 5²) / 20, about
  // 2.06. With a mean radius of 7.5, the ring between the outer and inner radius averages π ×
  // across × (15 - across).
  const across = (2 * Math.hypot(20, 5)) / 20;
  expect(funnel.body("f").volume).toBeCloseTo(20 * PI * across * (15 - across), 4);
});

it.each([WORLD, SLANTED])("makes both cheeks of a duct from a round to a flat opening alike ($name)", async (stage) => {
  // The rectangle is off centre in x but symmetric in y, so the two cheeks must mirror each other.
  const duct: readonly PlacedProfile[] = [
    [disc(19), xy()],
    [rectangle([-12, -7], 44, 14), xy(52)],
  ];
  const areas = (await showModel(...lofted(stage, duct))).body("f").faces.map(({ area }) => area);
  // The two largest faces are the cheeks, so a lopsided duct shows up as a ratio below 1.
  const [widest = 0, next = 0] = areas.toSorted((a, b) => b - a);
  expect(next / widest).toBeCloseTo(1, 3);
});

it("makes the same duct from a round to a slotted opening, whichever side of the slot was drawn first", async () => {
  const points = { a: [-30, -5], b: [30, -5], c: [30, 5], d: [-30, 5], left: [-30, 0], right: [30, 0] } as const;
  const front = { kind: "line", a: "a", b: "b" } as const;
  const rightEnd = { kind: "arc", center: "right", start: "b", end: "c" } as const;
  const back = { kind: "line", a: "c", b: "d" } as const;
  const leftEnd = { kind: "arc", center: "left", start: "d", end: "a" } as const;
  const ductTo = async (curves: NonNullable<WrittenSketch["curves"]>): Promise<number> => {
    const duct: readonly PlacedProfile[] = [
      [disc(24), xy()],
      [{ points, curves }, xy(55)],
      [rectangle([-30, -10], 60, 20), xy(90)],
    ];
    return (await showModel(...lofted(WORLD, duct))).body("f").volume;
  };
  // The same closed slot, with its curves listed from a different one each time; the volume must
  // not depend on where the outline starts.
  const roundFirst = await ductTo({ rightEnd, back, leftEnd, front });
  expect(roundFirst / (await ductTo({ front, rightEnd, back, leftEnd }))).toBeCloseTo(1, 4);
});

it("measures upright sides that are curved by rounding alone", async () => {
  const base = await showModel(primitiveStep("base", "box", { width: 8.6, depth: 40, height: 10 }));
  // The first chamfer shortens the top face from 40 to 38.5, and the second cuts the same corner
  // triangle, 1.5² / 2, off both the top and the bottom.
  const edges = [base.edge("base", "base:side:1", "base:top"), base.edge("base", "base:side:2", "base:side:3")];
  const cut = await base.with(stepOf("chamfer", "c", { edges, mode: "equal", distance: 1.5 }));
  const profiles = ["base:top", "base:bottom"].map((key) => ({ kind: "face", face: cut.face("base", key) }) as const);
  const { volume } = (await cut.with(...lofted(WORLD, [], { profiles, end: { continuity: "g2" } }))).body("f");
  // Between the prisms over its two profiles.
  expect(volume).toBeGreaterThan(10 * (8.6 * 38.5 - 1.5 ** 2 / 2));
  expect(volume).toBeLessThan(10 * (8.6 * 40 - 1.5 ** 2 / 2));
});

it("has flat sides between polygons, and keeps a later fillet when a profile changes", async () => {
  const model = await showModel(...lofted(WORLD, PYRAMID));
  // Four sides and two ends.
  expect(model.body("f").faces.map(({ surface }) => surface)).toEqual(Array.from({ length: 6 }, () => "plane"));
  // The ends and two of the sides have their centroid at x = 0, so this picks the side that faces
  // along x.
  const side = model.body("f").faces.find(({ centroid }) => centroid[0] > 1)?.key ?? "";
  const rounded = await model.rounded("f", "f:end:0", side);
  const wider = WORLD.sketch("s1", square(14), xy(20)).at(-1) ?? {};
  // Widening the second profile from 5 to 14 must leave the fillet between the same faces, which
  // needs keys that survive the change.
  expect((await rounded.edited("s1", wider)).besideRound("f")).toEqual(rounded.besideRound("f"));
});

it("goes on smoothly from a cylinder, with no slivers between the two", async () => {
  const sleeve = await showModel(sketchStep("circle", disc(30.5)), extrudeStep("sleeve", "circle", { distance: 20 }));
  const profiles: readonly PlacedProfile[] = [
    [disc(30.5), xy(20)],
    [disc(14.5), xy(39)],
  ];
  const joined = { operation: "join", targetBodyId: "body:sleeve" } as const;
  const { mesh, faces } = (await sleeve.with(...lofted(WORLD, profiles, { ...tangent(), ...joined }))).body("sleeve");
  // The cylinder's bottom and side, and the loft's side and top; a sliver or a leftover face at
  // the seam would add to these.
  expect(faces).toHaveLength(4);
  expect(isClosedMesh(mesh)).toBe(true);
});

// Each message is matched as a part of the error's text. In the turning case the third disc lies
// between the first two. The connector's second point is the centre of a disc of radius 5, far
// beyond the 0.1 allowed there.
it.each<[string, readonly PlacedProfile[], Fields]>([
  [
    "Loft profiles 1 and 2 lie on the same plane",
    [
      [disc(1), xy()],
      [disc(1, 9), xy()],
    ],
    {},
  ],
  [
    "the sides turn back through themselves at profile 2",
    [
      [disc(9), xy()],
      [disc(9), xy(20)],
      [disc(9), xy(10)],
    ],
    {},
  ],
  ["A periodic loft needs at least three profiles", CONE, { periodic: true }],
  ["Guides and end conditions need smooth sides", CONE, { ruled: true, ...tangent() }],
  [
    "Loft: connector 1 is not on profile 2's outline",
    CONE,
    {
      connectors: [
        [
          [10, 0, 0],
          [0, 0, 20],
        ],
      ],
    },
  ],
])("says %j", async (message, profiles, fields) => {
  await expect(showModel(...lofted(WORLD, profiles, fields))).rejects.toThrow(message);
});
