import { anyPerpendicular, vecAdd, vecCross, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxDistance, type Box3 } from "#foundation/geometry/box3.ts";

import {
  areCoaxial,
  axialOverlap,
  cylinderCrests,
  type RoundAxis,
  type ThreadCrest,
} from "../crests/cylinder-crest.ts";
import type { ResultBody } from "../evaluation/result-body.ts";

/** Between the radii of a pin and its bore. What is pressed or screwed in overlaps. */
const LEAST_GAP = -0.5;
const MOST_GAP = 1;
/** Of what a bore holds, by the radius in there: a screw has a head, but of a motor only the shaft is in the bore. */
const WIDEST_HEAD = 2.5;
/** How much further a round part may reach to one side than to another: a square nut does, and a lever more. */
const MOST_UNEVEN = 1.5;

/**
 * What holds a screw, pin, bearing or wheel: the bodies in whose bores it is, or else those on whose pins. None for a
 * part that isn't round about that axis, as a lever, which turns there.
 */
export function roundHolders(part: ResultBody, bodies: readonly ResultBody[]): readonly ResultBody[] {
  const box: Box3 = [part.min, part.max];
  const near = bodies.filter((body) => body !== part && boxDistance(box, [body.min, body.max]) === 0);
  if (near.length === 0) return [];
  const pins = cylinderCrests(part).filter(({ internal }) => !internal);
  const around = near.filter((body) =>
    pins.some((pin) => isFitted(pin, body) && evenReach(part, pin) <= WIDEST_HEAD * pin.radius),
  );
  if (around.length > 0) return around;
  const bores = cylinderCrests(part).filter(({ internal }) => internal);
  return near.filter((body) => bores.some((bore) => isFitted(bore, body) && evenReach(part, bore) < Infinity));
}

type Round = Pick<ThreadCrest, "radius" | "internal">;

/** By their radii alone, whichever of them is the pin. */
export function isPinInBore(a: Round, b: Round): boolean {
  const gap = a.internal ? a.radius - b.radius : b.radius - a.radius;
  return a.internal !== b.internal && gap >= LEAST_GAP && gap <= MOST_GAP;
}

/** Whether the body has a bore for the pin, or a pin for the bore. */
const isFitted = (crest: ThreadCrest, body: ResultBody): boolean =>
  cylinderCrests(body).some(
    (other) => isPinInBore(crest, other) && areCoaxial(crest, other) && axialOverlap(crest, other) > 0.001,
  );

/** From the axis to the side; infinite for a part that reaches further to some sides than to others. */
function evenReach({ mesh: { positions } }: ResultBody, { origin, dir }: RoundAxis): number {
  const u = anyPerpendicular(dir);
  const v = vecCross(dir, u);
  const reaches = [0, 1, 2, 3, 4, 5, 6, 7].map((eighth) => {
    const angle = (eighth * Math.PI) / 4;
    const [x, y, z]: Vec3 = vecAdd(vecScale(u, Math.cos(angle)), vecScale(v, Math.sin(angle)));
    let furthest = -Infinity;
    for (let at = 0; at + 2 < positions.length; at += 3) {
      const reach = (positions[at] ?? 0) * x + (positions[at + 1] ?? 0) * y + (positions[at + 2] ?? 0) * z;
      if (reach > furthest) furthest = reach;
    }
    return furthest - (origin[0] * x + origin[1] * y + origin[2] * z);
  });
  const furthest = Math.max(...reaches);
  return furthest <= MOST_UNEVEN * Math.min(...reaches) ? furthest : Infinity;
}
