/*
 * Turns an item into a string, so that sets can compare items by what they name. Two separate
 * records with the same ids give equal keys, which comparing the objects themselves would not.
 */
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { PickTarget } from "./pick-target.ts";

/** Equal for two items exactly when they name the same thing, whether picked or selected. */
export function selectionKey(item: SelectionItem | PickTarget): string {
  // There is no default case, so a kind added to either union needs its own key here.
  switch (item.kind) {
    case "body":
      return `body|${item.bodyId}`;
    case "mesh":
      return `mesh|${item.meshId}`;
    case "face":
      return `face|${item.bodyId}|${item.faceKey}`;
    case "edge":
      return `edge|${item.bodyId}|${item.edgeKey}`;
    case "sketchProfile":
      return `sketch|${item.featureId}|${item.regionKey ?? ""}`;
    case "sketchLine":
    // The kind stays in the key, so a line and a curve with the same entity id remain distinct.
    case "sketchCurve":
      return `${item.kind}|${item.featureId}|${item.entityId}`;
    case "feature":
    case "datum":
      return `${item.kind}|${item.featureId}`;
    case "worldAxis":
      return `worldAxis|${item.axis}`;
    case "extrudeHandle":
      return "handle|extrude";
    case "moveHandle":
      return `handle|move|${item.axis}`;
    case "moveTile":
      return `handle|tile|${item.plane}`;
    case "toolHandle":
      return `handle|${item.handle}`;
  }
}
