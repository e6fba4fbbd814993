/*
 * Combines pairs of small solids and checks volume, faces, validity and warnings against figures
 * that mostly follow from the dimensions. Most cases go through `combined`, which puts both shapes
 * into a fresh model, runs `combine` on them and gathers what the tests look at. The shapes
 * themselves come from one library context that the whole suite shares. Cases that need fillets,
 * shells or turned bodies run feature steps first, and the last one checks the list of fuzzy
 * tolerances by itself.
 */
import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { CombineOperation } from "#kernel/model/kernel-context.ts";
import { evaluateFeature } from "#kernel/rebuild/evaluate-feature.ts";
import { GrowingModel, stepOf } from "#test/support/kernel/growing-model.ts";
import { addBlock, answerOrMessage, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { blockStep, primitiveStep, worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { combine } from "./combine.ts";
import { fuzzyTolerances } from "./fuzzy-boolean.ts";

const { oc } = emptyModel().context;
const solids = solidMaker(oc);
const { box, cylinder } = solids;

/** Combines two shapes, and counts the booleans that it takes. */
function combined(operation: CombineOperation, target: TopoDS_Shape, tool: TopoDS_Shape, isFromMesh = false) {
  // A model of its own for each call, so that the warnings returned stem from this one
  // combination.
  const model = emptyModel();
  const { context, warnings } = model;
  const [body, piece] = [addBlock(model, target), addBlock(model, tool, "body:tool")];
  // Has to come before `combine`, which looks both shapes up in this set. Marking the tool alone
  // is enough to mark the result.
  if (isFromMesh) context.meshDerivedShapes.add(piece.shape);
  let booleans = 0;
  // Counts how often one of the three classes is fetched from the library, not how often it is
  // constructed. Only code that takes `oc` from the copied context below is seen.
  const counting = new Proxy(context.oc, {
    get(library, name) {
      if (name === "BRepAlgoAPI_Fuse" || name === "BRepAlgoAPI_Cut" || name === "BRepAlgoAPI_Common") booleans += 1;
      return Reflect.get(library, name);
    },
  });
  combine({ ...context, oc: counting }, body, piece, operation, "step", new Map());
  // Read only now, since `combine` replaces the shape and the faces on the record; taken earlier,
  // they would still be those of the target.
  const { shape, faces } = body;
  return {
    faces,
    booleans,
    warnings,
    volume: context.volumeOf(shape),
    isValid: context.isSolidValid(shape),
    isFromMesh: context.meshDerivedShapes.has(shape),
  };
}

/** The end of a shaft, as when it was turned and turned back. */
function end(angle: number, y: number): TopoDS_Shape {
  const turn = new oc.gp_Trsf();
  // The axis goes through the origin and lies in the ground plane, so the shift grows with height:
  // at an angle of 1e-6 the upper end at z = 11 moves by about 1.1e-5 mm.
  turn.SetRotation(new oc.gp_Ax1(new oc.gp_Pnt(0, 0, 0), new oc.gp_Dir(1, y, 0)), angle);
  return new oc.BRepBuilderAPI_Transform(cylinder(5, 6, [0, 0, 5]), turn, true, false).Shape();
}

describe("shapes that lie almost on each other", () => {
  // Half of the target, π · 5² · 5. The tool reaches from z = 5 to 11, so a cut and an
  // intersection both leave this much, and a join gives a shaft of height 11, which is 2.2 halves.
  const half = Math.PI * 125;
  const invalid = "(the exact boolean gave an invalid solid on nearly coincident geometry)";
  const idle = "(the exact one removed nothing from faces lying on each other)";

  // The target's diagonal is √(10² + 10² + 10²) ≈ 17.3 mm. A millionth of it is raised to the
  // least tolerance of 0.0001, and a ten-thousandth gives the 0.0017 that the larger angle needs.
  it.each<[CombineOperation, angle: number, y: number, volume: number, warning: string]>([
    ["cut", 1e-6, 2, half, `The subtraction used a fuzzy tolerance of 0.0001 mm ${idle}`],
    ["join", 1e-6, 2, 2.2 * half, `The union used a fuzzy tolerance of 0.0001 mm ${invalid}`],
    ["intersect", 1e-6, 2, half, `The intersection used a fuzzy tolerance of 0.0001 mm ${invalid}`],
    ["cut", 3e-4, 0, half, `The subtraction used a fuzzy tolerance of 0.0017 mm ${idle}`],
  ])("are still %s at an angle of %d", (operation, angle, y, volume, warning) => {
    const result = combined(operation, cylinder(5, 10), end(angle, y));
    expect(result).toMatchObject({ isValid: true, warnings: [warning] });
    // A ratio makes the check independent of size; three digits allow it to be off by 0.0005.
    expect(result.volume / volume).toBeCloseTo(1, 3);
  });
});

const shifted = (shape: TopoDS_Shape, [x, y, z]: Vec3) => {
  const shift = new oc.gp_Trsf();
  shift.SetTranslation(new oc.gp_Vec(x, y, z));
  // The first flag copies the geometry, so the tiny shift goes into the surfaces themselves and
  // not just into a placement of the shape.
  return new oc.BRepBuilderAPI_Transform(shape, shift, true, false).Shape();
};

// The volumes are those of perfectly aligned shapes: a shaft of height 11, a cylinder of which 5
// mm remain, and a cylinder of height 20 with half a ball on it, whose ⅔ · π · 12³ equals 8 mm
// more of height.
it.each<[what: string, CombineOperation, () => TopoDS_Shape, () => TopoDS_Shape, volume: number]>([
  [
    "the end of a shaft",
    "join",
    () => cylinder(12, 10),
    () => shifted(cylinder(12, 6, [0, 0, 5]), [1.9924e-7, 6.2159e-6, -3.2479e-6]),
    Math.PI * 144 * 11,
  ],
  [
    "a plug",
    "cut",
    () => cylinder(8, 10),
    () => shifted(cylinder(8, 6, [0, 0, 5]), [-3.672e-7, -3.424e-6, -1.651e-6]),
    Math.PI * 64 * 5,
  ],
  [
    "a ball on a cylinder of its radius",
    "join",
    () => cylinder(12, 20),
    () => shifted(solids.ball(12, [0, 0, 20]), [7.619e-7, 6.88e-7, -1.798e-7]),
    Math.PI * 144 * (20 + 8),
  ],
])("finds out that a sound result with %s is wrong", (_what, operation, target, tool, volume) => {
  const result = combined(operation, target(), tool());
  expect(result.volume / volume).toBeCloseTo(1, 3);
  expect(result).toMatchObject({ isValid: true, warnings: [expect.stringContaining("gave a wrong solid")] });
});

// The face counts are those without the leftover. The cut cylinder has its side and two ends, the
// drilled block six faces and the wall of a hole that goes right through, and the two blocks
// become a single one of 24 × 20 × 5.
it.each<[what: string, CombineOperation, () => TopoDS_Shape, () => TopoDS_Shape, faces: number]>([
  ["skin round a cut", "cut", () => cylinder(13, 9), () => shifted(cylinder(13, 8, [0, 0, 4]), [-4e-6, 5e-6, 0]), 3],
  ["membrane in a hole", "cut", () => box([20, 20, 5]), () => cylinder(3, 9, [10, 10, 8e-6]), 7],
  ["ledge between two blocks", "join", () => box([20, 20, 5]), () => box([9, 20, 5 + 6e-6], [15, 0, 0]), 6],
])("leaves no hair-thin %s", (_what, operation, target, tool, faces) => {
  const result = combined(operation, target(), tool());
  expect(result.faces).toHaveLength(faces);
  expect(result).toMatchObject({ isValid: true, warnings: [expect.stringContaining("left faces thinner")] });
});

// With radius 10 at half the height of 20, the cylinder touches the top and the ground along
// lines. Only its 20 mm beyond the block's side at y = 30 add volume, and no warning may appear.
it("joins a cylinder that touches a face of the block from inside", () => {
  const result = combined("join", box([40, 30, 20]), cylinder(10, 30, [20, 20, 10], [0, 1, 0]));
  expect(result).toMatchObject({ isValid: true, warnings: [] });
  expect(result.volume).toBeCloseTo(24_000 + Math.PI * 100 * 20, 6);
});

it("drills a tapered cup whose rim is rounded inside and out, so that its two faces lie on one ring", async () => {
  const cup = new GrowingModel(sketchStep("ground", circles([0, 0, 30])), extrudeStep("cup", "ground", { taper: 5 }));
  const { state, context } = cup;
  const ground = cup.face("cup", "cup:start");
  await evaluateFeature(
    stepOf("shell", "walls", { bodyId: "body:cup", faces: [ground], thickness: 2 }),
    state,
    context,
  );
  // The face is looked up again, because the shell has changed the body since `ground` was taken.
  const rules = [{ kind: "faceEdges", face: cup.face("cup", "cup:start") }];
  await evaluateFeature(stepOf("fillet", "lip", { edges: [], rules, radius: 1 }), state, context);
  const result = combined("cut", cup.body("cup").shape, cylinder(2, 40, [0, 0, 5], [1, 0, 0]));
  expect(result.isValid).toBe(true);
  // The drill starts on the axis and so passes the wall once: about 2 mm of wall times π · 2². The
  // cup's own record still holds the body before the cut, as `combined` works on a record of its
  // own. The precision of 0 leaves room for the taper and the curvature.
  expect(cup.volume("cup") - result.volume).toBeCloseTo(2 * 4 * Math.PI, 0);
});

/** A ring that lies on the ground. */
function ring(radius: number, tube: number): TopoDS_Shape {
  // The centre is as high as the tube is thick in radius, so the circle just touches z = 0, and
  // the turned ring touches the ground along a circle.
  const circle = new oc.gp_Circ(new oc.gp_Ax2(new oc.gp_Pnt(radius, 0, tube), new oc.gp_Dir(0, 1, 0)), tube);
  const wire = new oc.BRepBuilderAPI_MakeWire(new oc.BRepBuilderAPI_MakeEdge(circle).Edge()).Wire();
  const upwards = new oc.gp_Ax1(new oc.gp_Pnt(0, 0, 0), new oc.gp_Dir(0, 0, 1));
  return new oc.BRepPrimAPI_MakeRevol(new oc.BRepBuilderAPI_MakeFace(wire, true).Face(), upwards, true).Shape();
}

/**
 * Half its width, 14.25, is less than the ring's outer radius of 11 + 4 = 15, so the ring sticks
 * out at two sides; in the other direction 16.5 covers it.
 */
const block = () => box([28.5, 33, 25], [-14.25, -16.5, 0]);

// The first two volumes differ by 3474.10, which is the ring's whole volume, 2π² · 11 · 4². The
// ball's lowest point, (0, -10, 0), lies on the lower rim of the cylinder.
it.each<[what: string, CombineOperation, () => TopoDS_Shape, () => TopoDS_Shape, volume: number]>([
  ["a block on whose ground a ring lies", "join", block, () => ring(11, 4), 23_538.95],
  ["a block out of whose ground a ring is cut", "cut", block, () => ring(11, 4), 20_064.85],
  ["a ball that touches a rim", "join", () => cylinder(10, 5), () => solids.ball(15, [0, -10, 15]), 15_288.23],
])("keeps %s, which the library loses", (_what, operation, target, tool, volume) => {
  const result = combined(operation, target(), tool());
  expect(result).toMatchObject({
    isValid: true,
    warnings: [expect.stringContaining("moved the second body by 0.0001 mm")],
  });
  expect(result.volume / volume).toBeCloseTo(1, 5);
});

it("leaves no hair-thin ring in the top of a block that another one touches from inside", () => {
  const result = combined("join", block(), shifted(ring(11, 4), [0, 0, 17]));
  expect(result).toMatchObject({ isValid: true, warnings: [expect.stringContaining("moved the second body")] });
  // Six faces of the block and one bulge of the ring on each of the two sides that it passes.
  expect(result.faces).toHaveLength(8);
});

it("keeps the top of a block in which a slanted hole touches a side", async () => {
  const session = await openKernelSession();
  const ridge = { operation: "join", targetBodyId: "body:block", distance: 55 } as const;
  const steps: readonly FeatureRecord[] = [
    blockStep("block", [-34, -27, 0], [35, 28, 24]),
    sketchStep("end", circles([3, 24, 9]), { kind: "plane", plane: "XZ", offset: -27 }),
    extrudeStep("ridge", "end", ridge),
  ];
  // A first evaluation serves only to find the edge to be rounded. The ridge runs from y = -27 to
  // 28, so the condition on the midpoint picks the circle at its far end.
  const rim = (await session.evaluate(steps)).bodies[0]?.edges.find(
    ({ curve, midpoint }) => curve === "circle" && midpoint[1] > 27,
  );
  // The pin reaches y = 24 + 4 = 28, the block's side. Turning it about an axis along Y leaves
  // that as it is, so the slanted hole still touches the side.
  const { bodies } = await session.evaluate([
    ...steps,
    stepOf("fillet", "round", { edges: [{ bodyId: "body:block", key: rim?.key, signature: rim }], radius: 2 }),
    primitiveStep("pin", "cylinder", { center: [-28, 24, 0], radius: 4, height: 10 }),
    stepOf("rotateAxis", "tilt", { bodyIds: ["body:pin"], axis: worldAxis("Y", [35, -27, 24]), angle: 12.5 }),
    stepOf("boolean", "hole", { operation: "subtract", targetBodyId: "body:block", toolBodyIds: ["body:pin"] }),
  ]);
  // The single entry also demands that the pin is used up and the block stays in one piece.
  expect(bodies.map(({ mesh }) => isClosedMesh(mesh))).toEqual([true]);
});

/** Through the top of a block of 30 × 20 × 10 and a turned square at its foot, which sticks out of it. */
function twistedFunnel(): TopoDS_Shape {
  const outline = (corners: readonly Vec3[]) => {
    const wire = new oc.BRepBuilderAPI_MakeWire();
    const points = corners.map((corner) => new oc.gp_Pnt(...corner));
    for (const [index, point] of points.entries()) {
      // The remainder leads from the last corner back to the first, which closes the outline.
      wire.Add(new oc.BRepBuilderAPI_MakeEdge(point, points[(index + 1) % 4] ?? point).Edge());
    }
    return wire.Wire();
  };
  const loft = new oc.BRepOffsetAPI_ThruSections(true, true, 1e-6);
  // Gives (0, 0), (30, 0), (30, 20) and (0, 20) at z = 10, exactly the top corners of the block
  // that it is combined with.
  loft.AddWire(outline([0, 1, 2, 3].map((side) => [side % 3 ? 30 : 0, side > 1 ? 20 : 0, 10])));
  // Steps of 90° in the same sense as the corners above, so that each side of the foot belongs to
  // one side of the top. Three of the four corners land outside the block, such as 35° at about
  // (31.5, 18).
  const foot = [215, 305, 35, 125].map((degrees) => (degrees * Math.PI) / 180);
  loft.AddWire(outline(foot.map((angle) => [20 + 14 * Math.cos(angle), 10 + 14 * Math.sin(angle), 0])));
  loft.Build();
  return loft.Shape();
}

it.each<[CombineOperation, string]>([
  ["join", "The union moved the second body"],
  ["cut", "The subtraction may be wrong"],
])("tells of a doubtful %s with a shape that shares the edges of a face", (operation, warning) => {
  expect(combined(operation, box([30, 20, 10]), twistedFunnel()).warnings).toEqual([expect.stringContaining(warning)]);
});

/**
 * An L with an area of 30 · 10 + 10 · 20 = 500, so a volume of 10,000. The tools at (20, 20) lie
 * within its bounding box but outside the solid.
 */
const corner = () =>
  solids.prism(
    [
      [0, 0],
      [30, 0],
      [30, 10],
      [10, 10],
      [10, 30],
      [0, 30],
    ],
    20,
  );

describe("a single boolean", () => {
  // A count of one shows that an undoubtful result is neither tried again nor checked by further
  // booleans.
  it.each<[what: string, CombineOperation, () => TopoDS_Shape, volume: number]>([
    ["joins shapes that share a face", "join", () => box([10, 10, 20], [30, 0, 0]), 12_000],
    ["cuts nothing where the tool only touches", "cut", () => box([10, 10, 20], [10, 10, 0]), 10_000],
    ["cuts nothing where the tool keeps away", "cut", () => cylinder(4, 30, [20, 20, -5]), 10_000],
    ["leaves nothing of shapes that keep apart", "intersect", () => cylinder(4, 30, [20, 20, -5]), 0],
  ])("%s", (_what, operation, tool, volume) => {
    const result = combined(operation, corner(), tool());
    expect(result).toMatchObject({ booleans: 1, warnings: [] });
    expect(result.volume).toBeCloseTo(volume, 6);
  });

  it("tells that a cut leaves nothing", () => {
    // The tool reaches from -5 to 35 on each axis and swallows the body, so the result has no
    // faces and `combine` throws.
    const message = 'Cut: nothing of "Block" would remain; make the cut smaller or delete the body instead';
    expect(answerOrMessage(() => combined("cut", corner(), box([40, 40, 40], [-5, -5, -5])))).toBe(message);
  });
});

it("measures no edge again that it leaves as it was", () => {
  const model = emptyModel();
  const { topologyOf } = model.context;
  const [body, ball] = [addBlock(model, box([30, 20, 10])), addBlock(model, solids.ball(3, [0, 0, 0]), "body:ball")];
  // Has to be taken before the cut, which puts another shape into `body`. The comparison goes by
  // object identity: the ball at a corner shortens three of the twelve edges, and the other nine
  // must be the very same records.
  const before = topologyOf(body.shape).edgeGeoms;
  combine(model.context, body, ball, "cut", "step", new Map());
  expect(topologyOf(body.shape).edgeGeoms.filter((edge) => before.includes(edge))).toHaveLength(9);
});

it("names the faces of both, and hands the origin in a mesh on", () => {
  const result = combined("cut", box([20, 20, 20]), box([10, 30, 30], [15, -5, 10]), true);
  expect(result).toMatchObject({ isFromMesh: true, isValid: true });
  // The tool's left side and its bottom look inwards now.
  expect(result.faces.map(({ key }) => key).toSorted()).toEqual(
    ["back", "bottom#1", "bottom#2", "front", "left#1", "left#2", "right", "top"].toSorted(),
  );
});

// For 2 mm the products 2e-6 and 2e-5 are both raised to 1e-4 and count once, 2e-4 stays, and 1e-3
// is added since all are below it. For 500 mm the last product, 0.05, is held down to 0.01.
it.each([
  [2, [1e-4, 2e-4, 1e-3]],
  [5, [1e-4, 5e-4, 1e-3]],
  [500, [5e-4, 5e-3, 1e-2]],
])("tries shapes of %d mm at sensible tolerances", (diagonal, tolerances) => {
  // Rounding takes away the noise of floating-point products, which an exact comparison would trip
  // over.
  expect(fuzzyTolerances(diagonal).map((value) => Number(value.toPrecision(6)))).toEqual(tolerances);
});
