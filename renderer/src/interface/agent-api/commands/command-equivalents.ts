/*
 * Maps the id of a UI command to the agent API method that has the same effect, so that command
 * listings can tell agents what to call. Three hand-written tables are flattened into one map when
 * the module loads. A lookup tries that map first, then a prefix for sketch constraints, and last
 * a rule that reads a step kind out of the id. Except for constraints, the answer is checked
 * against what is registered at the time of the call, so it can change as modules are installed.
 */
import { apiFeatureKindSchemas, apiMethodSpecs } from "#store/api/api-registry.ts";

/** The method of the agent API that does what a command does. */
export interface ApiEquivalent {
  /**
   * A key of `apiMethodSpecs()`. For entries of the tables a name that is not registered makes the
   * lookup answer null, so a misspelled method hides the equivalent without any error.
   */
  readonly method: string;
  /** Of the step or the generator. */
  readonly kind?: string;
  /** Which parameters play the command's role. */
  readonly note?: string;
}

/** By the kind of step that `feature.create` makes: its commands, each with its note. */
const STEP_COMMANDS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  fillet: {
    "tools.filletChamfer": 'chamfer: kind "chamfer"',
    "tools.filletFaceEdges": "edges: the face's edges ({bodyId, select})",
    "tools.filletConcave": "the concave edges of the body",
    "tools.filletConvex": "the convex edges of the body",
  },
  boolean: {
    "tools.union": 'operation "union"',
    "tools.subtract": 'operation "subtract"; keepTools keeps the tool bodies',
    "tools.intersect": 'operation "intersect"',
  },
  transform: {
    "transform.moveRotate": 'faces: kind "moveFace"; edges: "moveEdge"',
  },
  primitive: {
    "add.box": 'shape "box"',
    "add.cylinder": 'shape "cylinder"',
    "add.sphere": 'shape "sphere"',
    "add.cone": 'shape "cone"',
    "add.torus": 'shape "torus"',
  },
  constructionPlane: {
    "construct.planeOffset": 'definition.kind "offset"',
    "construct.planeAngle": 'definition.kind "angle"',
    "construct.planeThreePoints": 'definition.kind "threePoints"',
    "construct.midplane": 'definition.kind "midplane"',
    "construct.planeTangent": 'definition.kind "tangent"',
    "construct.planeMeshFacet": 'definition.kind "meshFacet"',
  },
  constructionAxis: {
    "construct.axisEdge": 'definition.kind "edge"',
    "construct.axisTwoPoints": 'definition.kind "twoPoints"',
    "construct.axisCylinder": 'definition.kind "cylinder"',
    "construct.axisPlanes": 'definition.kind "planes"',
    "construct.axisMeshCylinder": 'definition.kind "meshCylinder"',
  },
  sketch: {
    "sketch.new": "",
    "sketch.newXY": 'plane "XY"',
    "sketch.newXZ": 'plane "XZ"',
    "sketch.newYZ": 'plane "YZ"',
  },
  setAppearance: {
    "edit.bodyColour": "",
  },
};

/**
 * Commands whose method alone would not say enough. Many share a method and differ only in the
 * note: `view.front` and `display.xray` both lead to `view.render`, one with a view, the other
 * with a display mode. Entries such as `add.gear` give a `kind` as well, here that of the
 * generator and not of a step. Notes are hints for the agent to read; nothing here parses them, so
 * they must name parameters as the method spells them.
 */
const NOTED_COMMANDS: Readonly<Record<string, ApiEquivalent>> = {
  "transform.delete": { method: "feature.delete", note: "the step that created the body" },
  "add.gear": { method: "generator.add", kind: "gear" },
  "add.matingGear": { method: "gear.pair", note: "then generator.add at workingCenterDistance" },
  "add.knob": { method: "generator.add", kind: "knob" },
  "add.pinHinge": { method: "generator.add", kind: "pinHinge" },
  "add.livingHinge": { method: "generator.add", kind: "livingHinge" },
  "add.snapFit": { method: "generator.add", kind: "snapFit" },
  "add.grommet": { method: "generator.add", kind: "grommet" },
  "library.nut": { method: "library.insert", note: 'part "nut"' },
  "library.screw": { method: "library.insert", note: 'part "screw"' },
  "library.washer": { method: "library.insert", note: 'part "washer"' },
  "library.insertPocket": { method: "library.insert", note: 'part "heatSetInsert"' },
  "library.magnetPocket": { method: "library.insert", note: 'part "magnet"' },
  "library.nutTrap": { method: "library.insert", note: 'part "nutTrap"' },
  "library.screwPocket": { method: "library.insert", note: 'part "screwClearance"' },
  "view.front": { method: "view.render", note: 'view "front"' },
  "view.back": { method: "view.render", note: 'view "back"' },
  "view.top": { method: "view.render", note: 'view "top"' },
  "view.bottom": { method: "view.render", note: 'view "bottom"' },
  "view.right": { method: "view.render", note: 'view "right"' },
  "view.left": { method: "view.render", note: 'view "left"' },
  "view.iso": { method: "view.render", note: 'view "iso"' },
  "modes.isolate": { method: "view.render", note: "bodyIds" },
  "modes.section": { method: "view.render", note: "section {axis, offset}" },
  "modes.sectionAxisX": { method: "view.render", note: 'section {axis: "x"}' },
  "modes.sectionAxisY": { method: "view.render", note: 'section {axis: "y"}' },
  "modes.sectionAxisZ": { method: "view.render", note: 'section {axis: "z"}' },
  "construct.sectionAtPlane": { method: "view.render", note: "section" },
  "display.xray": { method: "view.render", note: 'displayMode "xray"' },
  "display.wireframe": { method: "view.render", note: 'displayMode "wireframe"' },
  "file.exportModel": { method: "export.glb", note: "or export.usdz/stl/3mf/obj with unit, perItem" },
  "display.visualization": { method: "visualization.set", note: "materials.list; setAppearance material" },
  "modes.sectionBackground": { method: "view.render", note: "section {only, backgroundEdges}" },
  "sketch.circle": { method: "sketch.addProfile", note: 'kind "circle"' },
  "sketch.rectangle": { method: "sketch.addProfile", note: 'kind "rectangle"' },
  "file.exportStlBody": { method: "export.stl", note: "bodyIds" },
  "file.exportDxf": { method: "export.drawing", note: "format dxf/dwg/svg/pdf" },
  "assembly.ground": { method: "assembly.components.update", note: "grounded true" },
  "assembly.printInPlace": { method: "assembly.components.update", note: 'print "inPlace"' },
  "assembly.joint": { method: "joint.create", note: "moving and fixed picks" },
  "assembly.suggestJoints": { method: "joint.suggest", note: "apply true, includeBodies true" },
  "assembly.coupleGears": { method: "coupling.create", note: "gearJoints [driver, driven]" },
  "assembly.resetPose": { method: "pose.set", note: "reset true" },
  "assembly.exportBom": { method: "bom.get", note: 'format "csv"' },
  "assembly.exportSidecar": { method: "assembly.exportSidecar", note: "path, stepPath" },
  "motion.play": { method: "motion.show", note: "a time t; playback itself is view state" },
  "explode.views": { method: "explode.views.create", note: "explode.views.list to read them" },
  "explode.addStep": { method: "explode.views.update", note: "steps with the new one" },
  "explode.play": { method: "explode.show", note: "a step and progress; playback itself is view state" },
  "sourcing.onlineParts": { method: "parts.search", note: "then parts.insert {id, onto?}" },
  "printers.slice": { method: "slicer.slice", note: "presets from slicer.presets" },
  "printers.bambuConnect": { method: "printer.send", note: 'target "bambuConnect", sliceId' },
};

/**
 * Commands for which the method name is enough. The names often agree, as for `sketch.mirror`, but
 * can't be derived from the id: `sketch.fillet` is `sketch.roundCorner`. Several ids may share a
 * method, as `file.save` and `file.saveAs` do. Ids such as `tools.thread` need their entry, since
 * without it the general rule for `tools.` would look for a step kind called `thread`.
 */
const PLAIN_COMMANDS: Readonly<Record<string, string>> = {
  "tools.thread": "thread.add",
  "tools.screwOn": "thread.screwOn",
  "tools.meshToSolid": "mesh.toSolid",
  "tools.compareMesh": "measure.compareMesh",
  "tools.provenance": "provenance.set",
  "tools.recognizeFeatures": "interop.recognize",
  "add.image": "image.insert",
  "add.decal": "decal.insert",
  "library.panel": "library.insert",
  "canvas.calibrate": "image.calibrate",
  "sketch.offsetEdges": "sketch.offset",
  "modes.measurePin": "measure.distance",
  "modes.measurePoints": "measure.distance",
  "history.merge": "history.merge",
  "display.capture": "view.render",
  "sketch.edit": "feature.edit",
  "sketch.line": "sketch.addPolyline",
  "sketch.arc": "sketch.addArc",
  "sketch.polygon": "sketch.addPolygon",
  "sketch.spline": "sketch.addSpline",
  "sketch.slot": "sketch.addSlot",
  "sketch.ellipse": "sketch.addEllipse",
  "sketch.text": "sketch.addText",
  "sketch.offset": "sketch.offset",
  "sketch.fillet": "sketch.roundCorner",
  "sketch.mirror": "sketch.mirror",
  "sketch.pattern": "sketch.pattern",
  "sketch.project": "sketch.project",
  "sketch.dimension": "sketch.addDimension",
  "sketch.toggleReference": "sketch.setReference",
  "sketch.disconnect": "sketch.disconnect",
  "sketch.deleteSelection": "sketch.deleteItems",
  "print.placeOnPlate": "print.placeOnPlate",
  "print.autoOrient": "print.orient",
  "modes.print": "print.analyze",
  "modes.measure": "measure.get",
  "checks.add": "checks.add",
  "checks.run": "checks.run",
  "checks.panel": "checks.list",
  "edit.undo": "history.undo",
  "edit.redo": "history.redo",
  "file.new": "project.new",
  "file.open": "project.open",
  "file.save": "project.save",
  "file.saveAs": "project.save",
  "file.exportStlAll": "export.stl",
  "file.exportStlOptions": "export.stl",
  "file.exportStep": "export.step",
  "file.exportIges": "export.iges",
  "file.exportObj": "export.obj",
  "file.importStep": "import.step",
  "file.importIges": "import.iges",
  "file.importStl": "import.mesh",
  "file.importDxf": "import.dxf",
  "file.exportImage": "view.render",
  "assembly.makeComponent": "assembly.components.create",
  "assembly.screwJoint": "joint.fromScrewOn",
  "assembly.instance": "assembly.instance",
  "assembly.applyPose": "pose.apply",
  "assembly.jointsPanel": "assembly.get",
  "assembly.importSidecar": "assembly.importSidecar",
  "motion.study": "motion.studies.create",
  "motion.recordKey": "motion.studies.recordKey",
  "motion.check": "motion.sweep",
  "motion.findLimits": "motion.findLimits",
  "explode.auto": "explode.auto",
  "explode.generateSteps": "explode.generateSteps",
  "explode.check": "explode.check",
  "explode.exportVideo": "export.video",
  "explode.exportStepImages": "explode.stepImages",
};

/**
 * Used for the step table and for the general rule. Without a note the property is left out
 * altogether, because spreading `false` adds nothing: `edit.bodyColour` gives only `method` and
 * `kind`.
 */
const createStep = (kind: string, note = ""): ApiEquivalent => ({
  method: "feature.create",
  kind,
  ...(note !== "" && { note }),
});

/**
 * One entry for each command id. The step table is turned inside out: `tools.filletChamfer` under
 * `fillet` becomes a `feature.create` entry with the kind `fillet` and its note. If an id stood in
 * two tables, the later table would win without notice, so an id belongs in one only. A `Map` is
 * used for lookups by arbitrary ids, as it does not find inherited names such as `constructor`.
 * The pairs need `as const` to be typed as tuples.
 */
const EQUIVALENTS: ReadonlyMap<string, ApiEquivalent> = new Map([
  ...Object.entries(STEP_COMMANDS).flatMap(([kind, commands]) =>
    Object.entries(commands).map(([id, note]) => [id, createStep(kind, note)] as const),
  ),
  ...Object.entries(NOTED_COMMANDS),
  ...Object.entries(PLAIN_COMMANDS).map(([id, method]) => [id, { method }] as const),
]);

/** Null for what agents can't do, or not in this program. */
export function apiEquivalentFor(commandId: string): ApiEquivalent | null {
  const known = EQUIVALENTS.get(commandId);
  // A table entry is final: if its method is not registered the answer is null, and the rules
  // below are not tried. So `add.gear` without `generator.add` does not turn into a step of kind
  // `gear`. The registry is asked here and not when the map is built, since modules may register
  // their methods later.
  if (known) return known.method in apiMethodSpecs() ? known : null;
  // All constraint commands share one method, whatever follows the prefix, so a new constraint
  // needs no entry. This answer is not checked against the registered methods.
  if (commandId.startsWith("sketch.constrain.")) return { method: "sketch.addConstraint" };
  // Takes the part between the first and the second dot: `tools.shell` gives `shell`, and a
  // further part of the id would be ignored. Ids with other prefixes, such as `select.through`,
  // don't match, and the fallback to an empty array keeps the destructuring from failing.
  const [, kind = ""] = /^(?:tools|transform|add)\.([^.]+)/u.exec(commandId) ?? [];
  // Commands named after their step kind need no table entry: `tools.shell` is answered as soon as
  // a `shell` kind is registered. `in` also sees inherited properties, so an id like
  // `tools.constructor` gives null only while the schema object has no such member, own or
  // inherited.
  return kind in apiFeatureKindSchemas() ? createStep(kind) : null;
}
