/** How far a face or edge may lie from its recorded position, on a body of this size. */
export const positionTolerance = (diagonal: number): number => 0.01 * Math.max(diagonal, 1);
