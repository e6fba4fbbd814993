/*
 * Decides whether a clicked item can serve a step, and words the refusal when it can't. Items
 * carry only ids and keys, so tests that depend on a shape first look the face, edge or datum up
 * in the evaluation, and what isn't found there is refused. The tests also get the picks of all
 * steps, which the two that compare bodies rely on. They change nothing, so an item can be offered
 * to several steps in turn.
 */
import type { Datum } from "#foundation/model/evaluation/datum.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { faceShapeKind } from "#foundation/model/references/align-reference.ts";
import { isStraightOrRound } from "#foundation/model/references/face-and-edge-refs.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";

/** What each step of a session holds. */
export type Picks = readonly (readonly SelectionItem[])[];

export interface PickContext {
  readonly evaluation: EvaluationResult;
}

/** Says why the step can't take the pick; null when it can. */
export type PickTest = (pick: SelectionItem, picks: Picks, context: PickContext) => string | null;

/**
 * Undefined for another kind of item as well as for a face or body that the evaluation lacks, so
 * callers need only one check.
 */
export function pickedFace({ evaluation }: PickContext, pick: SelectionItem): ResultFace | undefined {
  const body = pick.kind === "face" ? findBody(evaluation, pick.bodyId) : undefined;
  // The kind is asked again because TypeScript doesn't narrow `pick` from `body` being set.
  return body && pick.kind === "face" ? findFace(body, pick.faceKey) : undefined;
}

function pickedEdge({ evaluation }: PickContext, pick: SelectionItem): ResultEdge | undefined {
  const body = pick.kind === "edge" ? findBody(evaluation, pick.bodyId) : undefined;
  return body && pick.kind === "edge" ? findEdge(body, pick.edgeKey) : undefined;
}

/**
 * False as well when the evaluation has no datums or lacks this one.
 */
export const isDatumOfKind = ({ evaluation }: PickContext, featureId: string, kind: Datum["kind"]): boolean =>
  evaluation.datums?.some((datum) => datum.featureId === featureId && datum.kind === kind) ?? false;

/**
 * Datums, world axes and sketch items belong to no body and give undefined.
 */
export const bodyIdOf = (pick: SelectionItem): string | undefined => ("bodyId" in pick ? pick.bodyId : undefined);

/** The body that a click on it, or on a face or an edge of it, stands for. */
export function pickedBody(pick: SelectionItem): SelectionItemOf<"body"> | null {
  const bodyId = bodyIdOf(pick);
  // Without the face or edge key, "a.plane" and "a/line" both become body a, and so count as the
  // same pick.
  return bodyId === undefined ? null : { kind: "body", bodyId };
}

/**
 * A sketch profile passes by its kind, without a lookup; a face has to be evaluated, since its
 * surface decides.
 */
export const acceptProfile: PickTest = (pick, _picks, context) => {
  if (pick.kind === "sketchProfile") return null;
  const face = pickedFace(context, pick);
  if (!face) return "Click a sketch profile or a planar face.";
  return face.surface === "plane" ? null : "Only planar faces work as a profile.";
};

/** Faces or edges of a single body; `noun` is the plural of the kind. */
export const acceptOnOneBody =
  (kind: "face" | "edge", noun: string): PickTest =>
  (pick, picks, context) => {
    if (pick.kind !== kind) return `Click ${noun}.`;
    // The kind is settled by now, so only the lookup for that kind can find something.
    if (!(pickedFace(context, pick) ?? pickedEdge(context, pick))) return `That ${kind} is not evaluated.`;
    // One held pick is enough to compare with, as those after it had to match it. With a/line
    // held, b/line is refused; the first pick of all may be on any body.
    const first = firstPick(picks, (held) => held.kind === kind);
    return !first || bodyIdOf(first) === pick.bodyId ? null : `All ${noun} must be on one body.`;
  };

/**
 * Searches the steps in order, not just the one being filled.
 */
function firstPick(picks: Picks, isSought: (held: SelectionItem) => boolean): SelectionItem | undefined {
  for (const step of picks) {
    const found = step.find(isSought);
    if (found) return found;
  }
  return undefined;
}

export const acceptBody: PickTest = (pick) => (bodyIdOf(pick) === undefined ? "Click a body (or a face of it)." : null);

/** A body that the given step does not hold. */
export const acceptOtherBody =
  (step: number): PickTest =>
  (pick, picks, context) => {
    // Has to come first: items without a body all have the id undefined, and would otherwise match
    // each other below.
    const refusal = acceptBody(pick, picks, context);
    if (refusal !== null) return refusal;
    // Compares bodies and not items, so a.plane is refused when the step holds body a.
    const isTarget = picks[step]?.some((held) => bodyIdOf(held) === bodyIdOf(pick)) ?? false;
    return isTarget ? "That body is already the target." : null;
  };

export const acceptPlane: PickTest = (pick, _picks, context) => {
  if (pick.kind === "datum") {
    return isDatumOfKind(context, pick.featureId, "plane") ? null : "Click a construction plane, not an axis.";
  }
  // An edge, a body or a face that isn't evaluated has no surface here and gets the same refusal
  // as a curved face.
  const isPlanar = pickedFace(context, pick)?.surface === "plane";
  return isPlanar ? null : "Click a planar face or a construction plane.";
};

export const acceptAxis: PickTest = (pick, _picks, context) => {
  if (pick.kind === "worldAxis") return null;
  if (pick.kind === "datum") {
    return isDatumOfKind(context, pick.featureId, "axis") ? null : "Click a construction axis, not a plane.";
  }
  // Reached by everything but world axes and datums; a face finds no edge and is told what to
  // click.
  const edge = pickedEdge(context, pick);
  if (!edge) return "Click a straight edge, a construction axis or a world axis.";
  return isStraightOrRound(edge) ? null : "The axis must be straight or circular.";
};

/**
 * Tries the item as a face, then as an edge. A whole body is neither, so it is refused even though
 * other tests take it.
 */
export const acceptAlignReference: PickTest = (pick, _picks, context) => {
  const face = pickedFace(context, pick);
  if (face) return faceShapeKind(face) ? null : "Click a planar, cylindrical, conical or spherical face.";
  const edge = pickedEdge(context, pick);
  if (!edge) return "Click a face or an edge.";
  return isStraightOrRound(edge) ? null : "Click a straight or round edge.";
};
