import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { SampledPath } from "../path/path-samples.ts";

/** The border of a profile, counter-clockwise about the normal. */
export interface Outline {
  readonly curve: SampledPath;
  readonly center: Vec3;
  /** On the side to which the loft goes on. */
  readonly normal: Vec3;
}

/** Each profile's own normal, since a loft may bend by any angle. */
export const travelNormals = (profiles: readonly Omit<Outline, "curve">[], periodic: boolean): readonly Vec3[] =>
  profiles.map(({ center, normal }, index) => {
    const centerAt = (other: number) => profiles[periodic ? wrapped(other, profiles.length) : other]?.center ?? center;
    return vecScale(normal, vecDot(vecSub(centerAt(index + 1), centerAt(index - 1)), normal) < 0 ? -1 : 1);
  });

/** The same place on a loop of that length, from 0 up to the length. */
export const wrapped = (position: number, length: number): number => ((position % length) + length) % length;
