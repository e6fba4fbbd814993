import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { BooleanFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

/** A body in the folder of the component that it took up. */
interface Place {
  readonly key: string;
  readonly folderId: string;
}

const isBoolean = (step: FeatureRecord): step is BooleanFeature => step.kind === "boolean";

const usesUpTools = ({ operation, keepTools, keepTarget }: BooleanFeature): boolean =>
  operation === "union" && !keepTools && !keepTarget;

/** Only for a loose body: one that the user has filed stays there. */
function placeAfter({ targetBodyId, toolBodyIds }: BooleanFeature, before: DocumentState): Place | null {
  const { parent } = itemsStore.getState();
  const { ownerOf } = currentAssemblyScene(before).membership;
  const key = bodyItemKey(targetBodyId);
  const part = toolBodyIds.find((id) => ownerOf.get(id)?.startsWith("component:"));
  const folderId = part === undefined ? undefined : parent[bodyItemKey(part)];
  return folderId === undefined || parent[key] !== undefined || ownerOf.has(targetBodyId) ? null : { key, folderId };
}

/**
 * A part that is united with a loose body may live on under that body's name. Joints go on moving it: the body comes into
 * the part's folder, and leaves it with undo.
 */
export function keepJoinedBodiesMoving(): void {
  let places = new Map<string, Place>();
  documentStore.subscribe((state, former) => {
    if (state.documentGeneration !== former.documentGeneration) places = new Map();
    else if (state.features !== former.features) {
      const [now, before] = [state, former].map(({ features }) => new Set(features.map(({ id }) => id)));
      for (const step of state.features.filter(isBoolean).filter(usesUpTools)) {
        const place = before?.has(step.id) || places.has(step.id) ? null : placeAfter(step, former);
        if (place) places.set(step.id, place);
      }
      for (const [stepId, { key, folderId }] of places) {
        const items = itemsStore.getState();
        const { [key]: current, ...others } = items.parent;
        const [isThere, wasThere] = [now?.has(stepId), before?.has(stepId)];
        if (isThere && !wasThere && current === undefined) {
          items.setItemsMeta({ ...items, parent: { ...others, [key]: folderId } });
        } else if (wasThere && !isThere && current === folderId) items.setItemsMeta({ ...items, parent: others });
      }
    }
  });
}
