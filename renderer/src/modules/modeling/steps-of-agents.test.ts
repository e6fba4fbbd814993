/** Whoever makes a step, a person with a tool or an agent that says only what it wants, it is the same record. */
import { expect, it } from "vitest";

import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { apiFeatureKindSchemas } from "#store/api/api-registry.ts";
import type { RegisteredTool } from "#store/tools/active-tool.ts";
import { profilesFromSelection, selectedEdgeRefs, selectedFaceRefs } from "#store/tools/selected-references.ts";
import { getTool } from "#store/tools/tool-registry.ts";
import { edgeNear, faceNear } from "#test/support/kernel/nearest-item.ts";
import { polyline, square } from "#test/support/kernel/profile-steps.ts";
import { startTool, stepOfAgent, type RunningTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { circles, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { startBoolean } from "./boolean/state.ts";
import { startBlend } from "./edge-blend/state.ts";
import { startExtrude, withDistance, withExtrudeOptions, type ExtrudeTool } from "./extrude/state.ts";
import { startMove } from "./move/start.ts";
import { withCopy, withDelta, type MoveTool } from "./move/state.ts";
import { startShell } from "./shell/state.ts";

/**
 * Planes for sketches that stand upright; the offset is 0 unless given.
 */
const on = (plane: "XZ" | "YZ", offset = 0) => ({ kind: "plane", plane, offset }) as const;

/**
 * Built once, on load, because the table of uses below runs its tools while the module loads. The
 * requests depend on these sizes. The plate spans 0 to 20, 20 to 30 and 0 to 4, so its middle is
 * [10, 25, 2], the origin of the rotation; the cube's middle, [33, 23, 3], is the pivot of the
 * moved copy. The "pad" sketch lies at height 4, on top of the plate, which is why its extrude is
 * a join, whereas "low" is clear of the bodies.
 */
const model = await showModel(
  blockStep("plate", [0, 20, 0], [20, 30, 4]),
  blockStep("cube", [30, 20, 0], [36, 26, 6]),
  primitiveStep("pin", "cylinder", { center: [50, 20, 0], radius: 2, height: 10 }),
  sketchStep("ring", rectangle([5, 10], 4, 2), on("XZ")),
  sketchStep("path", polyline([0, 0], [0, -10], [10, -10])),
  sketchStep("across", square(2), on("XZ")),
  sketchStep("low", square(10, -30)),
  sketchStep("high", square(4, -30), onXY(12)),
  sketchStep("dot", circles([5, 25, 2]), onXY(9)),
  sketchStep("pad", circles([15, 25, 2]), onXY(4)),
);
/**
 * The evaluation and the steps behind it, handed straight to the start functions that need no
 * running tool.
 */
const { result, steps } = model;

/**
 * A body's id is its step's name behind "body:". This item, like the two below, is in the form of
 * a selection, which tools take; requests have a form of their own.
 */
const body = (name: string) => ({ kind: "body", bodyId: `body:${name}` }) as const;
/**
 * Names no region, so it stands for the sketch as a whole.
 */
const sketch = (featureId: string) => ({ kind: "sketchProfile", featureId }) as const;
const curve = (featureId: string, entityId: string) => ({ kind: "sketchCurve", featureId, entityId }) as const;
/**
 * Starts a tool with the items selected in the order given, as a user would before opening it.
 */
const start = (kind: string, ...selection: readonly SelectionItem[]) => startTool(model, kind, ...selection);
/**
 * Kept as selection items; requests borrow their `bodyId`.
 */
const [plate, cube] = [body("plate"), body("cube")];
/**
 * The points are the middles of the faces meant: the plate's top at height 4, its side at y 20 and
 * the cube's underside at height 0. Change a block's size and these must move with it.
 */
const [plateTop, plateFront, cubeBottom] = [
  faceNear(model, 10, 25, 4),
  faceNear(model, 10, 20, 2),
  faceNear(model, 33, 23, 0),
];
/**
 * The edge is where the plate's top and its y 20 side meet. The pin's point lies on its axis, 2 mm
 * inside the round surface.
 */
const [plateEdge, pinSide] = [edgeNear(model, 10, 20, 4), faceNear(model, 50, 20, 5)];
/**
 * Spread with another `axis` to get Z, or with an `origin` for the rotation.
 */
const X = { kind: "world", axis: "X" };
/**
 * A reference as an agent writes it: a body and a selector. Despite its name it serves for edges
 * too, as in the fillet and the chamfer.
 */
const face = (bodyId: string, select: string) => ({ bodyId: `body:${bodyId}`, select });
/**
 * The request's counterpart of `sketch`: the same id, but in the `kind` that a stored step uses.
 */
const profile = (featureId: string) => ({ kind: "sketch", featureId });

/**
 * `made` may be empty because a tool can refuse to start; such a use is left for its test to
 * report, so that the rest of the table still loads.
 */
type Use = readonly [what: string, made: FeatureRecord | null | undefined, request: object];
const by = (tool: RunningTool): FeatureRecord | null => tool.step;

/** What a tool that isn't made of a draft adds to the History. */
function committed(tool: RegisteredTool | null): FeatureRecord | undefined {
  // Stands in for the document: what the tool commits is collected here, and nothing is stored.
  const added: FeatureRecord[] = [];
  if (tool) {
    getTool(tool.kind)?.commit(tool, {
      features: [],
      // The fixed id and name are those the comparison expects, so records from different tools
      // can be set side by side.
      identify: () => ({ id: "made", name: "Made" }),
      // One step or several, both ways of committing end in the same list.
      commitFeature: (step) => added.push(step),
      commitFeatures: (all) => added.push(...all),
      update: () => {},
    });
  }
  // Undefined when the tool is null or commits nothing. Of several steps, the first is compared.
  return added[0];
}
/**
 * Sets the distance first and applies `change` after it, so the tapered case works on a tool that
 * already has its 5 mm. Without `change` the tool passes through untouched.
 */
const extruded = (item: SelectionItem, distance: number, change = (tool: ExtrudeTool): ExtrudeTool => tool) => {
  const [first] = profilesFromSelection({ selection: [item], evaluation: result, features: steps });
  return committed(first ? change(withDistance(startExtrude(first, steps, result), distance, result)) : null);
};
/**
 * The blend and shell starts take references, not selection items, so these are resolved
 * beforehand.
 */
const edges = selectedEdgeRefs({ selection: [plateEdge], evaluation: result });
const faces = selectedFaceRefs({ selection: [plateTop], evaluation: result });
/**
 * A move that couldn't start stays null, and `change` is not called.
 */
const moved = (tool: MoveTool | null, change: (tool: MoveTool) => MoveTool) => committed(tool && change(tool));
/**
 * Matches `dz: 5` in the requests; x and y stay 0 and are left out there.
 */
const upwards = (tool: MoveTool): MoveTool => withDelta(tool, [0, 0, 5]);

// prettier-ignore
const USES: readonly Use[] = [
  ["an extrude to a new body", extruded(sketch("low"), 5), { profile: profile("low"), distance: 5 }],
  ["an extrude out of a face", extruded(sketch("pad"), 5), { profile: profile("pad"), distance: 5, operation: "join", targetBodyId: plate.bodyId }],
  ["a tapered extrude through all", extruded(sketch("low"), 5, (tool) => withExtrudeOptions(tool, { extent: "throughAll", taper: 2 })), { profile: profile("low"), distance: 5, extent: { kind: "throughAll" }, taper: 2, startOffset: 0 }],
  ["a fillet", committed(startBlend("fillet", edges)), { edges: [face("plate", ">Z and <Y and %LINE")], radius: 1 }],
  ["a chamfer", committed(startBlend("chamfer", edges)), { edges: [face("plate", ">Z and <Y and %LINE")], distance: 1 }],
  ["a shell", committed(startShell(faces)), { faces: [face("plate", "+Z")], thickness: 1 }],
  ["a union", committed(startBoolean("union", [plate.bodyId, cube.bodyId])), { operation: "union", targetBodyId: plate.bodyId, toolBodyIds: [cube.bodyId] }],
  ["a move", moved(startMove([cube.bodyId], result), upwards), { bodyId: cube.bodyId, dz: 5 }],
  ["a moved copy", moved(startMove([cube.bodyId], result), (tool) => withCopy(upwards(tool), true)), { bodyId: cube.bodyId, dz: 5, pivot: [33, 23, 3], copy: true }],
  ["a revolve", by(start("revolve", sketch("ring"))), { profile: profile("ring"), axis: { kind: "world", axis: "Z" } }],
  ["a helix", by(start("revolve", sketch("ring")).choose("Revolve path", "Helix")), { profile: profile("ring"), axis: { kind: "world", axis: "Z" }, helix: { pitch: 3, turns: 3, leftHanded: false } }],
  ["a sweep", by(start("sweep", sketch("across"), curve("path", "line0"))), { profile: profile("across"), path: { kind: "sketchCurves", featureId: "path", curves: ["line0"] } }],
  ["a loft", by(start("loft", sketch("low"), sketch("high"))), { profiles: [profile("low"), profile("high")] }],
  ["a mirror", by(start("mirror", plate).type("Mirror plane offset", 0)), { bodyIds: [plate.bodyId] }],
  ["a mirror across a face", by(start("mirror", cube, plateFront)), { bodyIds: [cube.bodyId], plane: { kind: "face", face: face("plate", "-Y") } }],
  ["a pattern in a row", by(start("pattern", cube)), { bodyIds: [cube.bodyId], pattern: { kind: "linear", direction: X, count: 3, spacing: 11, spacingMode: "spacing" } }],
  ["a pattern round an axis", by(start("pattern", cube).choose("Pattern type", "Circular")), { bodyIds: [cube.bodyId], pattern: { kind: "circular", axis: { ...X, axis: "Z" }, count: 3, angle: 360, angleMode: "total", uniform: false } }],
  ["a split", by(start("split", plate).choose("Split plane", "XY").type("Split plane offset", 1)), { bodyId: plate.bodyId, plane: { kind: "plane", plane: "XY", offset: 1 } }],
  ["a split with a cylinder", by(start("split", plate, pinSide)), { bodyId: plate.bodyId, plane: { kind: "plane", plane: "YZ", offset: 10 }, surface: face("pin", "%CYLINDER") }],
  ["a rotation", by(start("rotateAxis", plate).choose("Rotation axis", "X")), { bodyIds: [plate.bodyId], axis: { ...X, origin: [10, 25, 2] }, angle: 90 }],
  ["an alignment", by(start("align", cubeBottom, plateTop)), { face: face("cube", "-Z"), target: face("plate", "+Z") }],
  ["a countersunk hole", by(start("hole", plateTop).choose("Hole type", "Countersink")), { face: face("plate", "+Z"), placements: [{ kind: "point", u: 10, v: 25 }], diameter: 3.4, holeType: "countersink", countersinkDiameter: 6.3, countersinkAngle: 90, preset: "M3 clearance (normal)" }],
  ["an embossed profile", by(start("emboss", sketch("dot"), plateTop)), { profile: profile("dot"), face: face("plate", "+Z"), depth: 1 }],
  ["a drafted face", by(start("draft", plateFront)), { faces: [face("plate", "-Y")], neutral: { kind: "plane", plane: "XY" }, angle: 3 }],
  ["a rib", by(start("rib", { kind: "feature", featureId: "path" }, plate)), { sketchId: "path", entityIds: ["line0", "line1"], thickness: 2, targetBodyId: plate.bodyId }],
  ["a thickened face", by(start("thicken", plateTop)), { source: { kind: "faces", faces: [face("plate", "+Z")] }, thickness: 2 }],
  ["a scaled body", by(start("scale", plate).choose("Scale centre", "Origin")), { bodyIds: [plate.bodyId] }],
  ["a body moved between points", by(start("translate", plate).click(plateTop, cubeBottom)), { bodyIds: [plate.bodyId], from: [10, 25, 4], to: [33, 23, 0] }],
  ["a box", by(start("primitive")), { shape: "box", width: 20, depth: 20, height: 20 }],
  ["a projection", by(start("projectEdges", sketch("dot"), plateTop)), { source: profile("dot"), faces: [face("plate", "+Z")] }],
];

/** What the published schema says of every parameter that may be left out. */
function defaultsOf(schema: unknown): Record<string, unknown> {
  // A kind without a readable schema has no defaults, which makes the second comparison below
  // repeat the first.
  const properties = isRecord(schema) && isRecord(schema.properties) ? schema.properties : {};
  // Tests against undefined, so defaults of 0 or false count too. For a sweep this yields, among
  // others, `twist` 0 and `scale` 1, but no `corner`, which has no default.
  return Object.fromEntries(
    Object.entries(properties).flatMap(([name, property]) =>
      isRecord(property) && property.default !== undefined ? [[name, property.default]] : [],
    ),
  );
}

// Compares each use twice: with the short request, then with the defaults written out.
it.each(USES)("%s", (_, made, request) => {
  const { kind = "" } = made ?? {};
  // Draft tools give their steps other ids and names, so both are overwritten. Rounding both sides
  // keeps tiny differences in computed coordinates from failing a test.
  const byTool = rounded({ ...made, id: "made", name: "Made" });
  // `toEqual` passes over fields that are undefined, so a field left out equals one set to
  // undefined.
  expect(rounded(stepOfAgent(model, kind, request))).toEqual(byTool);
  // The request is spread last and wins over the defaults. Saying a default aloud must not change
  // the record: a sweep with `twist` 0 has to equal one that doesn't mention it.
  const spelledOut = { ...defaultsOf(apiFeatureKindSchemas()[kind]?.params), ...request };
  expect(rounded(stepOfAgent(model, kind, spelledOut))).toEqual(byTool);
});

// Both signs are tried because the request gives nothing but profile and distance. Whatever else
// the tool derives from the direction, the agent's step must derive as well.
it.each([5, -2])("an extrude of a face by %i", (distance) => {
  const request = { profile: { kind: "face", face: face("plate", "+Z") }, distance };
  // The step comes from `committed`, so it already has the expected id and name.
  expect(stepOfAgent(model, "extrude", request)).toEqual(extruded(plateTop, distance));
});
