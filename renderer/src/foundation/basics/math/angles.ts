export const toRadians = (degrees: number): number => (degrees * Math.PI) / 180;
export const toDegrees = (radians: number): number => (radians * 180) / Math.PI;

/** In radians. */
export const DEGREE = Math.PI / 180;

/** The same angle above −180° and up to 180°. */
export function wrapDegrees(angle: number): number {
  const rest = angle % 360;
  if (rest > 180) return rest - 360;
  return rest <= -180 ? rest + 360 : rest;
}
