/*
 * Turns clicks into the elements a body is split with, and words a list of them. A pick first
 * becomes one element holding a single piece; toggling then merges it into the held list or takes
 * it out again. The functions keep no state and return new values, so the caller stores the list.
 * The summary counts pieces, not elements, because one element can hold several curves or edges.
 */
import { countsText } from "#foundation/basics/text/count-text.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { replaceItem, toggleId, toggleListItem } from "#foundation/basics/values/toggle-item.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { imagePlaneOf } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import type { SplitElement } from "#foundation/model/feature-kinds/modeling/split.ts";
import { sketchProfileRef } from "#foundation/model/feature-kinds/profile-ref.ts";
import { isSameRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pickedEdgeRef, pickedFaceRef, pickPlaneReference } from "#store/tools/picked-references.ts";

/**
 * Tries an edge, then a plane, then a face. The order matters: a face that yields a plane
 * reference becomes a plane element, and the face element is left for the rest. Null means the
 * pick can't split.
 */
export function splitElementOfPick(
  pick: DraftPick,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): SplitElement | null {
  if (pick.kind === "sketchProfile")
    return { kind: "profile", profile: sketchProfileRef(pick.featureId, pick.regionKey) };
  if (pick.kind === "sketchLine") return { kind: "curves", featureId: pick.featureId, curves: [pick.entityId] };
  if (pick.kind === "image") {
    const plane = imagePlaneOf(features, pick.featureId);
    return plane ? { kind: "image", imageId: pick.featureId, plane } : null;
  }
  const edge = pickedEdgeRef(pick, evaluation);
  if (edge) return { kind: "edges", edges: [edge] };
  const plane = pickPlaneReference(pick, evaluation);
  if (plane) return { kind: "plane", plane };
  const face = pickedFaceRef(pick, evaluation);
  return face && { kind: "face", face };
}

/** The curves of one sketch make one element, and so do the edges of one body. */
export function toggleSplitElement(elements: readonly SplitElement[], element: SplitElement): readonly SplitElement[] {
  // With a and b held for a sketch, clicking b leaves a; clicking a as well empties the list, and
  // the whole element goes.
  if (element.kind === "curves") {
    const partner = elements
      .filter((held) => held.kind === "curves")
      .find((held) => held.featureId === element.featureId);
    const curves = element.curves.reduce((held, id) => toggleId(held, id), partner?.curves ?? []);
    return replaceItem(elements, partner, curves.length > 0 ? [{ ...element, curves }] : []);
  }
  if (element.kind === "edges") {
    // The first edge speaks for the whole element, which holds because edges are merged per body.
    const bodyId = element.edges[0]?.bodyId;
    const partner = elements.filter((held) => held.kind === "edges").find((held) => held.edges[0]?.bodyId === bodyId);
    const edges = element.edges.reduce((held, edge) => toggleListItem(held, edge, isSameRef), partner?.edges ?? []);
    return replaceItem(elements, partner, edges.length > 0 ? [{ ...element, edges }] : []);
  }
  // Compared by content, since each click builds a new object.
  return toggleListItem(elements, element, sameContent);
}

/** "3 sketch curves, 1 plane". */
export function splitElementSummary(elements: readonly SplitElement[], faceNoun: string): string {
  const nouns = {
    plane: "plane",
    profile: "profile",
    face: faceNoun,
    curves: "sketch curve",
    edges: "edge",
    image: "image",
  };
  // Keyed by noun in order of first appearance: two sketches with 2 and 1 curves give 3 under
  // "sketch curve".
  const counts = new Map<string, number>();
  for (const element of elements) {
    const noun = nouns[element.kind];
    counts.set(noun, (counts.get(noun) ?? 0) + pieceCount(element));
  }
  return countsText([...counts].map(([noun, count]) => [count, noun]));
}

function pieceCount(element: SplitElement): number {
  if (element.kind === "curves") return element.curves.length;
  return element.kind === "edges" ? element.edges.length : 1;
}
