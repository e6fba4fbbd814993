import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { compareText } from "#foundation/model/references/topology-keys.ts";

import type { AnnotatedItem, AnnotationAnchor } from "./anchor.ts";

export interface LabelCandidate {
  readonly item: AnnotatedItem;
  /** The best place on the item itself that fits: beside it, a label would name a neighbour. */
  readonly findPlace: (fits: (at: Vec2) => boolean) => Vec2 | null;
}

/** In pixels. */
export const labelRadius = (width: number, height: number): number =>
  Math.round(Math.max(9, Math.min(16, Math.min(width, height) / 48)));

/** Labels what is seen best, as far as there is room. */
export function placeLabels(
  candidates: readonly LabelCandidate[],
  limit: number,
  width: number,
  height: number,
): readonly AnnotationAnchor[] {
  const radius = labelRadius(width, height);
  const placed: AnnotationAnchor[] = [];
  const isFree = ([x, y]: Vec2): boolean => placed.every(({ at }) => Math.hypot(at[0] - x, at[1] - y) >= 2.2 * radius);
  const isWhole = ([x, y]: Vec2): boolean => x > radius && y > radius && x < width - radius && y < height - radius;
  for (const { item, findPlace } of candidates.toSorted((a, b) => compareItems(a.item, b.item))) {
    if (placed.length >= limit) break;
    const at = findPlace((place) => isWhole(place) && isFree(place)) ?? findPlace(isFree);
    if (at) placed.push({ ...item, at });
  }
  return placed;
}

const compareItems = (a: AnnotatedItem, b: AnnotatedItem): number =>
  b.visible - a.visible || compareText(a.bodyId, b.bodyId) || compareText(a.key ?? "", b.key ?? "");
