import { roomToMove } from "../../direct/offset/room-to-move.ts";
import type { KernelContext } from "../../model/kernel-context.ts";

import type { WallOptions } from "./hollow-solid.ts";
import type { Hollowing } from "./read-shell.ts";

/** How much, in millimetres, must be left of a rounding for the library to manage. */
const LEAST_RADIUS = 0.01;
/** Each wall that grows takes a few tenths of a second. */
const MOST_WALLS = 60;

/**
 * A request for walls thin enough to leave something of each rounded edge, all of which then get the thickness that
 * was asked for; the roundings drown in them. Null when none is in the way.
 */
export function startBelowRoundEdges(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  { solid, openFaces, thicknesses }: Hollowing,
  { thickness, outward, ...options }: WallOptions,
): { readonly request: Hollowing; readonly options: WallOptions } | null {
  if (outward) return null;
  const walls = [...topologyOf(solid.shape).faces.entries()].filter(([index]) => !openFaces.has(index));
  const radius = Math.min(...walls.map(([, face]) => roomToMove(oc, face, "inwards")));
  if (radius >= thickness + LEAST_RADIUS || walls.length > MOST_WALLS) return null;
  return {
    request: {
      solid,
      openFaces,
      thicknesses: new Map(walls.map(([index]) => [index, thicknesses.get(index) ?? thickness])),
    },
    options: { ...options, thickness: 0.9 * radius, outward },
  };
}
