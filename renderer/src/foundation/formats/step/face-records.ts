import { vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { numberOf, type StepParameter } from "./step-record.ts";

export const FACES: readonly string[] = ["ADVANCED_FACE", "FACE_SURFACE"];
export const BOUNDS: readonly string[] = ["FACE_OUTER_BOUND", "FACE_BOUND"];

/** Of faces and all that says where they lie and what bounds them, but for their surfaces and the points. */
export const FACE_RECORDS: readonly string[] = [
  ...FACES,
  ...BOUNDS,
  "EDGE_LOOP",
  "ORIENTED_EDGE",
  "EDGE_CURVE",
  "VERTEX_POINT",
  "AXIS2_PLACEMENT_3D",
  "DIRECTION",
];

/** Of the ratios that a direction's record lists. */
export function directionOf(ratios: StepParameter | undefined): Vec3 | undefined {
  const [x, y, z] = Array.isArray(ratios) ? ratios.map(numberOf) : [];
  return x === undefined || y === undefined || z === undefined ? undefined : vecNormalize([x, y, z]);
}
