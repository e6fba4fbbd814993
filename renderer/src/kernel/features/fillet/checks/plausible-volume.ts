import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { isMadeBy } from "../blended-face.ts";
import type { SelectedEdges } from "../select-edges.ts";
import { sharpestAngle } from "../sharpest-angle.ts";

/** What the volumes of two bodies with free-form faces may be off by, as a share. */
const VOLUME_NOISE = 1e-4;
/** Between curved faces a blend may dip a little to the wrong side: by this share of its size. */
const WRONG_SIDE = 0.1;

/**
 * Whether a blend of that size can have changed the volume so. Where faces run into one another tangentially, the
 * library may keep the wrong piece of one, and its own check still calls the solid valid.
 */
export function hasPlausibleVolume(
  context: KernelContext,
  selected: SelectedEdges,
  blended: NamedShape,
  { featureId, size }: { readonly featureId: string; readonly size: number },
): boolean {
  const { body, edges, original = body.shape } = selected;
  const before = context.volumeOf(original);
  const change = context.volumeOf(blended.shape) - before;
  const area = blended.faces.reduce((sum, face) => sum + (isMadeBy(featureId, face) ? face.area : 0), 0);
  const excess = Math.abs(change) - VOLUME_NOISE * Math.abs(before);
  if (excess <= WRONG_SIDE * size * area) return true;
  const contrary = change > 0 ? "convex" : "concave";
  if (edges.every((edge) => convexityOfEdge(context, body, edge) === contrary)) return false;
  // So many radii deep a ball sits in the sharpest of the edges.
  return excess <= size * area || excess <= (size * area) / Math.cos(sharpestAngle(context, selected) / 2);
}
