/*
 * Walks through a draft of any shape and collects what it refers to as selection items. A record
 * that is a reference ends the descent there; any other gives the items of its id fields and then
 * those of its nested values. Items come in the order of the walk, and repeated ones stay.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

type Fields = Readonly<Record<string, unknown>>;

/**
 * Takes one string or a list of them alike; undefined gives an empty list.
 */
const texts = (value: unknown): readonly string[] => [value].flat().filter((each) => typeof each === "string");

/** What a draft, or a part of one, refers to. All tools hold the same few forms of reference. */
export function referencedItems(value: unknown): readonly SelectionItem[] {
  if (Array.isArray(value)) return value.flatMap(referencedItems);
  if (!isRecord(value)) return [];
  return referredTo(value) ?? [...listedById(value), ...Object.values(value).flatMap(referencedItems)];
}

/** Null for a record that is no reference. */
function referredTo(fields: Fields): readonly SelectionItem[] | null {
  // The order of the tests matters: a topology reference comes first, told by its signature as
  // face or edge, and curves win over regions. `{ kind: "sketch", featureId: "s", regions: ["a",
  // "b"] }` gives two profiles; without regions it gives one for the whole sketch.
  const { kind, bodyId, key, signature, featureId } = fields;
  if (typeof bodyId === "string" && typeof key === "string" && isRecord(signature)) {
    return ["surface" in signature ? { kind: "face", bodyId, faceKey: key } : { kind: "edge", bodyId, edgeKey: key }];
  }
  if (typeof featureId !== "string") return null;
  if (kind === "construction") return [{ kind: "datum", featureId }];
  const curves = texts(fields["curves"] ?? fields["entityId"]);
  if (curves.length > 0) return curves.map((entityId) => ({ kind: "sketchCurve", featureId, entityId }));
  const regions = texts(fields["regions"] ?? fields["region"] ?? fields["regionKey"]);
  if (regions.length > 0) return regions.map((regionKey) => ({ kind: "sketchProfile", featureId, regionKey }));
  return kind === "sketch" ? [{ kind: "sketchProfile", featureId }] : [];
}

/**
 * Entity ids mean something only within a sketch, so without a `sketchId` they give nothing.
 */
const listedById = ({ bodyId, bodyIds, sketchIds, datumIds, sketchId, entityIds }: Fields): SelectionItem[] => [
  ...[...texts(bodyId), ...texts(bodyIds)].map((id) => ({ kind: "body", bodyId: id }) as const),
  ...texts(sketchIds).map((featureId) => ({ kind: "sketchProfile", featureId }) as const),
  ...texts(datumIds).map((featureId) => ({ kind: "datum", featureId }) as const),
  ...texts(sketchId).flatMap((featureId) =>
    texts(entityIds).map((entityId) => ({ kind: "sketchCurve", featureId, entityId }) as const),
  ),
];
