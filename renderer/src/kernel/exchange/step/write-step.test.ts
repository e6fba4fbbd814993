/*
 * Writes solids as STEP files and judges them mostly by what is read back: volumes, bounds, names,
 * structure and validity. Modelling steps go through the session, which evaluates and exports
 * them; shapes made by hand go straight to the writing functions. The session and the model are
 * shared by the tests, so those that need the library context to give false answers pass in a
 * changed copy. A few tests expect an error instead of a file.
 */
import { expect, it } from "vitest";

import { readStepProductStructure, type StepProductNode } from "#foundation/formats/step/product-structure.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import type { StepExportOptions } from "#kernel/protocol/export-options.ts";
import { importOf } from "#test/support/kernel/import-steps.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { plateSteps } from "#test/support/kernel/machined-plate.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { judgeStep, solidsInStep } from "#test/support/kernel/step-solids.ts";

import type { StepExportBody } from "../exports.ts";

import { shareCorners } from "./share-corners.ts";
import { writeStepShape } from "./write-step-shape.ts";
import { writeStep } from "./write-step.ts";

const session = await openKernelSession({ operations: { writeStep } });
const model = emptyModel();
const solid = solidMaker(model.context.oc);
const blank = { id: "a", name: "", color: "" };

/** To a millionth. */
const closeTo = (values: readonly number[]) =>
  values.map((value) => expect.closeTo(value, 6 - Math.ceil(Math.log10(Math.max(1, Math.abs(value))))));

/**
 * The lid is moved 100 along x and half a unit up after its extrusion, so a placement lost on the
 * way would show in its bounds.
 */
const steps = [
  ...plateSteps,
  sketchStep("square", rectangle([0, 0], 4, 4), onXY(40)),
  extrudeStep("lid", "square", { distance: 2 }),
  { id: "up", name: "Up", kind: "move", suppressed: false, bodyId: "body:lid", dx: 100, dy: 0, dz: 0.5 },
];

// The first file after the library's start must be like the later ones.
it.each<[StepExportOptions, schema: string, unit: string]>([
  [{ unit: "in", schema: "AP203" }, "CONFIG_CONTROL_DESIGN", "'INCH'"],
  [{}, "AP242_MANAGED", "SI_UNIT(.MILLI.,.METRE.)"],
  [{ unit: "m", schema: "AP214" }, "AUTOMOTIVE_DESIGN", "SI_UNIT($,.METRE.)"],
])("writes a model with %j so that it reads back the same", async (options, schema, unit) => {
  const { bodies } = await session.evaluate(steps);
  const file = await session.exportStep(steps, undefined, options);
  const text = new TextDecoder().decode(file);
  expect(text).toContain(schema);
  expect(text).toContain(unit);
  // The expected numbers are the same for each unit, so the coordinates in the file have to fit
  // the unit it names. Decimals follow the size of a value: the lid's volume of 4 × 4 × 2 = 32 is
  // compared to 6 - 2 = 4 of them.
  expect(solidsInStep(file)).toEqual(bodies.map(({ volume, min, max }) => closeTo([volume, ...min, ...max])));
});

it("leaves nothing of one file in the next", () => {
  const files = [solid.cylinder(7, 3), solid.box([2, 3, 4]), solid.box([1, 1, 9])].map((shape) =>
    new TextDecoder().decode(withArena(() => writeStep(model, [{ id: "a", name: "Part", color: "", shape }], {}))),
  );
  // Solids left over from the files before would make this 1, 2, 3.
  expect(files.map((text) => text.match(/MANIFOLD_SOLID_BREP/gu)?.length)).toEqual([1, 1, 1]);
  expect(files.map((text) => text.includes("CYLINDRICAL_SURFACE"))).toEqual([true, false, false]);
});

it("keeps names and colours", async () => {
  // The first name has what a plain string in the file can't hold as it is: letters beyond ASCII,
  // quotes, a character of two code units, and text that looks like the format's own escape. In
  // stepText a backslash becomes 005C and the last character D83DDE00.
  const names = {
    "body:plate": "Gehäuse № 1 \\X2\\ 'oben' 😀",
    "body:lid": `A name that ${"is longer than a line of the file ".repeat(4)}`,
  };
  const file = await session.exportStep(steps, undefined, { names });
  expect(file.every((byte) => byte < 128)).toBe(true);
  const { roots } = readStepProductStructure(new TextDecoder().decode(file));
  // The long name ends in a space because of the repeat, and comes back without it.
  expect(roots).toMatchObject([{ name: names["body:plate"], color: "#B8BCC2" }, { name: names["body:lid"].trim() }]);
});

/** Such as "Table[Leg 1: Leg, Leg 2: Leg]". */
const outline = ({ name, children }: StepProductNode): string => {
  const parts = children.map(({ instanceName, node }) => `${instanceName}: ${outline(node)}`);
  return parts.length > 0 ? `${name}[${parts.join(", ")}]` : name;
};

/**
 * The sixteen numbers of a 4 × 4 matrix, column by column, so the move along x is the thirteenth.
 */
const shift = (x: number): readonly number[] => [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, 0, 0, 1];

/**
 * The tree holds the awkward cases: a body that isn't exported, a folder with nothing in it, and
 * the foot in two places. The structure expected below has no "Empty" folder and has the foot just
 * once, in "Leg", where it is named first.
 */
const table = {
  name: "Table",
  children: [
    { name: "Empty", children: [{ bodyId: "elsewhere" }, { name: "", children: [] }] },
    { name: "Leg", children: [{ bodyId: "b" }, { bodyId: "foot" }] },
    { bodyId: "foot" },
  ],
};

// In the second case no folder names the body "a", so it goes under the rootName.
it.each<[string, StepExportOptions, structure: readonly string[]]>([
  ["an assembly of their own", {}, ["Assembly[Pin a: Pin, Pin b: Pin]", "Foot"]],
  ["folders", { assembly: table, rootName: "Loose" }, ["Table[Leg: Leg[Pin b: Pin, Foot: Foot]]", "Loose[Pin a: Pin]"]],
])("writes copies of a part once, in %s", (_place, options, structure) => {
  const [pin, foot] = [solid.box([1, 2, 3]), solid.box([5, 5, 5], [0, 0, -5])];
  // The shape is already in its place, while the occurrence has the unmoved pin and the placement
  // apart. Both copies name the same definition, which is how they can become one part.
  const copy = (id: string, x: number): StepExportBody => ({
    id,
    name: `Pin ${id}`,
    color: "#FF0000",
    shape: solid.placed(pin, shift(x)),
    occurrence: { definition: "a", shape: pin, name: "Pin", placement: shift(x) },
  });
  const bodies = [{ id: "foot", name: "Foot", color: "red", shape: foot }, copy("a", 10), copy("b", 20)];
  const file = withArena(() => writeStep(model, bodies, options));
  expect(readStepProductStructure(new TextDecoder().decode(file)).roots.map(outline)).toEqual(structure);
  // The second number is the least x of the solid. The boxes start at x 0, so for the pins it
  // equals their shift.
  const places = solidsInStep(file).map(([volume, x = 0]) => ({ volume: Math.round(volume ?? 0), x }));
  // Sorted, since the order of the solids may differ with the structure.
  expect(places.toSorted((a, b) => a.x - b.x)).toEqual([
    { volume: 125, x: 0 },
    { volume: 6, x: 10 },
    { volume: 6, x: 20 },
  ]);
});

it("refuses an assembly without bodies", () => {
  // No folder of the assembly names this body, and there is no rootName to put it under.
  const body = { ...blank, shape: solid.box([1, 1, 1]) };
  const assembly = { name: "", children: [{ name: "", children: [] }] };
  expect(() => writeStep(model, [body], { assembly })).toThrow("Nothing to export");
});

/** Two pipes of one size, whose blend runs out to a point on either side. */
const teeSteps = [
  sketchStep("along", circles([0, 0, 13]), { kind: "plane", plane: "YZ", offset: -30 }),
  extrudeStep("run", "along", { distance: 60 }),
  sketchStep("upright", circles([0, 0, 13])),
  extrudeStep("branch", "upright", { distance: 35, operation: "join", targetBodyId: "body:run" }),
  {
    id: "crotch",
    name: "Crotch",
    kind: "fillet",
    suppressed: false,
    edges: [],
    rules: [{ kind: "concave", bodyId: "body:run" }],
    radius: 2,
  },
];

it("writes a blend that runs out to a point as a solid", async () => {
  const { bodies } = await session.evaluate(teeSteps);
  // A precision of -1 allows a difference of up to 5.
  const volume = expect.closeTo(bodies[0]?.volume ?? 0, -1);
  expect(judgeStep(await session.exportStep(teeSteps))).toEqual({ valid: true, solids: 1, volume });
});

it("writes an imported boss that touches the edge of its plate a hair beside the place as a solid", async () => {
  // The cylinder's axis is 2.5 from the side at x 0, as far as its radius, so it touches the
  // plate's top edge in the single point (0, 5, 1).
  const boss = solid.fuse(solid.box([9, 10, 1]), solid.cylinder(2.5, 6, [2.5, 5, 0]));
  const file = shareCorners(
    new TextDecoder().decode(withArena(() => writeStep(model, [{ ...blank, shape: boss }], {}))),
  );
  const shifted = file.replaceAll("(0.,5.,1.)", "(0.,5.00000000073,1.)");
  // Fails if the point is ever written in another way, as the test would then import an unshifted
  // file.
  expect(shifted).not.toBe(file);
  const imported = importOf("boss.step", new TextEncoder().encode(shifted));
  const { bodies } = await session.evaluate([imported]);
  // The plate has 9 × 10 × 1 = 90, and the cylinder adds the 5 of its height of 6 that stand above
  // it.
  const volume = expect.closeTo(90 + 5 * 2.5 ** 2 * Math.PI, 4);
  expect([bodies[0]?.valid, judgeStep(await session.exportStep([imported]))]).toEqual([
    true,
    { valid: true, solids: 1, volume },
  ]);
});

/** Its seam is 30° beside the x axis. */
const ball = solid.placed(solid.ball(2), [0.866, 0.5, 0, 0, -0.5, 0.866, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]);
/**
 * The volume cut off a ball of radius 2 by a plane, π h² (3r - h) / 3 with 3r = 6. A height of 1
 * gives 5π/3, about 5.24.
 */
const cap = (height: number) => (Math.PI * height ** 2 * (6 - height)) / 3;

// The boxes end at x 1, where the ball of radius 2 still sticks out by a cap of height 1. That
// opening spans 60° to either side of the x axis, so the seam at 30° runs into it. The window is
// open at x -1 too, hence two caps. About 700.73 and 138.96 should remain.
it.each([
  ["a pocket", solid.cut(solid.box([9, 9, 9], [-8, -4, -4]), ball), 729 - (32 / 3) * Math.PI + cap(1)],
  ["a window", solid.cut(solid.box([2, 9, 9], [-1, -4, -4]), ball), 162 - (32 / 3) * Math.PI + 2 * cap(1)],
])("writes %s whose opening lies in the seam of its ball as it is", (_name, shape, volume) => {
  expect(judgeStep(withArena(() => writeStep(model, [{ ...blank, shape }], {})))).toEqual({
    valid: true,
    solids: 1,
    volume: expect.closeTo(volume, 2),
  });
});

it("writes a rounded pocket whose rounding a hole from inside just cuts through", () => {
  const { oc, edgesOf } = model.context;
  const seat = solid.cut(solid.cylinder(14, 10), solid.cylinder(8, 5, [0, 0, 5]));
  // Takes the last edge of the list, so the test depends on the order in which edgesOf gives them.
  const rounded = filletOrChamferWithHistory(oc, "fillet", seat, edgesOf(seat).slice(-1), 1).shape;
  // The hole runs level with the pocket's floor at z 5 and has a radius of 1, so its top is at z
  // 6, just where a rounding of 1 from that floor ends.
  const shape = solid.cut(rounded, solid.cylinder(1, 20, [0, 0, 5], [1, 2, 0]));
  expect(judgeStep(withArena(() => writeStep(model, [{ ...blank, shape }], {})))).toMatchObject({ valid: true });
});

it.each([
  ["a model", (shape: TopoDS_Shape) => writeStep(model, [{ ...blank, shape }], {})],
  ["a shape", (shape: TopoDS_Shape) => writeStepShape(model.context.oc, shape)],
])("leaves the body as it was when it writes %s", (_what, write) => {
  const { oc, edgesOf } = model.context;
  // A fillet of 5 on a rim of radius 9 bends around a circle of radius 9 - 5 = 4, less than its
  // own 5, so its torus cuts through itself.
  const disc = solid.cylinder(9, 6);
  // The ring of this fillet has no hole, which the format can't hold.
  const { shape } = filletOrChamferWithHistory(oc, "fillet", disc, edgesOf(disc).slice(0, 1), 5);
  // The shape as text, taken before writing, because a change made in place would alter both sides
  // of a later comparison.
  const before = oc.BRepToolsWrapper.Write(shape);
  withArena(() => write(shape));
  expect(oc.BRepToolsWrapper.Write(shape)).toBe(before);
});

it("makes no file of a sound body that would be read back broken", () => {
  const { oc, edgesOf } = model.context;
  const disc = solid.cylinder(9, 6);
  const { shape } = filletOrChamferWithHistory(oc, "fillet", disc, edgesOf(disc).slice(0, 1), 2);
  // What is read seems to be open.
  const topologyOf = (read: TopoDS_Shape) => ({ ...model.context.topologyOf(read), edgeFaces: [] });
  const context = { ...model.context, topologyOf };
  // The false topology holds for the block as well, and the block comes first, yet the error has
  // to name the cap.
  const bodies = [
    { id: "block", name: "Block", color: "", shape: solid.box([1, 2, 3]) },
    { id: "cap", name: "Cap", color: "", shape },
  ];
  expect(() => writeStep({ ...model, context }, bodies, {})).toThrow(/^"Cap" would be damaged/u);
});

it("makes no file of a plain body that would be read back as another", () => {
  const shape = solid.box([1, 2, 3]);
  // What is read seems to lack a face.
  const describeShape = (read: TopoDS_Shape) => model.context.describeShape(read).slice(read.IsSame(shape) ? 0 : 1);
  // Only describeShape is replaced here. It tells the original by IsSame and gives that in full,
  // so the two descriptions differ by one entry.
  const context = { ...model.context, describeShape };
  const write = () => writeStep({ ...model, context }, [{ ...blank, name: "Block", shape }], {});
  expect(write).toThrow(/^"Block" would be damaged/u);
});
