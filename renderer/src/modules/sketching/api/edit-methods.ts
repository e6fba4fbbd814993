/*
 * Publishes the sketch edits as a table from method name to ApiMethod, each with a description for
 * clients and a handler. An entry pairs an edit function with the parameters it reads, and
 * sketchEdit joins the two: it puts the fields shared by all edits around the entry's own schema
 * and has runSketchEdit make the handler. Small schema constants keep points, switches, counts and
 * names alike across the entries. The table is built once, when the module loads, and holds no
 * state of its own.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  expectedRevisionSchema,
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { MAX_PATTERN_COUNT } from "#foundation/model/sketch/sketch.ts";
import { constraintRefsSchema, dimensionRefsSchema } from "#interface/agent-api/contract/defs/sketch-defs.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { DEFAULT_FONT_ID } from "../fonts/font-catalogue.ts";

import { editPattern, mirror, offset, pattern } from "./copying-edits.ts";
import {
  addArc,
  addAxisConstrainedPolyline,
  addEllipse,
  addPolygon,
  addProfile,
  addSlot,
  addSpline,
  addText,
} from "./drawing-edits.ts";
import { project, unlinkProjection } from "./projection-edits.ts";
import {
  addNamedDimension,
  addSketchConstraint,
  renameDimension,
  setDimension,
  setReference,
} from "./relation-edits.ts";
import { deleteItems, disconnect, roundCorner } from "./reshaping-edits.ts";
import { runSketchEdit } from "./run-sketch-edit.ts";
import type { SketchEditMethod } from "./sketch-edit-method.ts";

/**
 * Maps a parameter's name to its schema. Being a plain record, a group of parameters such as
 * dimensionSize can be spread into several entries.
 */
type Params = Readonly<Record<string, JsonSchema>>;

/**
 * Holds what differs from one edit to the next. The kind, the capability and the transactional
 * flag are set in sketchEdit, so an entry cannot change them.
 */
interface EditSpec {
  /**
   * Goes into the spec unchanged. It has to say in words what the schema cannot: units,
   * directions, what happens to existing geometry and how parameters depend on each other, such as
   * `count2` needing a second direction and spacing.
   */
  readonly summary: string;
  /** Besides those of every edit. */
  readonly params: Params;
  /**
   * Names only the entry's own parameters, as featureId is added for every edit. sketch.project
   * leaves the list out, so its schema requires featureId alone.
   */
  readonly required?: readonly string[];
  /** One of these is required as well. */
  readonly anyOf?: readonly string[];
  /**
   * Plain text for the reader, not a schema, and nothing here compares it with what the edit
   * returns. It describes the whole answer, while an edit function supplies only its own part:
   * addPolyline's gives pointIds and lineIds, but not featureId, dof or revision. When a
   * function's result gains or loses a key, this text has to be changed by hand.
   */
  readonly result: string;
}

/**
 * Makes a complete API method out of an edit function and its description. Every edit passes
 * through here, so a change to the shared fields or flags reaches the whole table at once.
 */
function sketchEdit(apply: SketchEditMethod, { summary, params, required = [], anyOf, result }: EditSpec): ApiMethod {
  // The entry's parameters are spread between the two shared fields. An entry that declared
  // featureId itself would replace the shared schema, whereas expectedRevision comes last and
  // keeps its own. Only featureId joins the required list; a client may leave expectedRevision
  // out.
  const schema = objectSchema(
    { featureId: nonEmptyStringSchema, ...params, expectedRevision: expectedRevisionSchema },
    ["featureId", ...required],
  );
  // The names in anyOf become one alternative each: ["value", "expression"] turns into [{required:
  // ["value"]}, {required: ["expression"]}]. At least one must be present, and giving both passes
  // the schema too. Without anyOf the key is absent altogether, since an empty list is not valid
  // in JSON Schema.
  return {
    spec: {
      kind: "command",
      capability: "document.write",
      transactional: true,
      summary,
      params: anyOf ? { ...schema, anyOf: anyOf.map((name) => ({ required: [name] })) } : schema,
      result,
    },
    handler: runSketchEdit(apply),
  };
}

/**
 * Stands for any pair of numbers, not only a position. The directions of a pattern use it, and so
 * does the `arc` of an ellipse, where the pair is a start and an end angle in degrees that
 * addEllipse reads like a vector.
 */
const point = defRef("Vec2");
/**
 * Two points are the least that make a line or a spline. The edit functions count again
 * themselves, after a repeated end point may have been dropped.
 */
const pointList: JsonSchema = { type: "array", items: point, minItems: 2 };
/**
 * The default only tells clients what a missing value means; the edit function has to apply it.
 * For a switch that is on by default it must therefore test against false, as addSlot does with
 * `dimension !== false`, so that a missing value counts as on.
 */
const optionOn: JsonSchema = { type: "boolean", default: true };
/**
 * The counterpart for switches that are off by default: the edit function tests for `=== true`, so
 * a missing value counts as off. Moving a parameter from one constant to the other without
 * changing that test would make the schema and the behaviour disagree.
 */
const optionOff: JsonSchema = { type: "boolean", default: false };
/**
 * The count includes the original, so the minimum of 2 means one copy. The upper bound comes from
 * the sketch model instead of a number written here, and it applies to each direction of a grid
 * separately.
 */
const patternCount: JsonSchema = { type: "integer", minimum: 2, maximum: MAX_PATTERN_COUNT };
/**
 * A letter or underscore, then letters, digits and underscores: "d3" and "_w" pass, "3d" and "my
 * width" do not. The anchors matter, because a JSON Schema pattern otherwise matches anywhere
 * within the string. It applies where a name is given; parameters that look up a dimension accept
 * any non-empty string, since they take ids as well.
 */
const dimensionName: JsonSchema = { type: "string", pattern: "^[A-Za-z_][A-Za-z0-9_]*$" };
/**
 * The two ways to give a dimension its size. Both are optional here; the entries that spread this
 * in add anyOf so that one of them must be present. Zero is allowed, unlike for lengths such as a
 * radius or a slot width, which use positiveNumberSchema.
 */
const dimensionSize: Params = { value: { type: "number", minimum: 0 }, expression: nonEmptyStringSchema };
/** The first one is the default. */
const oneOf = (...choices: readonly string[]): JsonSchema => ({ enum: choices, default: choices[0] });

/**
 * The keys are the names clients call, so renaming one breaks them. Parameter names must match
 * those the edit function reads: functions take loosely typed values, so the compiler does not
 * notice a mismatch and the function just sees undefined. Defaults exist twice in the same way.
 * The 6 sides of a polygon stand here and in addPolygon, and the first choice given to oneOf must
 * be the one the function falls back to, like "fit" in addSpline or "left" in addText. The default
 * font avoids this by sharing DEFAULT_FONT_ID.
 */
export const SKETCH_EDITS: Readonly<Record<string, ApiMethod>> = {
  "sketch.addProfile": sketchEdit(addProfile, {
    summary:
      "Adds a fully dimensioned rectangle or circle (entities + constraints + dimensions) to a sketch and re-solves it.",
    params: { profile: defRef("SketchShape") },
    required: ["profile"],
    result:
      "{featureId, shape: {kind, entityIds, dimensions: {role: name}}, dof, regions, revision, committed, errors}",
  }),
  "sketch.addPolyline": sketchEdit(addAxisConstrainedPolyline, {
    summary:
      "Adds connected lines through `points` (closed: back to the first point). Axis-aligned segments get horizontal/vertical constraints unless autoConstrain is false; construction lines never bound a profile (use one as a revolve axis).",
    params: { points: pointList, closed: optionOff, construction: optionOff, autoConstrain: optionOn },
    required: ["points"],
    result: "{featureId, pointIds, lineIds, dof, regions, revision, committed, errors}",
  }),
  "sketch.addArc": sketchEdit(addArc, {
    summary: "Adds a counter-clockwise arc from `start` to `end` around `center`.",
    params: { center: point, start: point, end: point, construction: optionOff },
    required: ["center", "start", "end"],
    result: "{featureId, entityIds: [center, start, end, arc], dof, regions, revision, committed}",
  }),
  "sketch.addConstraint": sketchEdit(addSketchConstraint, {
    summary:
      "Adds a geometric constraint (see $defs.SketchConstraint for the refs per kind) and re-solves; a conflicting or redundant constraint fails with sketchConflict.",
    params: { kind: defRef("SketchConstraintKind"), refs: constraintRefsSchema },
    required: ["kind", "refs"],
    result: "{featureId, constraintId, dof, regions, revision, committed}",
  }),
  "sketch.addDimension": sketchEdit(addNamedDimension, {
    summary:
      "Adds a driving dimension (value in mm / degrees, or an expression over other dimension names) and re-solves the sketch to it.",
    params: { kind: defRef("SketchDimensionKind"), refs: dimensionRefsSchema, ...dimensionSize, name: dimensionName },
    required: ["kind", "refs"],
    anyOf: ["value", "expression"],
    result: "{featureId, dimensionId, name, value, dof, regions, revision, committed}",
  }),
  "sketch.setDimension": sketchEdit(setDimension, {
    summary:
      'Changes a dimension (by id or name, e.g. "d3") to a value or expression; the sketch re-solves and dependent features re-evaluate (the History-panel dimension edit).',
    params: { dimension: nonEmptyStringSchema, ...dimensionSize },
    required: ["dimension"],
    anyOf: ["value", "expression"],
    result: "{featureId, dimensionId, name, value, dof, regions, revision, committed, errors}",
  }),
  "sketch.deleteItems": sketchEdit(deleteItems, {
    summary:
      "Deletes entities, constraints or dimensions by id (curves take their unused points, constraints/dimensions on deleted geometry go with them).",
    params: { ids: idListSchema },
    required: ["ids"],
    result: "{featureId, dof, regions, revision, committed, errors}",
  }),
  "sketch.addSpline": sketchEdit(addSpline, {
    summary:
      'Adds a spline: `fit` (default) passes through `points` with end tangent handles (constrain tangency with sketch.addConstraint "tangent" to a line/arc/spline sharing its end point); `control` uses `points` as control polygon. `closed` ends on the first point.',
    params: { points: pointList, mode: oneOf("fit", "control"), closed: optionOff, construction: optionOff },
    required: ["points"],
    result: "{featureId, entityId, pointIds, handleIds, dof, regions, revision, committed}",
  }),
  "sketch.addEllipse": sketchEdit(addEllipse, {
    summary:
      "Adds an ellipse (or, with `arc: [startDeg, endDeg]` parametric angles, an elliptical arc) at `center` with the major axis along `angle` degrees. `dimension: true` adds the two axis radii as dimensions.",
    params: {
      center: point,
      majorRadius: positiveNumberSchema,
      minorRadius: positiveNumberSchema,
      angle: numberSchema,
      arc: point,
      dimension: optionOff,
      construction: optionOff,
    },
    required: ["center", "majorRadius", "minorRadius"],
    result: "{featureId, entityId, entityIds, dof, regions, revision, committed}",
  }),
  "sketch.addSlot": sketchEdit(addSlot, {
    summary:
      "Adds a slot of `width` between the centres `start` and `end` (dimensioned centre distance and width unless `dimension: false`); with `arcCenter` an arc slot along the circle through `start` (counter-clockwise to the angle of `end`, `clockwise: true` the other way).",
    params: {
      start: point,
      end: point,
      width: positiveNumberSchema,
      arcCenter: point,
      clockwise: optionOff,
      dimension: optionOn,
      construction: optionOff,
    },
    required: ["start", "end", "width"],
    result: "{featureId, curveIds, entityIds, dof, regions, revision, committed}",
  }),
  "sketch.addPolygon": sketchEdit(addPolygon, {
    summary:
      "Adds a regular polygon on a construction circle of `radius`: inscribed (vertices on the circle, default) or circumscribed (`inscribed: false`, edges tangent to it); `angle` turns the first vertex / edge midpoint.",
    params: {
      center: point,
      radius: positiveNumberSchema,
      sides: { type: "integer", minimum: 3, maximum: 64, default: 6 },
      inscribed: optionOn,
      angle: numberSchema,
      construction: optionOff,
    },
    required: ["center", "radius"],
    result: "{featureId, lineIds, centerId, circleId, dof, regions, revision, committed}",
  }),
  "sketch.addText": sketchEdit(addText, {
    summary:
      "Adds text at `position` (its anchor on the baseline: start, middle or end by `align`): `height` is the cap height (mm), `angle` degrees, `font` a sketch.fonts id (default the bundled Inter, SIL OFL 1.1). Every glyph becomes a closed profile (counters stay open) for extrude/emboss. On a face that looks to -X, +Y or -Z the text runs against u, so that it reads from outside: begin it at the far end, or centre it.",
    params: {
      text: nonEmptyStringSchema,
      position: point,
      height: positiveNumberSchema,
      angle: numberSchema,
      font: { type: "string", default: DEFAULT_FONT_ID },
      align: oneOf("left", "center", "right"),
      construction: optionOff,
    },
    required: ["text", "position", "height"],
    result: "{featureId, entityId, anchorId, missingCharacters, dof, regions, revision, committed}",
  }),
  "sketch.mirror": sketchEdit(mirror, {
    summary:
      "Mirrors curves/points `ids` about the line `axis`; the copies are tied to the originals by symmetric constraints (they follow later edits).",
    params: { ids: idListSchema, axis: nonEmptyStringSchema },
    required: ["ids", "axis"],
    result: "{featureId, createdIds, dof, regions, revision, committed}",
  }),
  "sketch.pattern": sketchEdit(pattern, {
    summary:
      "Repeats curves/points `ids`: linear (`direction`, `spacing` — a spacing dimension drives every copy; with `count2`, `direction2`, `spacing2` a grid in two directions) or circular (`center`, `angle` total degrees, 360 = full turn); `count` includes the original. The pattern is recorded (`patternId`) so count/count2/angle stay editable (sketch.editPattern).",
    params: {
      ids: idListSchema,
      mode: oneOf("linear", "circular"),
      count: patternCount,
      direction: point,
      spacing: positiveNumberSchema,
      count2: patternCount,
      direction2: point,
      spacing2: positiveNumberSchema,
      center: point,
      centerPointId: nonEmptyStringSchema,
      angle: numberSchema,
    },
    required: ["ids", "count"],
    result: "{featureId, patternId, createdIds, dof, regions, revision, committed}",
  }),
  "sketch.editPattern": sketchEdit(editPattern, {
    summary:
      "Changes a recorded sketch pattern (sketches.list → patterns): `count`, `count2` (two-direction linear patterns) or `angle` (circular, total degrees). The copies are rebuilt from the sources; spacing dimensions, direction lines and the centre stay.",
    params: { patternId: nonEmptyStringSchema, count: patternCount, count2: patternCount, angle: numberSchema },
    required: ["patternId"],
    result: "{featureId, patternId, pattern, dof, regions, revision, committed}",
  }),
  "sketch.offset": sketchEdit(offset, {
    summary:
      "Offsets each curve of `ids` with its chain (connected curves; `single: true` only the curve) by `distance`: closed loops to the `outside` (default) or `inside`, open chains to the `left`/`right` of the curve direction. Lines and arcs offset exactly; ellipses, elliptical arcs and splines become fit splines through their true offset. New, unconstrained geometry.",
    params: {
      ids: idListSchema,
      distance: positiveNumberSchema,
      side: oneOf("outside", "inside", "left", "right"),
      single: optionOff,
    },
    required: ["ids", "distance"],
    result: "{featureId, createdIds, dof, regions, revision, committed}",
  }),
  "sketch.roundCorner": sketchEdit(roundCorner, {
    summary:
      "Fillets (radius `size`, tangent to both curves) or chamfers (set-back `size`, a chord on arcs) the corner at point `point` between two of: lines, arcs, elliptical arcs, splines (also a cusp, where both curves leave in the same direction); the corner point stays as a virtual sharp on lines and (elliptical) arcs so dimensions to it survive, a spline keeps the piece from the new end. A smooth (already tangent) junction is refused with the reason.",
    params: { point: nonEmptyStringSchema, size: positiveNumberSchema, mode: oneOf("fillet", "chamfer") },
    required: ["point", "size"],
    result: "{featureId, createdIds, dof, regions, revision, committed}",
  }),
  "sketch.disconnect": sketchEdit(disconnect, {
    summary:
      "Disconnect (Redov3E): curves meeting at each given shared point get a point of their own (same position; the first curve keeps the original with its constraints/dimensions); given coincident constraints, or those on a given point, are removed. The curves can then move apart.",
    params: { ids: idListSchema },
    required: ["ids"],
    result: "{featureId, createdIds, dof, regions, revision, committed}",
  }),
  "sketch.project": sketchEdit(project, {
    summary:
      "Projects a body `edge` or the boundary of a `face` into the sketch along its normal (construction unless `construction: false`). Associative: the projected geometry follows the source on re-evaluation; a lost source keeps it frozen with a warning.",
    params: { edge: defRef("EdgeInput"), face: defRef("FaceInput"), construction: optionOn },
    result: "{featureId, projectionId, entityIds, dof, regions, revision, committed}",
  }),
  "sketch.unlinkProjection": sketchEdit(unlinkProjection, {
    summary:
      "Unlinks projected geometry (Redov3E `Linked` off): `ids` are projection ids or ids of projected curves/points. The geometry stays as ordinary sketch geometry (free, editable, construction flag kept) and no longer follows its source; project again to link.",
    params: { ids: idListSchema },
    required: ["ids"],
    result: "{featureId, unlinked, entityIds, dof, regions, revision, committed}",
  }),
  "sketch.setReference": sketchEdit(setReference, {
    summary:
      "Makes a dimension (by id or name) a reference (driven) dimension that only measures, or driving again with `reference: false`.",
    params: { dimension: nonEmptyStringSchema, reference: optionOn },
    required: ["dimension"],
    result: "{featureId, dimensionId, name, reference, dof, regions, revision, committed}",
  }),
  "sketch.renameDimension": sketchEdit(renameDimension, {
    summary:
      "Renames a dimension (by id or name). The sketch's formulas that read the old name follow, and so do feature fields that read it as `<Sketch>.<name>` (e.g. `Sketch1.d2`, the sketch's History name without spaces).",
    params: { dimension: nonEmptyStringSchema, name: dimensionName },
    required: ["dimension", "name"],
    result: "{featureId, dimensionId, name, dof, regions, revision, committed}",
  }),
};
