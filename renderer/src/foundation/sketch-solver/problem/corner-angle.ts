import { toRadians } from "#foundation/basics/math/angles.ts";

/**
 * In radians, from a dimension's value in degrees. Above 180° it means the outside of the same corner: taken for a turn,
 * it would bring the line to the other side with every solve.
 */
export const cornerAngle = (degrees: number): number => {
  const turn = degrees % 360;
  return toRadians(turn > 180 ? 360 - turn : turn);
};
