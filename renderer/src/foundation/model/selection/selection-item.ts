/*
 * Defines the records that name a thing in the model by its ids and keys, and decides whether two
 * records name the same thing. The kind field tells the variants apart: once it is compared, the
 * ids of that variant can be read on both sides. Equality goes by content, so two records built
 * separately can be equal.
 */
import type { WorldAxis } from "../references/axis-refs.ts";

/** What a selection, a hover or a pick refers to. */
export type SelectionItem =
  | { readonly kind: "body"; readonly bodyId: string }
  | { readonly kind: "face"; readonly bodyId: string; readonly faceKey: string }
  | { readonly kind: "edge"; readonly bodyId: string; readonly edgeKey: string }
  /** Without a region the sketch as a whole. */
  | { readonly kind: "sketchProfile"; readonly featureId: string; readonly regionKey?: string }
  | { readonly kind: "feature"; readonly featureId: string }
  | { readonly kind: "mesh"; readonly meshId: string }
  /** A construction plane, axis or point. */
  | { readonly kind: "datum"; readonly featureId: string }
  | { readonly kind: "sketchCurve"; readonly featureId: string; readonly entityId: string }
  | { readonly kind: "worldAxis"; readonly axis: WorldAxis };

export type SelectionKind = SelectionItem["kind"];
/**
 * For "face" this gives the variant with bodyId and faceKey.
 */
export type SelectionItemOf<Kind extends SelectionKind> = Extract<SelectionItem, { readonly kind: Kind }>;

export function selectionItemsEqual(a: SelectionItem, b: SelectionItem): boolean {
  if (a === b) return true;
  switch (a.kind) {
    case "body":
      return b.kind === "body" && a.bodyId === b.bodyId;
    case "face":
      return b.kind === "face" && a.bodyId === b.bodyId && a.faceKey === b.faceKey;
    case "edge":
      return b.kind === "edge" && a.bodyId === b.bodyId && a.edgeKey === b.edgeKey;
    case "sketchProfile":
      // A missing regionKey equals only another missing one, so the whole sketch differs from each
      // of its regions.
      return b.kind === "sketchProfile" && a.featureId === b.featureId && a.regionKey === b.regionKey;
    case "sketchCurve":
      return b.kind === "sketchCurve" && a.featureId === b.featureId && a.entityId === b.entityId;
    case "feature":
    case "datum":
      // Comparing the kinds keeps a feature and a datum with the same featureId apart.
      return b.kind === a.kind && a.featureId === b.featureId;
    case "mesh":
      return b.kind === "mesh" && a.meshId === b.meshId;
    case "worldAxis":
      return b.kind === "worldAxis" && a.axis === b.axis;
  }
}
