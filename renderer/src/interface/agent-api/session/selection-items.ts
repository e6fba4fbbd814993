import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

/** What names the item, by its kind; meshes and datums can't be selected through the API. */
const NAMED_BY: ReadonlyMap<unknown, readonly string[]> = new Map([
  ["body", ["bodyId"]],
  ["face", ["bodyId", "faceKey"]],
  ["edge", ["bodyId", "edgeKey"]],
  ["sketchProfile", ["featureId"]],
  ["feature", ["featureId"]],
  ["sketchCurve", ["featureId", "entityId"]],
  ["worldAxis", ["axis"]],
]);

const isSelectionItem = (value: unknown): value is SelectionItem =>
  isRecord(value) && (NAMED_BY.get(value.kind)?.every((name) => isString(value[name])) ?? false);

/** The schema of the method has refused all else. */
export const readSelectionItems = (items: unknown): readonly SelectionItem[] =>
  Array.isArray(items) ? items.filter(isSelectionItem) : [];
