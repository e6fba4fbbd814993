/*
 * Describes the API methods for assemblies, joints, couplings, poses and the bill of materials as
 * plain data, with no behaviour of its own. Small schema pieces come first and are reused in the
 * parameters of the methods, so a change to one piece reaches each method that uses it. Parameters
 * are real JSON schemas, whereas summaries and results are text for whoever calls the API. The
 * keys of the table also yield the type of method names, by which the handlers are matched to the
 * specs.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  expectedRevisionSchema as expectedRevision,
  idListSchema,
  listSchema,
  nonEmptyStringSchema as text,
  numberSchema,
  objectSchema,
  positiveNumberSchema as positive,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { JOINT_KINDS } from "#foundation/model/assembly/assembly-document.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY, COMMAND } from "#store/api/method-kinds.ts";

const flag: JsonSchema = { type: "boolean" };
/**
 * An object with free keys, each a DOF's id, and numbers as values. Couplings read the numbers as
 * ratios: with −0.5 for a DOF, a coupling value of 90 contributes −45 to it. The pose methods use
 * the same shape for the DOF values themselves, in degrees or mm, so a limit that suits only
 * ratios doesn't belong here.
 */
const ratios: JsonSchema = { type: "object", additionalProperties: numberSchema };
/**
 * The sense of a screw thread. It stands beside `lead`, which has to be positive, so a left-hand
 * thread is told by this and not by a negative lead.
 */
const hand: JsonSchema = { enum: ["right", "left"] };
/**
 * Taken from the document model, so that the API accepts the same kinds as the document and a new
 * kind needs no second list here.
 */
const jointKind: JsonSchema = { enum: JOINT_KINDS };
/**
 * Exactly two numbers are meant, but the order is told in words only, because a JSON schema can't
 * compare two items: [90, 0] has the right shape and still breaks the rule. The unit depends on
 * the DOF, degrees for a turn and mm for a travel.
 */
const limitPair: JsonSchema = {
  ...listSchema(numberSchema, 2),
  maxItems: 2,
  description: "[low, high] with low < high (deg or mm).",
};
/**
 * No entry is required, since the kind of the joint decides which ones make sense: a revolute
 * joint takes {value: [0, 180]}, a cylindrical one {turn: [0, 90], travel: [0, 20]} or just one of
 * the two. The schema doesn't know the kind and so can't refuse a mismatch. In joint.edit, null
 * may stand in place of the whole object to remove the limits.
 */
const jointLimits = objectSchema(
  { value: limitPair, turn: limitPair, travel: limitPair },
  [],
  "`value` for one-DOF joints; `turn`/`travel` for cylindrical.",
);
/**
 * Has no `type`, so the schema itself lets through every JSON value and the accepted forms are
 * told by the description alone. A bare FaceInput may mean a face or an edge; the "|" in an edge's
 * key tells them apart, while the wrapped forms say it outright.
 */
const pick: JsonSchema = {
  description:
    'A face or edge of the part: FaceInput {bodyId, key | select} (an edge key contains "|"), or {face: FaceInput} / {edge: EdgeInput}.',
};
/**
 * Also without a `type`, because a part may be given as a string or as an object. The prefixed
 * strings and the object form name one thing exactly; the instance forms need the index as well,
 * since one step can make several copies.
 */
const part: JsonSchema = {
  description:
    'A component id or name, "component:<id>", "instance:<featureId>:<index>" or {kind: "instance", featureId, index}.',
};

/**
 * The spread of QUERY or COMMAND comes first, and an entry then adds what differs. `pose.set`
 * spells out its kind and capability instead, as it changes the view and not the document. The two
 * entries marked `transactional` also take `expectedRevision` and answer with `committed`. Where a
 * method accepts alternatives, such as `folderId` or `bodyIds`, neither is listed as required, so
 * the schema alone doesn't demand one of them. `as const satisfies` checks each entry against
 * ApiMethodSpec and still keeps the literal keys.
 */
export const ASSEMBLY_SPECS = {
  "assembly.get": {
    ...QUERY,
    summary:
      "The assembly: components (rigid Items folders) with their bodies and instance steps, instance copies, joints with their resolved live axes (missing ones flagged), couplings, saved poses, every DOF with its limits and current pose value, and problems (two parents, loops, cycles…).",
    params: objectSchema({}),
    result:
      "{revision, components: [{id, name, folderId, grounded?, bodyIds, carriedBy?, instances}], instances: [{ref, bodyIds}], joints: [{id, name, kind, parent, child, axis, lastAxis, limits, lead?, hand?, parentName, childName, dofs, resolvedAxis?, missing, problems}], couplings, poses, dofs: [{id, kind, unit, limits, ownerId, value, effective?}], problems, missingAxes}",
  },
  "assembly.components.create": {
    ...COMMAND,
    summary:
      "Makes a component — a rigid group that moves as one — of an Items folder or of bodies (a new folder holding them). One undo step; not inside a transaction. `grounded`: fixed to the world (one per document).",
    params: objectSchema({ folderId: text, bodyIds: idListSchema, name: text, grounded: flag }),
    result: "{component: {id, name, folderId, grounded?, bodyIds}, revision}",
  },
  "assembly.components.update": {
    ...COMMAND,
    summary:
      'Renames or grounds a component (grounding one ungrounds the others), or sets how it is printed: `print` "separate" (the default: a part of its own — touching other parts is no clearance problem in print.analyze) or "inPlace" (printed together with the other print-in-place components and the loose bodies, e.g. a print-in-place hinge: their clearance is checked). One undo step.',
    params: objectSchema({ componentId: text, name: text, grounded: flag, print: { enum: ["separate", "inPlace"] } }, [
      "componentId",
    ]),
    result: "{component, revision}",
  },
  "assembly.components.delete": {
    ...COMMAND,
    summary:
      "Deletes a component and the joints that move it or move on it (their couplings and pose values go too). The Items folder stays unless keepFolder: false.",
    params: objectSchema({ componentId: text, keepFolder: flag }, ["componentId"]),
    result: "{deleted, removedJoints, revision}",
  },
  "assembly.instance": {
    ...COMMAND,
    transactional: true,
    summary:
      'Adds a `componentInstance` History step: linked copies of a component (or of bodies) at each placement (rotate `angle` degrees about `axis` through `origin`, then `translate`); edits of the source follow. Each copy is a ComponentRef {kind: "instance", featureId, index} for joints; STEP export writes the copies as occurrences of one product; the BOM counts them.',
    params: objectSchema(
      {
        componentId: text,
        bodyIds: idListSchema,
        placements: { ...listSchema(defRef("InstancePlacement"), 1), maxItems: 1000 },
        name: text,
        expectedRevision,
      },
      ["placements"],
    ),
    result: "{featureId, kind, name, copies: [{ref, bodyIds}], revision, committed}",
  },
  "assembly.exportSidecar": {
    ...QUERY,
    summary:
      "The joints as a text-to-cad `.step.json` sidecar (schema 9, kinematics only; a screw joint is a cylindrical mate plus a `<name>_screw` coupling), bound to a fresh STEP export by its sha256 (`documentHash`). `path`/`stepPath` write the sidecar and the STEP (headless) or return them inline.",
    params: objectSchema({ path: text, stepPath: text }),
    result: "{sidecar, sidecarFile?, stepFile?, notes?}",
  },
  "assembly.importSidecar": {
    ...COMMAND,
    summary:
      "Imports the kinematics of a text-to-cad `.step.json` sidecar (schema 9): mates → joints (fastened → fixed), couplings, poses. `#label`s match components, Items folders or bodies of that name (made components); literal axes become live round-face references where one lies on the axis. The `animation` block is never run: reported 'not imported (executable)'. One undo step.",
    params: objectSchema({
      path: { ...text, description: "Headless: the sidecar file." },
      data: { ...text, description: "Base64 of the sidecar file (app sessions)." },
      sidecar: { description: "The sidecar as a JSON object or text." },
    }),
    result: "{components, joints, couplings, poses, notes, revision}",
  },
  "joint.list": {
    ...QUERY,
    summary: "The joints with their resolved live axes, DOFs and problems.",
    params: objectSchema({}),
    result: "{joints, problems}",
  },
  "joint.create": {
    ...COMMAND,
    summary:
      'Adds a joint (one undo step). With `moving` and `fixed` picks the kind is inferred: coaxial cylinders → revolute (cylindrical offered), two modelled threads → screw (lead and hand measured), a circular edge → revolute, planar contact → slider, else fixed; `kind` overrides. Loose bodies become one-body components. Or give `parent`, `child`, `kind` and `axis` (a world axis {kind: "world", axis: "Z", origin?}, {face}, {edge}). Zero is the placement as modelled; values are degrees/mm. `direction` flips the axis to point this way.',
    params: objectSchema({
      moving: pick,
      fixed: pick,
      parent: part,
      child: part,
      kind: jointKind,
      axis: { type: "object" },
      direction: defRef("Vec3"),
      limits: jointLimits,
      lead: positive,
      hand,
      name: text,
    }),
    result: "{joint, reason?, revision}",
  },
  "joint.edit": {
    ...COMMAND,
    summary:
      "Edits a joint: name, kind, limits (null removes), lead/hand (screw), suppressed, `flip` (swap parent and child), `reverse` (turn the axis direction around).",
    params: objectSchema(
      {
        jointId: text,
        name: text,
        kind: jointKind,
        limits: { oneOf: [jointLimits, { type: "null" }] },
        lead: positive,
        hand,
        suppressed: flag,
        flip: flag,
        reverse: flag,
      },
      ["jointId"],
    ),
    result: "{joint, revision}",
  },
  "joint.delete": {
    ...COMMAND,
    summary: "Deletes a joint; couplings and poses drop its DOFs.",
    params: objectSchema({ jointId: text }, ["jointId"]),
    result: "{deleted, revision}",
  },
  "joint.suggest": {
    ...QUERY,
    summary:
      "Joints the geometry suggests between components without one: parts that screws hold together (fixed; one screw alone → revolute), coaxial cylinders with a radial gap ≤ maxGap (default 1 mm; a print-in-place hinge pin in its knuckles → revolute, 0–180° for a hinge generator; threads → screw), else planar contacts (slider). `apply: true` adds them (one undo step; `includeBodies` makes loose bodies components first).",
    params: objectSchema({ maxGap: positive, apply: flag, includeBodies: flag }),
    result:
      "{suggestions: [{kind, alternatives, parent, child, parentName, childName, axis, lastAxis, limits?, lead?, hand?, gap?, overlap?, reason}], created?, revision?}",
  },
  "joint.fromScrewOn": {
    ...COMMAND,
    summary:
      "Adds a screw joint from a Screw On step: zero is the Screw On placement, lead and hand measured on the threads, limits from the engaged length back to the thread's entry and on to its end; a positive turn screws in. Makes the two parts components when they are not.",
    params: objectSchema({ featureId: text, name: text }, ["featureId"]),
    result: "{joint, reason, revision}",
  },
  "coupling.create": {
    ...COMMAND,
    summary:
      "Adds a coupling (additive gearing of a virtual DOF: each geared DOF gets ratio × the coupling's value; a DOF geared by exactly one coupling can be back-driven). `gearJoints: [driver, driven]` seeds it from two gear joints (ratio −z₁/z₂).",
    params: objectSchema({
      gears: ratios,
      gearJoints: { ...listSchema(text, 2), maxItems: 2 },
      limits: limitPair,
      name: text,
    }),
    result: "{coupling, reason?, revision}",
  },
  "coupling.edit": {
    ...COMMAND,
    summary: "Edits a coupling: name, gears, limits.",
    params: objectSchema({ couplingId: text, name: text, gears: ratios, limits: limitPair }, ["couplingId"]),
    result: "{coupling, revision}",
  },
  "coupling.delete": {
    ...COMMAND,
    summary: "Deletes a coupling.",
    params: objectSchema({ couplingId: text }, ["couplingId"]),
    result: "{deleted, revision}",
  },
  "pose.get": {
    ...QUERY,
    summary:
      "The current pose: DOF values (view state, not saved), effective joint values and whether anything is posed.",
    params: objectSchema({}),
    result: "{values, effective, source, posed}",
  },
  "pose.set": {
    kind: "command",
    capability: "view.write",
    summary:
      "Poses the assembly in the view (no geometry change, no undo step, no kernel call): `values` (all DOFs, `merge` keeps the others), `{dof, value}` (a DOF driven by one coupling back-drives it: dragging the driven gear turns the driver), a saved `pose`, or `reset`. Values beyond limits are clamped.",
    params: objectSchema({ values: ratios, merge: flag, dof: text, value: numberSchema, pose: text, reset: flag }),
    result: "{values, effective, source, posed}",
  },
  "pose.save": {
    ...COMMAND,
    summary: "Saves a named pose (the current one, or `values`); an existing name is replaced. One undo step.",
    params: objectSchema({ name: text, values: ratios }, ["name"]),
    result: "{pose, revision}",
  },
  "pose.delete": {
    ...COMMAND,
    summary: "Deletes a saved pose, or renames it with `rename`.",
    params: objectSchema({ pose: text, rename: text }, ["pose"]),
    result: "{deleted | renamed, revision}",
  },
  "pose.apply": {
    ...COMMAND,
    transactional: true,
    summary:
      "Writes a pose into the geometry: one Move/Rotate step per moved component (the saved `pose`, `values`, or the current pose). Afterwards that placement is the new zero and the pose resets.",
    params: objectSchema({ pose: text, values: ratios, expectedRevision }),
    result: "{steps: [{featureId, name}], resetPose, revision, committed}",
  },
  "bom.get": {
    ...QUERY,
    summary:
      'The bill of materials: one row per component (or body in no component) with the quantity (copies of instance steps counted), Part Library designation ("M3×12 ISO 4762"), material, mass per piece, source and licence of imported models. `format: "csv" | "markdown"` also returns the file (`path` headless).',
    params: objectSchema({ format: { enum: ["json", "csv", "markdown"] }, path: text }),
    result:
      "{rows: [{item, name, quantity, designation, description, material, mass, source, licence, provenance, componentId, bodyIds, line}], lines? | mediaType, data|path}",
  },
} as const satisfies Readonly<Record<string, ApiMethodSpec>>;

/**
 * A union of the literal names, not plain `string`, which a type annotation on the table would
 * have made of it. The handler table is a Record over this union, so a spec added without a
 * handler, or a handler group that lacks a name, fails the type check. Renaming a key here
 * therefore means renaming it among the handlers too.
 */
export type AssemblyMethodName = keyof typeof ASSEMBLY_SPECS;
