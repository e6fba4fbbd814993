/*
 * Picks a face or an edge of a shown model by a point in space, so that a test needs no keys. Both
 * ways pool the items of all bodies, each with its body's id, and let nearest choose.
 */
import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";

import type { ShownModel } from "./shown-model.ts";

function nearest<Item>(items: readonly Item[], placeOf: (item: Item) => Vec3, point: Vec3): Item {
  // Sorts a copy, and stably: of two items equally far away, the earlier one wins. An empty list
  // gives no item and throws below.
  const [item] = items.toSorted((a, b) => vecDistance(placeOf(a), point) - vecDistance(placeOf(b), point));
  if (!item) throw new Error("The model is empty");
  return item;
}

/** The face whose centroid lies nearest. */
export function faceNear({ result }: ShownModel, ...point: Vec3): SelectionItemOf<"face"> {
  const all = result.bodies.flatMap(({ id, faces }) => faces.map((face) => ({ id, face })));
  const { id, face } = nearest(all, (item) => item.face.centroid, point);
  return { kind: "face", bodyId: id, faceKey: face.key };
}

/** The edge whose midpoint lies nearest. */
export function edgeNear({ result }: ShownModel, ...point: Vec3): SelectionItemOf<"edge"> {
  const all = result.bodies.flatMap(({ id, edges }) => edges.map((edge) => ({ id, edge })));
  const { id, edge } = nearest(all, (item) => item.edge.midpoint, point);
  return { kind: "edge", bodyId: id, edgeKey: edge.key };
}
