/*
 * Finds the hole or post in or on which parts will be after a move, and gives its face, axis and a
 * point on that axis. Each part's own round faces are moved and matched with those of the bodies
 * whose boxes it then meets; the widest match of all parts wins. Flat contacts play no role, so
 * without a round match there is no hold.
 */
import { footOnLine } from "#foundation/basics/math/vec3.ts";
import { boxDistance, movedBox } from "#foundation/geometry/box3.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";

import { areCoaxial, axialExtent, crestFaceRef, cylinderCrests, type ThreadCrest } from "../crests/cylinder-crest.ts";
import type { ResultBody } from "../evaluation/result-body.ts";
import type { RoundHold } from "../references/round-hold.ts";

import { isPinInBore } from "./round-holders.ts";

/** The hole or post that parts will be in or on once they are moved so; the widest of several. */
export function roundHoldOf(
  parts: readonly ResultBody[],
  placement: RigidTransform,
  others: readonly ResultBody[],
): RoundHold | undefined {
  const [widest] = parts
    .flatMap((part) => {
      const box = movedBox([part.min, part.max], placement);
      // Boxes have to touch or overlap; even a small gap rules a body out.
      const near = others.filter(({ min, max }) => boxDistance(box, [min, max]) === 0);
      return near.length > 0 ? cylinderCrests(part).flatMap((crest) => sidesAround(crest, placement, near)) : [];
    })
    .toSorted((a, b) => b.radius - a.radius);
  if (!widest) return undefined;
  const { face, origin, dir } = widest;
  return { face: crestFaceRef(widest), at: footOnLine(face.centroid, origin, dir), along: dir, area: face.area };
}

function sidesAround(
  crest: ThreadCrest,
  placement: RigidTransform,
  bodies: readonly ResultBody[],
): readonly ThreadCrest[] {
  const { origin, dir, radius, internal } = crest;
  const placed = {
    origin: transformPointBy(placement, origin),
    dir: transformDirectionBy(placement, dir),
    radius,
    internal,
  };
  const [from, to] = axialExtent(crest, crest);
  return bodies.flatMap(cylinderCrests).filter((side) => {
    // Radii and axis alone would also match a bore further along the same line, hence the overlap
    // below.
    if (!isPinInBore(placed, side) || !areCoaxial(placed, side)) return false;
    const [lo, hi] = axialExtent(side, placed);
    // A pin from 0 to 10 in a bore from 6 to 20 shares 4; one that ends where the bore begins
    // shares 0 and is dropped.
    return Math.min(to, hi) - Math.max(from, lo) > 0.001;
  });
}
