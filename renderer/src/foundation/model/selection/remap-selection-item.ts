import type { EvaluationResult } from "../evaluation/evaluation-result.ts";
import { findBody, findEdge, findFace } from "../evaluation/find-topology.ts";

import type { SelectionItem } from "./selection-item.ts";

/**
 * What the item refers to after a new evaluation: the very same item when nothing changed for it, one with the face's
 * or edge's new key, or null when the thing is gone.
 */
export function remapSelectionItem(
  item: SelectionItem,
  result: EvaluationResult,
  featureIds: ReadonlySet<string>,
): SelectionItem | null {
  switch (item.kind) {
    case "body":
      return findBody(result, item.bodyId) ? item : null;
    case "face": {
      const body = findBody(result, item.bodyId);
      const face = body && findFace(body, item.faceKey);
      if (!face) return null;
      return face.key === item.faceKey ? item : { ...item, faceKey: face.key };
    }
    case "edge": {
      const body = findBody(result, item.bodyId);
      const edge = body && findEdge(body, item.edgeKey);
      if (!edge) return null;
      return edge.key === item.edgeKey ? item : { ...item, edgeKey: edge.key };
    }
    case "sketchProfile": {
      const { featureId, regionKey } = item;
      const sketch = result.sketches.find((candidate) => candidate.featureId === featureId);
      return sketch && (regionKey === undefined || sketch.profiles.some(({ key }) => key === regionKey)) ? item : null;
    }
    case "sketchCurve": {
      const sketch = result.sketches.find(({ featureId }) => featureId === item.featureId);
      return sketch?.curves.some(({ entityId }) => entityId === item.entityId) ? item : null;
    }
    case "feature":
      return featureIds.has(item.featureId) ? item : null;
    case "datum":
      return result.datums?.some(({ featureId }) => featureId === item.featureId) ? item : null;
    // Neither is a matter of the evaluation.
    case "mesh":
    case "worldAxis":
      return item;
  }
}
