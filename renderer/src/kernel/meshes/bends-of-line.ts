import { vecAngle, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { MeshTolerance } from "./mesh-tolerance.ts";

/** For each place on a line, into how many equal steps the line must be cut for the sake of that place. */
export function bendsOf(line: readonly Vec3[], { linear, angular }: MeshTolerance): readonly number[] {
  const chords = line.slice(1).map((point, step) => vecSub(point, line[step] ?? point));
  return chords.slice(1).map((chord, step) => {
    const turn = vecAngle(chords[step] ?? chord, chord);
    const sagitta = (vecLength(chord) * turn) / 8;
    // Both directions add to what a triangle is off.
    return chords.length * Math.max(turn / angular, Math.sqrt((2 * sagitta) / linear));
  });
}
