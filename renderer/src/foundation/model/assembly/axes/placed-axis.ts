/*
 * Derives one resolved axis from another, either with its sense reversed about the same origin or
 * carried along by a rigid transform; both return a new axis and leave the given one as it was.
 */
import { vecNegate } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { ResolvedAxis } from "../assembly-document.ts";

/** The same line, pointing the other way. */
export const reversedAxis = ({ origin, direction }: ResolvedAxis): ResolvedAxis => ({
  origin,
  direction: vecNegate(direction),
});

export const movedAxis = ({ origin, direction }: ResolvedAxis, transform: RigidTransform): ResolvedAxis => ({
  origin: transformPointBy(transform, origin),
  direction: transformDirectionBy(transform, direction),
});
