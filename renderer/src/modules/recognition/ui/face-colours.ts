/*
 * Holds the red, green and blue parts, from 0 to 1, that tell recognised features apart; kinds
 * with equal colours can't be distinguished by colour alone.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { RecognizedKind } from "../finders/recognized-feature.ts";

export const UNRECOGNIZED_COLOUR: Vec3 = [0.96, 0.62, 0.04];

/** The base and arrangements have none. */
export const RECOGNITION_FACE_COLOURS: Readonly<Partial<Record<RecognizedKind, Vec3>>> = {
  hole: [0.15, 0.5, 0.95],
  pocket: [0.1, 0.68, 0.6],
  boss: [0.1, 0.68, 0.6],
  fillet: [0.6, 0.35, 0.9],
  chamfer: [0.95, 0.55, 0.1],
  groove: [0.95, 0.55, 0.1],
  thread: [0.85, 0.25, 0.45],
};
