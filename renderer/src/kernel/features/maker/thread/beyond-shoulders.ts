import { directionAt } from "#foundation/basics/math/direction.ts";
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { framePoint, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { ThreadSpan } from "#foundation/model/maker/thread-span.ts";
import { libraryBoxOf, roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { crossingSegments } from "#kernel/library/geometry/line-face-crossings.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, facesOf } from "#kernel/library/shapes.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";

import type { ThreadedTube } from "./threaded-tube.ts";

/** Shares of the tube's wall and of a turn: uneven, so that no line runs along a face of the body. */
const WALL_SHARES = [0.031, 0.417, 0.973];
const ANGLES = Array.from({ length: 8 }, (_, index) => ((index + 0.137) / 8) * FULL_TURN);
/** In millimetres from the thread's end, where the search for a shoulder begins. */
const START = 0.005;
/** Between the end of the cut and a shoulder, so that their surfaces don't coincide. */
const GAP = 0.02;

/**
 * A thread runs out past its free ends, and behind a narrow relief groove the body goes on within that reach. These
 * are the spaces from there on, which the tube must not enter.
 */
export function beyondShoulders(
  oc: Oc,
  body: TopoDS_Shape,
  frame: MakerFrame,
  span: ThreadSpan,
  tube: ThreadedTube,
): readonly TopoDS_Shape[] {
  const { cylinder } = frameSolids(oc, frame);
  const widest = Math.max(tube.crest, tube.root, tube.back) + 1;
  const between = (from: number, to: number): TopoDS_Shape => cylinder(widest, Math.min(from, to), Math.max(from, to));
  const [min, max] = roughBoxOf(oc, body);
  const size = vecDistance(min, max);
  return (["lo", "hi"] as const).flatMap((end) => {
    if (!span[`${end}Free`]) return [];
    const outwards = end === "lo" ? -1 : 1;
    const tip = end === "lo" ? tube.bottom : tube.top;
    const outside = span[end] + outwards * 2 * size;
    const column = libraryBoxOf(oc, between(span[end], outside));
    const faces = compoundOf(
      oc,
      facesOf(oc, body).filter((face) => !column.IsOut(libraryBoxOf(oc, face))),
    );
    const free = freeDistance(oc, faces, frame, tube, span[end], outside);
    if (free >= Math.abs(tip - span[end])) return [];
    return [between(span[end] + outwards * (free - Math.min(GAP, free / 2)), tip + outwards)];
  });
}

/** From the thread's end to where the body begins again; a chamfer or a countersink at the end itself doesn't count. */
function freeDistance(
  oc: Oc,
  faces: TopoDS_Shape,
  frame: MakerFrame,
  { root, back }: ThreadedTube,
  end: number,
  outside: number,
): number {
  const length = Math.abs(outside - end);
  const distances = WALL_SHARES.flatMap((share) =>
    ANGLES.map((angle) => {
      const [cos, sin] = directionAt(angle);
      const radius = root + share * (back - root);
      const at = (height: number) => framePoint(frame, radius * cos, radius * sin, height);
      // From outside the body: what belongs to the end itself is then left over, without a second crossing.
      const nearest = crossingSegments(oc, faces, at(outside), at(end + START * Math.sign(outside - end))).at(-1);
      return nearest ? length - nearest[1] * (length - START) : Infinity;
    }),
  );
  return Math.min(...distances);
}
