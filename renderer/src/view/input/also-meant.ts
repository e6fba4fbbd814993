import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { PlaneEquation } from "#foundation/viewing/section/section-plane.ts";
import { pickedItem } from "#view/picking/picked-item.ts";
import { shownFaceHits } from "#view/picking/surface-point.ts";

import type { ViewPort } from "./view-port.ts";

/** In millimetres: more than the meshes of two faces in one plane are apart. */
const FLUSH_GAP = 1e-3;

/**
 * What a click may mean besides what it hit: of faces that lie in one place, as where a body ends flush with another,
 * the picture shows any. Then whatever is seen around the pointer.
 */
export function alsoMeant(
  view: Pick<ViewPort, "rayAt" | "targetsNear" | "visibleBodies">,
  place: Vec2,
  radiusPx: number,
  cut: PlaneEquation | null,
): readonly SelectionItem[] {
  const ray = view.rayAt(place);
  const hits = ray ? shownFaceHits(view.visibleBodies(), ray, cut) : [];
  const flush = hits.filter(({ t }) => t - (hits[0]?.t ?? t) <= FLUSH_GAP);
  return [
    ...flush.map(({ bodyId, faceKey }) => ({ kind: "face", bodyId, faceKey }) as const),
    ...view.targetsNear(place, radiusPx).flatMap((target) => pickedItem(target, false) ?? []),
  ];
}
