/*
 * Turns the current selection into the first draft of a split. The selected whole bodies are what
 * gets split, the first of them as the main one, and the other selected items become split
 * elements. A lone element goes to its own field where it has one, several go to `elements`, and
 * with none a plane through the middle of the main body does the splitting.
 */
import { nonEmpty, withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import { boxCentre, boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import type { SplitElement, SplitFeature } from "#foundation/model/feature-kinds/modeling/split.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { pickToReference, type DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftSource } from "#store/tools/draft-tool.ts";
import { selectedOfKind, selectedWholeBodyIds } from "#store/tools/selected-references.ts";

import { itemsBox } from "../axes-and-planes/items-box.ts";
import { worldPlaneThrough } from "../axes-and-planes/plane-controls.ts";

import { splitElementOfPick, toggleSplitElement } from "./elements.ts";

/** Holds at most one of `elements`, `profile` and `surface`; without any the plane splits. */
export interface SplitDraft
  extends
    FeatureDraft,
    Pick<SplitFeature, "bodyId" | "bodyIds" | "plane" | "profile" | "surface" | "elements" | "keepOriginal"> {
  readonly kind: "split";
}

/**
 * Applied as changes, this clears the three fields that take precedence over the plane and leaves
 * the plane itself alone.
 */
export const BY_PLANE = { elements: undefined, profile: undefined, surface: undefined } as const;

/**
 * The plane can't be tested directly, since a draft holds one even when something else splits. An
 * empty `elements` list still counts as present here.
 */
export const splitsByPlane = ({ elements, profile, surface }: SplitDraft): boolean => !(elements ?? profile ?? surface);

export const splitBodyIds = ({ bodyId, bodyIds = [] }: SplitDraft): readonly string[] => [bodyId, ...bodyIds];

export function createSplitDraft(source: DraftSource): DraftCreation<SplitDraft> {
  const [bodyId, ...others] = selectedWholeBodyIds(source);
  if (bodyId === undefined) return { ok: false, reason: "Select the bodies to split (and optionally a planar face)." };
  const elements = splitElementsFromSelection(source);
  const [first, second] = elements;
  // Two or more elements stay together; a single one goes through splittingBy; none leaves the
  // default plane below in force.
  const splitter: FieldChanges<SplitDraft> = second ? { elements } : first ? splittingBy(first) : {};
  const box = itemsBox(source.evaluation, { bodyIds: [bodyId] });
  // The box is needed for the default plane, so a missing one is no obstacle when the selection
  // brings a plane or a list of elements.
  if (!box && !splitter.elements && !splitter.plane) return { ok: false, reason: "The body is not evaluated yet." };
  // The XY plane only fills the field when there is no box: a selected plane replaces it, and
  // `elements` takes precedence over it.
  const draft: SplitDraft = { kind: "split", bodyId, plane: box ? midPlaneOf(box) : worldPlaneThrough("XY") };
  return { ok: true, draft: withFields(draft, { bodyIds: nonEmpty(others), ...splitter }) };
}

/** A single plane, profile or cylinder has a field of its own, which every release reads. */
export function splittingBy(element: SplitElement): FieldChanges<SplitDraft> {
  // The result names just the field it sets. On a draft that already has another splitter, the
  // caller must clear that one as well to keep at most one.
  if (element.kind === "plane") return { plane: element.plane };
  if (element.kind === "profile") return { profile: element.profile };
  const isCylinder = element.kind === "face" && element.face.signature.surface === "cylinder";
  return isCylinder ? { surface: element.face } : { elements: [element] };
}

/** Kind by kind. */
function splitElementsFromSelection(source: DraftSource): readonly SplitElement[] {
  // The order follows this list of kinds, not the order of selection. A selected feature is tried
  // both as a datum and as an image, and a pick that yields no element is dropped below.
  const picks: readonly DraftPick[] = [
    ...(["face", "datum", "sketchProfile", "sketchCurve", "edge"] as const)
      .flatMap((kind) => selectedOfKind(source, kind))
      .flatMap((item) => pickToReference(item) ?? []),
    ...selectedOfKind(source, "feature").flatMap(({ featureId }) =>
      (["datum", "image"] as const).map((kind) => ({ kind, featureId })),
    ),
  ];
  return picks
    .flatMap((pick) => splitElementOfPick(pick, source.evaluation, source.features) ?? [])
    .reduce<readonly SplitElement[]>((held, element) => toggleSplitElement(held, element), []);
}

/** Across the longest side. */
function midPlaneOf(box: Box3): PlaneRef {
  // A box of 40 by 10 by 5 is longest in x and gets a YZ plane through its centre; 10 by 10 by 30
  // gets XY. On a tie x goes before y and y before z, so a cube gets YZ.
  const [x, y, z] = boxSize(box);
  const acrossYOrZ = y >= z ? "XZ" : "XY";
  return worldPlaneThrough(x >= y && x >= z ? "YZ" : acrossYOrZ, boxCentre(box));
}
