/*
 * Walks the fields of a step and lists the references that the evaluated model doesn't answer,
 * each with its path and, where stored geometry allows, a ghost of its former place. Two functions
 * call each other on the way down, one for records and one for single values, and lengthen the
 * path as they go. The shape of a value, not the kind of the step, decides which check applies.
 * The evaluation, the steps and the step's error travel along unchanged in one `Model`.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt, findBody, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { isDeletedRegion } from "#foundation/model/feature-kinds/profile-ref.ts";
import { frameFromNormal, isPlaneFrame, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { parseDerivedSketchId } from "#foundation/model/sketch/ids.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";

/** Where a reference was. */
export type ReferenceGhost =
  | { readonly kind: "plane"; readonly frame: PlaneFrame; readonly center: Vec3; readonly size: number }
  | { readonly kind: "axis"; readonly point: Vec3; readonly dir: Vec3; readonly size: number }
  | { readonly kind: "point"; readonly point: Vec3 };

/** The keys and list indexes that lead from a step to one of its values. */
export type FieldPath = readonly (string | number)[];

/**
 * For `curve` the path leads to the record that lists the curves, which can be the step itself
 * with an empty path. For `holes` it leads to the whole `placements` list, otherwise to the
 * reference itself.
 */
export interface MissingReference {
  readonly path: FieldPath;
  readonly kind: "face" | "edge" | "body" | "sketch" | "profile" | "outline" | "curve" | "holes" | "plane" | "axis";
  readonly label: string;
  readonly ghost: ReferenceGhost | null;
  /** Where it was drawn. */
  readonly sketchId?: string;
  /** What lists curves of a sketch, with those that are still there. */
  readonly listed?: ListedCurves;
  /** The places of holes that are still there. */
  readonly placements?: readonly unknown[];
}

/** A record that names a sketch and some of its curves, and the names of the fields in which it does. */
interface ListedCurves {
  readonly holder: Fields;
  readonly sketchField: string;
  readonly curvesField: string;
  /**
   * In their old order, and possibly empty.
   */
  readonly present: readonly string[];
}

/**
 * What a single check answers; the walk adds the path, which the checks don't build.
 */
type Missing = Omit<MissingReference, "path">;
type Fields = Readonly<Record<string, unknown>>;

interface Model {
  readonly evaluation: EvaluationResult;
  readonly features: readonly FeatureRecord[];
  /** Why the step fails. */
  readonly error: string;
  /** The edges that the kernel missed. Later steps may have changed others, so the model alone doesn't tell them. */
  readonly lostEdges: readonly string[] | undefined;
}

/**
 * Typed `unknown` because path parts are looked up in it, and those can be numbers or undefined.
 */
const BODY_FIELDS = new Set<unknown>(["bodyId", "targetBodyId"]);
const BODY_LISTS = new Set<unknown>(["bodyIds", "toolBodyIds", "targetBodyIds"]);
const CURVE_FIELDS = [
  ["featureId", "curves"],
  ["sketchId", "entityIds"],
] as const;
/**
 * What a record says about itself. Skipping `signature` also keeps the walk out of stored
 * geometry.
 */
const OWN_FIELDS = new Set(["id", "name", "kind", "signature"]);
/**
 * For the ghost of an axis, and of a plane whose reference has no usable shown center and size.
 */
const DATUM_SIZE = 20;

/**
 * The references of a step of any kind that the model no longer answers, or answers with several pieces, in the order of
 * its fields.
 */
export const findMissingReferences = (
  step: FeatureRecord,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): readonly MissingReference[] => {
  const error = evaluation.errors[step.id] ?? "";
  const isLost = /^(?:Missing|Ambiguous) reference/u.test(error);
  // Undefined for any other error, or when no keys were reported; edges are then looked up in the
  // model.
  const lostEdges = isLost ? evaluation.errorRefs?.[step.id]?.edgeKeys : undefined;
  return missingInFields(step, [], { evaluation, features, error, lostEdges });
};

function missingInFields(fields: Fields, path: FieldPath, model: Model): readonly MissingReference[] {
  const curves = missingCurves(fields, model);
  // The curve lists are walked again here, but `missingId` ignores strings under their field
  // names, so no curve is reported twice.
  const others = Object.entries(fields).flatMap(([key, value]) =>
    OWN_FIELDS.has(key) ? [] : missingIn(value, [...path, key], model),
  );
  return curves ? [{ ...curves, path }, ...others] : others;
}

function missingIn(value: unknown, path: FieldPath, model: Model): readonly MissingReference[] {
  const at = (missing: Missing | null): readonly MissingReference[] => (missing ? [{ ...missing, path }] : []);
  if (Array.isArray(value)) {
    // One lost hole turns the whole list into a single entry, and its elements are not walked.
    // Otherwise each placement is searched for references of its own.
    const holes = path.at(-1) === "placements" && missingHoles(value, model);
    return holes ? at(holes) : value.flatMap((element, index) => missingIn(element, [...path, index], model));
  }
  if (isString(value)) return at(missingId(value, path, model));
  if (!isRecord(value)) return [];

  const { kind, bodyId, key, signature, featureId } = value;
  const { evaluation, lostEdges } = model;
  if (isString(bodyId) && isString(key) && isRecord(signature)) {
    if ("surface" in signature) {
      // An ambiguous face can still be found under its key, so the lookup alone would pass it.
      // With key `top`, an error that starts `Ambiguous reference: face "top"` makes it count as
      // missing all the same.
      const isClear = !model.error.startsWith(`Ambiguous reference: face "${key}"`);
      return at(hasFace(bodyId, key, signature, model) && isClear ? null : missingFace(signature));
    }
    if ("curve" in signature) {
      // Where the kernel gave a list, it alone decides: an edge that isn't on it counts as there,
      // even if a later step changed it and the lookup would fail.
      const isThere = lostEdges ? !lostEdges.includes(key) : edgeRefAt(evaluation, bodyId, key);
      return at(isThere ? null : missingEdge(signature));
    }
  }
  // A record that lists curves of an existing sketch skips these checks and goes to
  // `missingInFields`, which reports the lost curves. If the sketch is gone, the checks by kind
  // come first.
  if (isString(featureId) && !(Array.isArray(value.curves) && hasSketch(featureId, model))) {
    if (kind === "construction") return at(missingDatum(featureId, value, model));
    if (kind === "sketch" && isString(value.region)) {
      const isThere = hasProfile(featureId, { regions: [value.region] }, model);
      return at(isThere ? null : { ...unseen("outline", "sketch profile"), sketchId: featureId });
    }
    if (kind === "sketch") {
      const isThere = hasProfile(featureId, value, model);
      return at(isThere ? null : { ...unseen("profile", "sketch profile"), sketchId: featureId });
    }
    if (kind === "sketchLine") return at(hasCurve(featureId, value.entityId, model) ? null : unseen("axis"));
  }
  return missingInFields(value, path, model);
}

/** A flat side that was redrawn as an arc holds no sketch or hole any more. */
function hasFace(bodyId: string, key: string, { normal }: Fields, { evaluation }: Model): boolean {
  const face = faceRefAt(evaluation, bodyId, key);
  // Only a reference that stored a normal demands one of the face; without it, finding the key is
  // enough.
  return face !== null && (!isVec3(normal) || face.signature.normal !== null);
}

const unseen = (kind: Missing["kind"], label: string = kind): Missing => ({ kind, label, ghost: null });

function missingId(id: string, path: FieldPath, model: Model): Missing | null {
  const field = path.findLast(isString);
  // A lone id stands right under its field, but in a list the last part is an index: for
  // `["toolBodyIds", 2]` the nearest string is `toolBodyIds`. Strings under other fields are not
  // taken for ids, apart from `sketchIds` below.
  if (BODY_FIELDS.has(path.at(-1)) || BODY_LISTS.has(field))
    return findBody(model.evaluation, id) ? null : unseen("body");
  return field === "sketchIds" && !hasSketch(id, model) ? unseen("sketch") : null;
}

/** A suppressed sketch is as lost to the kernel as a deleted one. */
const hasSketch = (sketchId: string, { features, evaluation }: Model): boolean =>
  features.some(({ id, kind, suppressed }) => id === sketchId && kind === "sketch" && !suppressed) ||
  (parseDerivedSketchId(sketchId) !== undefined && evaluation.sketches.some(({ featureId }) => featureId === sketchId));

/** Of a sketch that is rolled back nothing is known. */
function hasCurve(sketchId: string, entityId: unknown, model: Model): boolean {
  const curves = findSketch(model.evaluation, sketchId)?.curves;
  // The sketch has to exist first. Without that test a deleted sketch, which has no evaluated
  // curves either, would pass as one that is rolled back.
  return hasSketch(sketchId, model) && (!curves || curves.some((curve) => curve.entityId === entityId));
}

function missingCurves(holder: Fields, model: Model): Missing | null {
  for (const [sketchField, curvesField] of CURVE_FIELDS) {
    const [sketchId, curves] = [holder[sketchField], holder[curvesField]];
    if (!isString(sketchId) || !Array.isArray(curves)) continue;
    const present = curves.filter(isString).filter((id) => hasCurve(sketchId, id, model));
    // An empty list misses nothing. Entries that aren't strings were filtered out above, so they
    // make the lengths differ and count as lost. The first pair of fields that fits the record
    // decides, and the second is then not tried.
    if (present.length === curves.length) return null;
    return { ...unseen("curve", "sketch curve"), sketchId, listed: { holder, sketchField, curvesField, present } };
  }
  return null;
}

function missingHoles(placements: readonly unknown[], model: Model): Missing | null {
  // Only placements of the kind `sketchPoint` can be lost; all others stay in the list.
  const isLost = (placement: unknown): placement is Fields =>
    isRecord(placement) && placement.kind === "sketchPoint" && !hasEntity(placement, model);
  // The first lost hole gives the sketch id for the entry, even if others lie in different
  // sketches.
  const lost = placements.find(isLost);
  if (!lost) return null;
  const present = placements.filter((placement) => !isLost(placement));
  return {
    ...unseen("holes", "circle or sketch for the holes"),
    ...(isString(lost.featureId) && { sketchId: lost.featureId }),
    placements: present,
  };
}

/** Of a sketch that another step has copied only the curves are known. */
function hasEntity({ featureId, entityId }: Fields, model: Model): boolean {
  // False means that there is no such sketch, null that it exists without a step that holds its
  // entities. Null passes, false doesn't.
  const sketch = isString(featureId) && hasSketch(featureId, model) && sketchFeatureById(model.features, featureId);
  return sketch === null || (sketch !== false && sketch.entities.some(({ id }) => id === entityId));
}

/** Of a sketch that is rolled back nothing is known, so nothing is missed. */
function hasProfile(sketchId: string, { regions }: Fields, model: Model): boolean {
  if (!hasSketch(sketchId, model)) return false;
  const sketch = findSketch(model.evaluation, sketchId);
  // Without a list of regions the existence of the sketch is enough.
  if (!sketch || !Array.isArray(regions)) return true;
  const isThere = (region: unknown): boolean => sketch.profiles.some(({ key }) => key === region);
  // A deleted region is excused while another listed one is still there: a present A with a
  // deleted B passes, B alone doesn't. An empty list passes.
  return regions.every(
    (region) => isThere(region) || (isString(region) && isDeletedRegion(region) && regions.some(isThere)),
  );
}

function missingFace({ centroid, normal, area }: Fields): Missing {
  if (!isVec3(centroid)) return unseen("face");
  // Half the side of a square of the same area, but at least 2: an area of 400 gives 20 / 2 = 10,
  // and 9 gives 1.5, raised to 2. A negative area counts as 0, which keeps NaN out of the root.
  const size = Math.max(2, Math.sqrt(isFiniteNumber(area) ? Math.max(area, 0) : 0) / 2);
  const ghost: ReferenceGhost = isVec3(normal)
    ? { kind: "plane", frame: frameFromNormal(normal, centroid), center: centroid, size }
    : { kind: "point", point: centroid };
  return { kind: "face", label: "face", ghost };
}

function missingEdge({ midpoint, direction, length }: Fields): Missing {
  if (!isVec3(midpoint)) return unseen("edge");
  // Half the length, so the ghost can reach equally far to both sides of the midpoint, but at
  // least 1: 30 gives 15, and 1.2 gives 0.6, raised to 1.
  const size = Math.max(1, isFiniteNumber(length) ? length / 2 : 0);
  const ghost: ReferenceGhost = isVec3(direction)
    ? { kind: "axis", point: midpoint, dir: direction, size }
    : { kind: "point", point: midpoint };
  return { kind: "edge", label: "edge", ghost };
}

function missingDatum(id: string, { frame, shown, line }: Fields, { evaluation }: Model): Missing | null {
  // Undefined when the datum is gone or the evaluation has no datums at all.
  const found = evaluation.datums?.find(({ featureId }) => featureId === id)?.kind;
  if (isPlaneFrame(frame)) {
    // The kind has to match too: an id that now belongs to an axis doesn't answer a reference to a
    // plane.
    if (found === "plane") return null;
    const place =
      isRecord(shown) && isVec3(shown.center) && isFiniteNumber(shown.size)
        ? { center: shown.center, size: shown.size }
        : { center: frame.origin, size: DATUM_SIZE };
    return { kind: "plane", label: "construction plane", ghost: { kind: "plane", frame, ...place } };
  }
  // A record with neither a plane frame nor a complete line gives no entry.
  if (found === "axis" || !isRecord(line) || !isVec3(line.point) || !isVec3(line.dir)) return null;
  const ghost = { kind: "axis", point: line.point, dir: line.dir, size: DATUM_SIZE } as const;
  return { kind: "axis", label: "construction axis", ghost };
}
