/*
 * Builds the straight arrows for drafts that carry a movement vector. Each arrow reads the
 * vector's share along its direction and writes back that share alone, so arrows at right angles
 * don't disturb one another.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecAcross, vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftHandle, HandleSnap } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

export interface MoveDirection {
  readonly label: string;
  readonly prefix: string;
  readonly dir: Vec3;
}

type MoveDraft = FeatureDraft & { readonly vector: Vec3 };

export const NO_MOVE: Vec3 = [0, 0, 0];

/**
 * The test is exact, which works because the arrows round to six decimals and leave no tiny
 * remainders.
 */
export const isNoMove = (vector: Vec3): boolean => vector.every((component) => component === 0);

/** An arrow for each direction, which changes only the vector's share along it. They travel with the vector. */
export const moveHandles = <Draft extends MoveDraft>(
  { vector }: Draft,
  from: Vec3,
  directions: readonly MoveDirection[],
  moving: Pick<HandleSnap, "movingFaces" | "facing">,
): readonly DraftHandle<Draft>[] =>
  directions.map(({ label, prefix, dir }, index) => ({
    kind: "linear",
    id: `move${index}`,
    label,
    prefix,
    unit: "mm",
    value: shareAlong(vector, dir),
    base: vecAdd(from, vector),
    dir,
    length: 1.5 * HANDLE_REACH,
    snap: { zero: vecAdd(from, vecAcross(vector, dir)), ...moving },
    // With vector [3, 4, 0], direction [1, 0, 0] and value 5, the part across is [0, 4, 0] and the
    // result [5, 4, 0].
    apply(draft, value) {
      if (value === shareAlong(draft.vector, dir)) return draft;
      const [x, y, z] = vecAdd(vecAcross(draft.vector, dir), vecScale(dir, value));
      return { ...draft, vector: [roundTo(x, 6), roundTo(y, 6), roundTo(z, 6)] };
    },
  }));

/**
 * A length in mm only if dir has length 1.
 */
const shareAlong = (vector: Vec3, dir: Vec3): number => roundTo(vecDot(vector, dir), 6);
