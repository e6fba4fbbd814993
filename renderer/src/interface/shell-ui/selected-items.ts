import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import {
  bodyItemKey,
  datumItemKey,
  imageItemKey,
  meshItemKey,
  sketchItemKey,
  type ItemKey,
} from "#foundation/model/items/item-keys.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

/** The row of the Items panel that something selected belongs to; null when it has none. */
export function itemKeyOfSelection(item: SelectionItem, features: readonly FeatureRecord[]): ItemKey | null {
  switch (item.kind) {
    case "body":
    case "face":
    case "edge":
      return bodyItemKey(item.bodyId);
    case "sketchProfile":
    case "sketchCurve":
      return sketchItemKey(item.featureId);
    case "mesh":
      return meshItemKey(item.meshId);
    case "datum":
      return datumItemKey(item.featureId);
    case "feature":
      return features.find(({ id }) => id === item.featureId)?.kind === "referenceImage"
        ? imageItemKey(item.featureId)
        : null;
    case "worldAxis":
      return null;
  }
}

/** The selected bodies, then those that selected faces and edges belong to. */
export function bodiesOfSelection({ selection }: { readonly selection: readonly SelectionItem[] }): readonly string[] {
  const whole = selection.flatMap((item) => (item.kind === "body" ? [item.bodyId] : []));
  const parts = selection.flatMap((item) => (item.kind === "face" || item.kind === "edge" ? [item.bodyId] : []));
  return [...new Set([...whole, ...parts])];
}
