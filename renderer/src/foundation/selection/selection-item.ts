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
export type SelectionItemOf<Kind extends SelectionKind> = Extract<SelectionItem, { readonly kind: Kind }>;
