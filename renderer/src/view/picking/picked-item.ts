/*
 * Turns what the pointer hit into what gets selected, and tells handles apart from the rest.
 */
import { referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { PickTarget } from "./pick-target.ts";

/** What a click selects; a double click takes the whole body or sketch. Handles aren't selected. */
export function pickedItem(target: PickTarget | null, isDouble: boolean): SelectionItem | null {
  switch (target?.kind) {
    case "body":
    case "face":
    case "edge": {
      const meshId = referenceMeshIdOf(target.bodyId);
      // Comes before the double click is looked at: a reference mesh is selected whole either way.
      if (meshId !== null) return { kind: "mesh", meshId };
      return isDouble ? { kind: "body", bodyId: target.bodyId } : target;
    }
    case "sketchProfile":
      // Without the regionKey the item stands for the whole sketch.
      return isDouble ? { kind: "sketchProfile", featureId: target.featureId } : target;
    case "datum":
    case "sketchCurve":
    case "worldAxis":
      return target;
    case "sketchLine":
    case "extrudeHandle":
    case "moveHandle":
    case "moveTile":
    case "toolHandle":
    // A null target ends up here, since the optional chaining yields undefined.
    case undefined:
      return null;
  }
}

/**
 * False for a sketchLine, although pickedItem answers null for it too.
 */
export const isHandle = (target: PickTarget | null): boolean =>
  target?.kind === "extrudeHandle" ||
  target?.kind === "moveHandle" ||
  target?.kind === "moveTile" ||
  target?.kind === "toolHandle";
