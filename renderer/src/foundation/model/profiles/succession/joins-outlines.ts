import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import { boundaryIds } from "../sketch-profile.ts";

import { insidesOfOutlines } from "./lasting-outlines.ts";
import type { Drawing } from "./region-changes.ts";

/** Whether a step on these regions takes in what lies on both sides of an outline, as of a plate and its ears. */
export function joinsOutlines(named: ReadonlySet<string>, drawing: Drawing): boolean {
  const edges = [...named].flatMap((key) => {
    const region = drawing.regions.get(key);
    return region ? boundaryIds(region).map((id) => ({ id, sample: region.sample })) : [];
  });
  const insides = insidesOfOutlines(drawing, new Set(edges.map(({ id }) => id)));
  const sides = new Map<string, boolean>();
  return edges.some(({ id, sample }) => {
    const inside = insides.get(id);
    if (!inside) return false;
    const isInside = pointInPolygon(sample, inside);
    const side = sides.get(id) ?? isInside;
    sides.set(id, side);
    return side !== isInside;
  });
}
