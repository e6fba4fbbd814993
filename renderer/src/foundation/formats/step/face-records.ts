import { vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { scanStepFile, type StepScan } from "./scan-step-file.ts";
import { numberOf, type StepParameter } from "./step-record.ts";

export const FACES: readonly string[] = ["ADVANCED_FACE", "FACE_SURFACE"];
export const BOUNDS: readonly string[] = ["FACE_OUTER_BOUND", "FACE_BOUND"];

/** The number of a face, what stands between, and the list of its bounds. */
export const FACE_BOUNDS =
  /#(\d+)(\s*=\s*(?:ADVANCED_FACE|FACE_SURFACE)\s*\(\s*(?:(?:'[^']*')+|\$)\s*,\s*)\([^()]*\)/gu;

export const ROUND_SURFACES: readonly string[] = [
  "CYLINDRICAL_SURFACE",
  "CONICAL_SURFACE",
  "SPHERICAL_SURFACE",
  "TOROIDAL_SURFACE",
];

/** All that says where round faces lie and what bounds them, but for the points. */
const WANTED = new Set([
  ...ROUND_SURFACES,
  ...FACES,
  ...BOUNDS,
  "EDGE_LOOP",
  "ORIENTED_EDGE",
  "EDGE_CURVE",
  "CIRCLE",
  "VERTEX_POINT",
  "AXIS2_PLACEMENT_3D",
  "DIRECTION",
]);

export const scanFaces = (text: string): StepScan => scanStepFile(text, WANTED);

/** Of the ratios that a direction's record lists. */
export function directionOf(ratios: StepParameter | undefined): Vec3 | undefined {
  const [x, y, z] = Array.isArray(ratios) ? ratios.map(numberOf) : [];
  return x === undefined || y === undefined || z === undefined ? undefined : vecNormalize([x, y, z]);
}
