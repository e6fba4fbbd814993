/** An agent whose work needs every method of the API, each with parameters that make sense. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";

import { greyPng } from "../support/files/grey-png.ts";
import { lacksJudge } from "../support/judges/judges.mjs";
import { serveCatalogue } from "../support/program/catalogue-server.ts";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "../support/program/headless-program.ts";
import { CHOICE, installOrca } from "../support/slicers/installed-orca.ts";
import { square } from "../support/values/reliefs.ts";

vi.setConfig({ testTimeout: 300_000, hookTimeout: 300_000 });

type Request = readonly [method: string, params?: object];

/**
 * Set in `beforeAll` and shared by the tests. The last test puts a second client in place of the
 * first, so helpers must read `client` at the time of the call.
 */
let build: HeadlessBuild;
let client: HeadlessClient;
const folder = mkdtempSync(join(tmpdir(), "korvath-methods-"));
/** `assistant.attachment` reads the pictures of a message in the window's chat, which nobody has sent here. */
const called = new Set(["assistant.attachment"]);

/**
 * Notes the method for the tally at the end of the last test, then turns a refusal into an error
 * that names the request. `Object()` makes an empty object of null or undefined, since `in` would
 * throw on those.
 */
async function ask(method: string, params: object = {}) {
  called.add(method);
  const answer = Object(await client.ask(method, params));
  if ("code" in answer) throw new Error(`${method} ${JSON.stringify(params)}: ${answer.code}, ${answer.message}`);
  return answer;
}

/**
 * Sends the requests strictly in the order given and stops at the first refusal, so a list can
 * create, use and delete the same thing.
 */
async function askAll(...requests: readonly Request[]): Promise<void> {
  // oxlint-disable-next-line no-await-in-loop -- each may need the one before
  for (const [method, params] of requests) await ask(method, params);
}

const plane = (offset = 0) => ({ kind: "plane", plane: "XY", offset });

async function solid(params: object): Promise<string> {
  const { createdBodyIds } = await ask("feature.create", { kind: "primitive", params });
  return createdBodyIds[0];
}
const box = (name: string, height: number, offset = 0) =>
  solid({ shape: "box", width: 60, depth: 40, height, plane: plane(offset), resultBodyName: name });

/**
 * Points at the bore of a generated gear by the face's key, which starts with the id of the
 * feature that made it. The gears' joints take their axis from it.
 */
const bore = (bodyId: string, featureId: string) => ({
  kind: "face",
  face: { bodyId, key: `${featureId}:bore` },
});

beforeAll(() => {
  build = buildHeadless();
  client = new HeadlessClient(build.program, [], folder);
});
// The program is ended before the build and the folder it was started with are removed.
afterAll(async () => {
  await client.end();
  build.remove();
  rmSync(folder, { recursive: true });
});

test("looks round", async () => {
  // Asked ahead of the list, because `skills.read` needs an id that exists.
  const { skills } = await ask("skills.list");
  await askAll(
    ["api.describe", { filter: "sketch" }],
    ["interop.formats"],
    ["print.processes"],
    ["checks.kinds"],
    ["materials.list", { search: "brass" }],
    ["thread.sizes", { family: "metric" }],
    ["library.list"],
    ["sketch.fonts"],
    ["commands.list", { group: "sketch" }],
    ["commands.search", { query: "fillet" }],
    ["skills.read", { id: skills[0].id }],
    ["lease.acquire", { label: "Test" }],
    ["lease.get"],
    ["lease.release"],
  );
});

test("draws", async () => {
  await ask("project.new", { name: "Drawing" });
  const bodyId = await box("Plate", 10);
  const { featureId } = await ask("feature.create", { kind: "sketch", params: { plane: plane() } });
  const draw = (method: string, params: object) => ask(`sketch.${method}`, { featureId, ...params });
  // These two segments become `l1` and `l2`, which later calls use by name, so this has to stay
  // the first polyline. Automatic constraints are off because the right angle at [20, 0] is
  // constrained by hand further down.
  await draw("addPolyline", {
    points: [
      [0, 0],
      [20, 0],
      [20, 10],
    ],
    autoConstrain: false,
  });
  // A quarter circle of radius 5, from [55, 0] to [50, 5]. It is the `a1` that the pattern
  // repeats.
  await draw("addArc", { center: [50, 0], start: [55, 0], end: [50, 5] });
  const curve = [
    [0, 30],
    [10, 40],
    [20, 30],
  ];
  const { entityId: spline } = await draw("addSpline", { points: curve });
  const { entityId: ellipse } = await draw("addEllipse", { center: [50, 40], majorRadius: 8, minorRadius: 4 });
  await draw("addSlot", { start: [0, 60], end: [20, 60], width: 6 });
  await draw("addPolygon", { center: [50, 60], radius: 6, sides: 5 });
  await draw("addText", { text: "A", position: [0, 80], height: 10 });
  await draw("addProfile", { profile: { kind: "circle", cx: 50, cy: 80, radius: 5 } });
  await draw("addConstraint", { kind: "perpendicular", refs: ["l1", "l2"] });
  // The value is the length `l1` already has, from [0, 0] to [20, 0], and only the next call
  // changes it to 24. The name in the answer is good until the rename, after which the dimension
  // is `base`.
  const { name } = await draw("addDimension", { kind: "distance", refs: ["l1"], value: 20 });
  await draw("setDimension", { dimension: name, value: 24 });
  await draw("renameDimension", { dimension: name, name: "base" });
  await draw("setReference", { dimension: "base" });
  await draw("mirror", { ids: [spline], axis: "l1" });
  await draw("offset", { ids: [ellipse], distance: 2 });
  const { patternId } = await draw("pattern", { ids: ["a1"], count: 3, direction: [1, 0], spacing: 20 });
  await draw("editPattern", { patternId, count: 4 });
  await draw("disconnect", { ids: ["p2"] });
  // Comes after the offset, which needs the ellipse as its source.
  await draw("deleteItems", { ids: [ellipse] });
  await draw("addPolyline", {
    points: [
      [0, 90],
      [9, 90],
      [9, 99],
    ],
  });
  const [{ entities }] = await ask("sketches.list", { featureId });
  // The corner is found by its exact coordinates, so nothing between drawing it and this line may
  // move it. Both of its sides are 9 long, which leaves room for rounding by 2.
  const corner = entities.find(({ x, y }: Readonly<Record<string, unknown>>) => x === 9 && y === 90);
  await draw("roundCorner", { point: corner.id, size: 2 });
  // The selector picks one edge of the plate: parallel to X, furthest along Y and on top. The ids
  // of the projected copy are what gets unlinked.
  const { entityIds } = await draw("project", { edge: { bodyId, select: "|X and >Y and >Z" } });
  await draw("unlinkProjection", { ids: entityIds });
});

test("models, measures and changes its mind", async () => {
  await ask("project.new", { name: "Model" });
  const bodyId = await box("Plate", 10);
  // The rod starts at 10.2 over a plate 10 high, which leaves a gap of 0.2 for
  // `measure.clearance`.
  const rodId = await solid({ shape: "cylinder", radius: 5, height: 30, plane: plane(10.2), resultBodyName: "Rod" });
  const top = { bodyId, select: "+Z" };
  const topFace = { kind: "face", face: top };
  await askAll(
    ["document.get"],
    ["features.list"],
    ["bodies.list"],
    ["body.get", { bodyId }],
    ["faces.list", { bodyId }],
    ["edges.list", { bodyId }],
    ["datums.list"],
    ["select.query", { of: "faces", where: { type: "plane" } }],
    ["selection.set", { items: [{ kind: "body", bodyId }] }],
    ["selection.get"],
    ["commands.adaptive"],
    ["measure.get", { items: [topFace] }],
    ["measure.distance", { a: topFace, b: { kind: "point", point: [0, 0, 50] } }],
    ["measure.angle", { a: topFace, b: { kind: "face", face: { bodyId, select: "+X" } } }],
    ["measure.area", { faces: [top] }],
    ["measure.volume"],
    ["measure.clearance", { a: bodyId, b: rodId }],
    ["snap.candidates", { face: top }],
    ["body.copyUnlinked", { bodyId, dy: 100 }],
  );
  // No feature uses this parameter, so it can be edited, swept and deleted without touching the
  // model.
  const { parameter } = await ask("parameter.create", { name: "spare", value: 1 });
  const parameterId = parameter.id;
  const { check } = await ask("checks.add", { kind: "wallThickness", params: { min: 1 } });
  await ask("transaction.begin", { label: "Round" });
  const corners = { edges: [{ bodyId, select: "|Z" }], radius: 4 };
  // The fillet is made inside the transaction, yet its id is known before the commit and still
  // names it afterwards.
  const { featureId } = await ask("feature.create", { kind: "fillet", params: corners });
  // The order matters: undo and redo act on the suppression just before them, the delete ends the
  // use of the fillet, and the project is saved before the same path is opened.
  await askAll(
    ["transaction.preview"],
    ["transaction.commit"],
    ["feature.get", { featureId }],
    ["feature.edit", { featureId, params: { radius: 3 } }],
    ["feature.rename", { featureId, name: "Corners" }],
    ["feature.suppress", { featureId, suppressed: true }],
    ["history.undo"],
    ["history.redo"],
    ["feature.delete", { featureId }],
    ["transaction.begin"],
    ["transaction.cancel"],
    ["parameters.list"],
    ["parameter.edit", { parameterId, value: 2 }],
    ["parameters.sweep", { parameters: [{ parameterId, values: [1, 3] }] }],
    ["parameter.delete", { parameterId }],
    ["checks.list"],
    ["checks.update", { checkId: check.id, name: "Walls" }],
    ["checks.run"],
    ["checks.remove", { checkId: check.id }],
    ["visualization.get"],
    ["visualization.set", { intensity: 1.2 }],
    ["view.render", { width: 160, height: 120 }],
    ["view.inspect", { size: 160 }],
    ["viewer.scene", { summary: true }],
    ["history.merge"],
    ["project.save", { path: "model.orvk" }],
    ["project.open", { path: "model.orvk" }],
  );
});

test("joins a mechanism, moves it and takes it apart", async () => {
  await ask("project.new", { name: "Mechanism" });
  const boltId = await solid({ shape: "cylinder", radius: 4, height: 24, resultBodyName: "Bolt" });
  await ask("thread.add", { face: { bodyId: boltId, select: "%CYLINDER" }, size: "M8" });
  const nut = await ask("library.insert", { part: "nut", size: "M8", thread: "modelled", center: [30, 0, 0] });
  // A body's id is its feature's id after `body:`. The gears' bodies are found in the same way
  // below.
  const nutId = `body:${nut.featureId}`;
  const screwOn = await ask("thread.screwOn", { part: nutId, onto: boltId, advance: 5 });
  const gear = (teeth: number, x: number, rotation: number) =>
    ask("generator.add", { kind: "gear", params: { module: 1.5, teeth, bore: 5 }, center: [x, 60, 0], rotation });
  // Two gears of module 1.5 with 20 and 40 teeth mesh at a distance of 1.5 × (20 + 40) / 2 = 45,
  // hence the second one's x. Its turn of 4.5° is half a tooth pitch, 360 / 40 / 2, so that teeth
  // meet gaps.
  const gears = [await gear(20, 0, 0), await gear(40, 45, 4.5)].map(({ featureId }) => featureId);
  await ask("gear.pair", { a: gears[0], b: gears[1] });
  await ask("maker.diagnostics", { featureId: gears[0] });

  await ask("assembly.components.create", { bodyIds: [boltId], name: "Bolt", grounded: true });
  await ask("assembly.components.create", { bodyIds: [nutId], name: "Nut" });
  // This must be the first joint, `joint-1`, because ids count up. The loop then makes `joint-2`
  // and `joint-3` for the gears, and the coupling and the requests below rely on those numbers.
  await ask("joint.fromScrewOn", { featureId: screwOn.featureId });
  for (const featureId of gears) {
    const bodyId = `body:${featureId}`;
    // oxlint-disable-next-line no-await-in-loop -- the ids count the joints
    await ask("assembly.components.create", { bodyIds: [bodyId], name: featureId });
    // oxlint-disable-next-line no-await-in-loop
    await ask("joint.create", { parent: "Bolt", child: featureId, kind: "revolute", axis: bore(bodyId, featureId) });
  }
  const { coupling } = await ask("coupling.create", { gearJoints: ["joint-2", "joint-3"] });
  // Read for the ids: index 1 is the nut, made second, and the last is the larger gear.
  const { components } = await ask("assembly.get");
  const study = "Turn";
  // Two keys, 0 at t = 0 and 90 at t = 1.
  const keys = [0, 1].map((t) => ({ t, value: 90 * t }));
  // Each thing is deleted before what it refers to: the study before its coupling, the coupling
  // before `joint-3`, and that joint before the gear it holds. The study is lengthened to 2 before
  // a key is recorded at t = 2.
  await askAll(
    ["joint.list"],
    ["joint.suggest"],
    ["joint.edit", { jointId: "joint-1", name: "Thread" }],
    ["coupling.edit", { couplingId: coupling.id, name: "Gears" }],
    ["pose.set", { dof: "joint-1", value: 180 }],
    ["pose.get"],
    ["pose.save", { name: "Half" }],
    ["pose.apply", { pose: "Half" }],
    ["history.undo"],
    ["pose.delete", { pose: "Half" }],
    ["assembly.components.update", { componentId: components[1].id, name: "Hexagon" }],
    ["assembly.instance", { bodyIds: [boltId], placements: [{ translate: [0, -40, 0] }] }],
    ["bom.get"],
    ["export.urdf", { path: "urdf" }],
    ["export.sdf", { path: "sdf" }],
    ["robot.validate", { format: "urdf", text: '<robot name="a"><link name="b"/></robot>' }],
    ["motion.studies.create", { name: study, duration: 1, tracks: [{ dof: coupling.id, keys }] }],
    ["motion.studies.list"],
    ["motion.studies.update", { study, duration: 2 }],
    ["motion.studies.recordKey", { study, t: 2, values: { [coupling.id]: 10 } }],
    ["motion.evaluate", { study, t: 1 }],
    ["motion.show", { study, t: 1 }],
    ["motion.studies.delete", { study }],
    ["coupling.delete", { couplingId: coupling.id }],
    ["joint.delete", { jointId: "joint-3" }],
    ["assembly.components.delete", { componentId: components.at(-1).id }],
  );

  // In a new project the ids start over, so the slider below is `joint-1` again.
  await ask("project.new", { name: "Box" });
  const bodyIds = [await box("Box", 10), await box("Lid", 4, 10.2)];
  // Each component is named after its body, which lets the joint take the body ids as its parent
  // and child. The box is grounded and the lid is left to move.
  for (const bodyId of bodyIds) {
    // oxlint-disable-next-line no-await-in-loop
    await ask("assembly.components.create", { bodyIds: [bodyId], name: bodyId, grounded: bodyId === bodyIds[0] });
  }
  const view = "Apart";
  const [parent, child] = bodyIds;
  await ask("joint.create", { parent, child, kind: "slider", axis: { kind: "world", axis: "Z" } });
  const { sidecar } = await ask("assembly.exportSidecar");
  // `explode.generateSteps` comes before the requests that name its view. The sidecar was exported
  // while the slider existed, and is imported after the slider has been deleted.
  await askAll(
    ["motion.sweep", { dof: "joint-1", from: 0, to: 5 }],
    ["motion.findLimits", { dof: "joint-1", from: -5, to: 5 }],
    ["explode.generateSteps", { name: view }],
    ["explode.views.list"],
    ["explode.views.update", { view, trails: false }],
    ["explode.evaluate", { view }],
    ["explode.check", { view }],
    ["explode.show", { view, step: 0 }],
    ["explode.auto", { amount: 0.5 }],
    ["explode.stepImages", { view, width: 160, height: 120 }],
    ["export.video", { view, format: "frames", width: 160, height: 120, seconds: 0.1, path: "frames" }],
    ["explode.views.create", { name: "Other", auto: { amount: 1 } }],
    ["explode.views.delete", { view: "Other" }],
    ["joint.delete", { jointId: "joint-1" }],
    ["assembly.importSidecar", { sidecar }],
  );
});

test("takes files in and hands them out", async () => {
  await ask("project.new", { name: "Files" });
  const bodyId = await box("Box", 10);
  const face = { bodyId, select: "+Z" };
  const solids = ["stl", "3mf", "obj", "glb", "usdz", "step", "iges"];
  // The exports come first because the imports read the files they write, so a changed file name
  // has to change in both places.
  await askAll(
    ...solids.map((format): Request => [`export.${format}`, { path: `box.${format}` }]),
    ["export.dxf", { face, path: "box.dxf" }],
    ["export.drawing", { face, format: "svg" }],
    ["export.meshStats"],
    ["import.step", { path: "box.step" }],
    ["import.iges", { path: "box.iges" }],
    ["import.dxf", { path: "box.dxf" }],
    ["import.mesh", { path: "box.stl" }],
  );
  const [{ meshId }] = await ask("mesh.list");
  // A ramp from left to right: at the last column 39 × 6 = 234, which still fits a grey value of
  // one byte.
  const data = greyPng(40, 30, (x) => x * 6).toString("base64");
  const picture = await ask("image.insert", { fileName: "a.png", data, width: 40 });
  // The calibration states that two points 20 apart are really 30 apart. `mesh.boolean` takes ids
  // with their prefix, whereas `mesh.list` gives them without.
  await askAll(
    ["provenance.set", { meshId, provenance: { title: "Scan" } }],
    ["provenance.list"],
    ["measure.compareMesh", { bodyId, meshId }],
    ["mesh.toSolid", { meshId }],
    ["mesh.boolean", { add: [`mesh:${meshId}`, bodyId] }],
    ["feature.recognize", { bodyId: "body:feature-import-2" }],
    ["interop.recognize", { bodyId: "body:feature-import-2" }],
    ["image.calibrate", { featureId: picture.featureId, a: [-10, 0], b: [10, 0], distance: 30 }],
    ["decal.insert", { fileName: "a.png", data, face }],
    ["import.heightmap", { fileName: "a.png", data, widthMm: 40, reliefDepthMm: 3 }],
  );
});

test("carves a relief", async () => {
  await ask("project.new", { name: "Relief" });
  const source = { type: "flat", height: 2 };
  const { reliefId, bodyId } = await ask("relief.create", { outline: square(0, 20), px: 0.5, source });
  const path = [
    [5, 5],
    [15, 15],
  ];
  const profile = [
    [1, 0],
    [0, 1],
  ];
  const section = [
    [-1, 0],
    [0, 1],
    [1, 0],
  ];
  // One relief goes through these steps in turn, so each works on what the ones before have left.
  // The names lack their `relief.` prefix and the parameters their `reliefId`, both of which are
  // added when they are sent.
  const edits: readonly Request[] = [
    ["shape", { region: square(2, 8), height: 1 }],
    ["revolve", { centre: [14, 5], radius: 3, profile }],
    ["sweep", { path, width: 3, crossSection: section, height: 1 }],
    ["gouge", { path, width: 1, depth: 0.5 }],
    ["clean", { spikes: 0.5 }],
    ["denoise", {}],
    ["limit", { minThickness: 1 }],
    ["trim", { outline: square(0, 18) }],
    ["compare", { against: bodyId }],
    ["get", {}],
  ];
  await askAll(...edits.map(([edit, params]): Request => [`relief.${edit}`, { reliefId, ...params }]));
  // The delete comes last, as the relief has to exist for the edits and the list.
  await askAll(["relief.list"], ["relief.delete", { reliefId }]);
});

// The tally of methods is at the end of this test, so it is made just where both of these programs
// are installed.
test.skipIf(lacksJudge("openssl", "prusa-slicer"))("prints it, and takes parts from the catalogue", async () => {
  await ask("project.new", { name: "Print" });
  const bodyId = await box("Plate", 10);
  // Without a path the STEP file is returned as base64. It serves below as the bearing that the
  // catalogue hands out.
  const { data } = await ask("export.step");
  await askAll(
    ["print.analyze"],
    ["print.orientations", { bodyId }],
    ["print.orient", { bodyId, rank: 1 }],
    ["print.placeOnPlate", { face: { bodyId, select: "+X" } }],
  );
  // Saved as text to carry the project over to the second program, where `bodyId` still names the
  // plate.
  const { text } = await ask("project.save");

  // Environment variables are given to a program when it starts, so the catalogue and the slicer's
  // folders need a new one. The first is ended here because `afterAll` ends just the current
  // client.
  await client.end();
  const { folder: slicerFolder, appData, orcaPath } = installOrca();
  const catalogue = await serveCatalogue(folder, { bearing: Buffer.from(data, "base64") });
  const variables = { ...catalogue.variables, TMPDIR: slicerFolder, XDG_CONFIG_HOME: appData };
  client = new HeadlessClient(build.program, [], folder, variables);
  await ask("project.open", { text });
  await ask("parts.search", { q: "bearing" });
  await ask("parts.insert", { id: "bearing" });
  await ask("slicer.presets", { orcaPath });
  // The slice's id is what `printer.send` passes on, so slicing has to come first.
  const { sliceId } = await ask("slicer.slice", { ...CHOICE, orcaPath, bodyIds: [bodyId] });
  await ask("printer.send", { target: "bambuConnect", sliceId, orcaPath });
  catalogue.close();

  const { methods } = await ask("api.hello");
  // `called` fills up over the whole file, so this holds just when the tests above have run too.
  // `api.hello` counts itself, being noted before it is sent. Comparing with an empty list makes a
  // failure show the names of the methods still to be called.
  expect(methods.filter((method: string) => !called.has(method))).toEqual([]);
});
