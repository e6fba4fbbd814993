/*
 * Describes the parameters and results of the two recognition methods for the agent API. Both
 * specs share RECOGNITION_PARAMS, so a choice tried out with the report can be passed unchanged to
 * the command, which adds only a mode and the expected revision. The handlers read the parameters
 * by these same names, so a renamed one has to change in both places.
 */
import {
  expectedRevisionSchema as expectedRevision,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

/**
 * The defaults put into words what recognizeForApi does, where a flag counts as on unless it is
 * false. Changing one here alone would make the description untrue.
 */
const RECOGNITION_PARAMS = {
  bodyId: {
    ...nonEmptyStringSchema,
    description: "The body to recognise (an imported STEP/IGES body or a converted mesh).",
  },
  include: {
    type: "array",
    items: nonEmptyStringSchema,
    description:
      "Recognised feature ids (from feature.recognize) to make steps of; absent: all. A rebuild needs every feature that explains faces.",
  },
  patterns: {
    type: "boolean",
    default: true,
    description: "One Hole (pocket, boss) step per pattern of equal features; false: one step each.",
  },
  threads: {
    type: "boolean",
    default: true,
    description: "Label holes whose diameter is an ISO tap drill with the cosmetic thread (M6 …).",
  },
} as const;

/**
 * A query with read access, because its handler plans steps but writes none. The result text is
 * written by hand and has to be kept in line with recognitionReport.
 */
export const REPORT_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    "Recognises features on a body’s B-rep (imported STEP/IGES or converted mesh): base extrude or revolve, holes (simple, counterbored, countersunk, blind/through, tap-drill thread sizes), pockets, bosses, fillets, chamfers, grooves, linear/grid/circular patterns, mirror symmetry. Also plans the rebuilt History and verifies it against the body (boolean differences ≤ 0.001 mm³, Hausdorff ≤ 0.01 mm) and lists the edit handles. Changes nothing; apply with interop.recognize.",
  params: objectSchema(RECOGNITION_PARAMS, ["bodyId"]),
  result:
    "{bodyId, bodyName, createdBy, faceCount, features: [{id, kind, label, faceKeys, params: [{name, value, unit}], rebuild, handle, note?, members?}], unrecognizedFaceKeys, rebuild: {ok, reason?, steps: [{id, kind, name}], comparison?: {aMinusB, bMinusA, hausdorff, volumeA, volumeB}}, handles: {steps: [{id, kind, name}], skipped}, mode, ms: {index, recognize, rebuild, total}}",
};

/**
 * The handler has no branch for "auto": any mode but the other two falls through to the plan's
 * choice. Of the fields in the result text, revision, committed and errors are not part of the
 * result that the handler itself builds.
 */
export const APPLY_SPEC: ApiMethodSpec = {
  kind: "command",
  capability: "document.write",
  transactional: true,
  summary:
    "Makes a recognised body editable as one undo step, right after the step that made it: `rebuild` adds the verified rebuilt History (sketch + extrude/revolve, Fillet, Chamfer, Hole … steps) and a Replace Body step that gives its geometry to the body (id, name, colour and face keys kept, so later steps still resolve); `handles` adds Offset Face steps at the current values (hole diameters, pocket depths) that edit only their own faces; `auto` (default) rebuilds when verified, else adds handles. Unrecognised regions stay as imported geometry.",
  params: objectSchema(
    { ...RECOGNITION_PARAMS, mode: { enum: ["auto", "rebuild", "handles"], default: "auto" }, expectedRevision },
    ["bodyId"],
  ),
  result:
    "{mode, addedFeatureIds, stepsByFeature, features, rebuild: {ok, reason?, comparison?}, revision, committed, errors}",
};
