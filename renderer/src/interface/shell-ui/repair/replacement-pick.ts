/*
 * Decides whether a picked item can replace a missing reference, and writes the accepted value
 * into a copy of the step. `validateReplacementPick` looks at the kind of the missing reference
 * and answers with a value to store or a reason to show; `setAtPath` then puts that value where
 * the lost one was. Nothing here changes the store or its arguments, so the caller has to commit
 * the returned step.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { HolePlacement } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { sketchHoleCentres } from "#foundation/model/feature-kinds/modeling/holes/hole-centres.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import type { FieldPath, MissingReference } from "./missing-references.ts";

type Replacement = { readonly ok: true; readonly value: unknown } | { readonly ok: false; readonly reason: string };

/**
 * Null, false and an empty string all refuse, which lets the callers pass a failed `&&` straight
 * in.
 */
const orRefuse = (value: object | string | null | false, reason: string): Replacement =>
  value ? { ok: true, value } : { ok: false, reason };

/** What the step stores in place of the missing reference, or why the pick won't do. */
export function validateReplacementPick(
  { kind, listed, placements = [] }: Pick<MissingReference, "kind" | "listed" | "placements">,
  item: SelectionItem,
  { evaluation, features }: Pick<DocumentState, "evaluation" | "features">,
): Replacement {
  switch (kind) {
    case "face":
      if (item.kind !== "face") return { ok: false, reason: "Pick a face." };
      return orRefuse(faceRefAt(evaluation, item.bodyId, item.faceKey), "That face is not evaluated.");
    case "edge":
      if (item.kind !== "edge") return { ok: false, reason: "Pick an edge." };
      return orRefuse(edgeRefAt(evaluation, item.bodyId, item.edgeKey), "That edge is not evaluated.");
    case "body":
      // A face or an edge carries a `bodyId` too, so picking either one stands for its body.
      return orRefuse("bodyId" in item && item.bodyId, "Pick a body.");
    case "sketch":
      return orRefuse(item.kind === "sketchProfile" && item.featureId, "Pick a sketch.");
    case "profile": {
      if (item.kind !== "sketchProfile") return { ok: false, reason: "Pick a sketch profile." };
      const { featureId, regionKey } = item;
      return {
        ok: true,
        value: { kind: "sketch", featureId, ...(regionKey !== undefined && { regions: [regionKey] }) },
      };
    }
    case "outline": {
      if (item.kind !== "sketchProfile") return { ok: false, reason: "Pick a sketch profile." };
      // Without a picked region the first profile of the sketch is taken. The region stays
      // undefined when the sketch isn't evaluated or encloses nothing, and the pick is refused.
      const { featureId, regionKey: region = findSketch(evaluation, featureId)?.profiles[0]?.key } = item;
      return orRefuse(region !== undefined && { kind: "sketch", featureId, region }, "That sketch has no profile.");
    }
    case "curve": {
      if (item.kind !== "sketchCurve" || !listed) return { ok: false, reason: "Pick a sketch curve." };
      const { holder, sketchField, curvesField, present } = listed;
      // Curves of one list share a sketch, so those still present are kept only when the pick lies
      // in that sketch. With `line0` present, picking `line1` there gives `line0, line1`; a pick
      // in another sketch gives that curve alone.
      const others = holder[sketchField] === item.featureId ? present : [];
      // The set keeps a curve that is already listed from appearing twice.
      const curves = [...new Set([...others, item.entityId])];
      return { ok: true, value: { ...holder, [sketchField]: item.featureId, [curvesField]: curves } };
    }
    case "holes": {
      const places = holesIn(item, features);
      const added = places.filter((place) => !placements.some((known) => sameContent(known, place)));
      // Refusal depends on the places found, not on those added. Picking a circle that already has
      // a hole is therefore accepted, and merely drops the lost placement.
      return orRefuse(places.length > 0 && [...placements, ...added], "Pick a circle, or a sketch with points.");
    }
    case "plane":
      return orRefuse(planeOf(item, evaluation), "Pick a construction plane or a planar face.");
    case "axis":
      return orRefuse(axisOf(item, evaluation), "Pick a construction axis, a straight edge or a world axis.");
  }
}

/** The circle that was picked, or else every place for a hole in its sketch. */
function holesIn(item: SelectionItem, features: readonly FeatureRecord[]): readonly HolePlacement[] {
  if (item.kind !== "sketchCurve" && item.kind !== "sketchProfile") return [];
  const sketch = sketchFeatureById(features, item.featureId);
  const places = sketch ? sketchHoleCentres(sketch) : [];
  // For a profile the region key is tried as the id of a circle, so clicking inside a circle can
  // pick just that one. If nothing matches, the whole sketch is meant.
  const picked = item.kind === "sketchCurve" ? item.entityId : item.regionKey;
  const circle = places.filter((place) => place.kind === "sketchPoint" && place.entityId === picked);
  return circle.length > 0 ? circle : places;
}

function planeOf(item: SelectionItem, evaluation: EvaluationResult): PlaneRef | null {
  const datum = item.kind === "datum" && constructionRefOf(evaluation, item.featureId);
  // A datum may be a plane or an axis; only a plane has a `frame`, as only an axis has a `line`.
  if (datum && "frame" in datum) return datum;
  const face = item.kind === "face" && faceRefAt(evaluation, item.bodyId, item.faceKey);
  // A face without a normal in its signature isn't flat and can't carry a plane.
  return face && face.signature.normal ? { kind: "face", face } : null;
}

function axisOf(item: SelectionItem, evaluation: EvaluationResult): AxisRef | null {
  if (item.kind === "worldAxis") return { kind: "world", axis: item.axis };
  const datum = item.kind === "datum" && constructionRefOf(evaluation, item.featureId);
  if (datum && "line" in datum) return datum;
  const edge = item.kind === "edge" && edgeRefAt(evaluation, item.bodyId, item.edgeKey);
  // A circular edge gives an axis as well as a straight one; other curves are refused.
  return edge && ["line", "circle"].includes(edge.signature.curve) ? { kind: "edge", edge } : null;
}

/**
 * Copies what lies along the path, and shares the rest. No step may list a thing twice: when its list holds the value
 * already, the place goes.
 */
export function setAtPath(step: FeatureRecord, [field, ...rest]: FieldPath, value: unknown): FeatureRecord {
  // An empty path means that the value holds fields of the step itself, so they are laid over it.
  if (field === undefined) return isRecord(value) ? { ...step, ...value } : step;
  return { ...step, [field]: replaced(step[field], rest, value) };
}

function replaced(holder: unknown, [key, ...rest]: FieldPath, value: unknown): unknown {
  // The end of the path: the value takes the place of whatever was there.
  if (key === undefined) return value;
  if (Array.isArray(holder)) {
    const place = Number(key);
    // Only the last key can drop an entry. With `body:e, body:gone`, place 1 and the value
    // `body:e`, the list becomes `body:e` alone; with `body:f` it becomes `body:e, body:f`.
    return rest.length === 0 && holder.some((held) => isSameThing(held, value))
      ? holder.toSpliced(place, 1)
      : holder.with(place, replaced(holder[place], rest, value));
  }
  // A holder that is neither a list nor a record is returned unchanged, so no structure is
  // invented along a broken path.
  return isRecord(holder) ? { ...holder, [key]: replaced(holder[key], rest, value) } : holder;
}

/** Two ids, or two references to one face or edge. */
const isSameThing = (a: unknown, b: unknown): boolean =>
  isRecord(a) && isRecord(b) ? isString(a.key) && a.key === b.key && a.bodyId === b.bodyId : a === b;
