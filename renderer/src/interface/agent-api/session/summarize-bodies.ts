import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { folderNamesAround, pruneItemsMeta, withItemNames } from "#foundation/model/items/items-meta.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

import { bodySummary, type BodySummary } from "../references/descriptions.ts";

/** Clients speak with the user about bodies, so they learn the names and the folders that the user gave them. */
export function summarizeBodies(bodies: readonly ResultBody[]): readonly BodySummary[] {
  const steps = new Set(documentStore.getState().features.map(({ id }) => id));
  const items = pruneItemsMeta(itemsStore.getState(), steps);
  return withItemNames(bodies, items).map((body) =>
    // The folders of its file are no longer its own once the user has moved it.
    bodySummary({ ...body, itemPath: folderNamesAround(bodyItemKey(body.id), items) }),
  );
}
