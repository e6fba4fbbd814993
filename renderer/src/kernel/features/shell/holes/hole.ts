import type { NamedShape } from "#kernel/model/kernel-context.ts";

/** A wall or a floor of something that is cut into a solid. */
export interface HolePart {
  /** Their positions in the solid. */
  readonly faces: readonly number[];
  /**
   * What the hole takes away here, together with walls that thick round it. It is longer by such a wall at both ends,
   * so that it also makes the wall of a floor; whoever joins it cuts off what stands out of the solid. Null for a floor.
   */
  readonly coreOf: ((thickness: number) => NamedShape) | null;
  /** Whether walls that thick would leave no room between them inside the hole. */
  readonly fills: (thickness: number) => boolean;
}

export type Hole = readonly HolePart[];

export const facesOfHole = (hole: readonly Pick<HolePart, "faces">[]): readonly number[] =>
  hole.flatMap(({ faces }) => faces);
