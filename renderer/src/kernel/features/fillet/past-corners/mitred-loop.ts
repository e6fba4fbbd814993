import {
  footOnPlane,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

/** In millimetres. */
const SAME_POINT = 1e-5;

/** One side of the outline of a flat face. */
interface Side {
  readonly edge: number;
  readonly start: Vec3;
  readonly along: Vec3;
}

/** The closed outline of a flat face, of straight edges beside upright walls. */
export interface MitredLoop {
  readonly sides: readonly Side[];
  /** Square to the face, away from the material. */
  readonly up: Vec3;
  /** For the corner where each side starts: how far it moves when all sides move inwards by 1. */
  readonly mitres: readonly Vec3[];
}

/** The pieces in the order in which they follow one another, for each way that comes back to its start. */
export function closedLoops<Part extends { readonly start: Vec3; readonly end: Vec3 }>(
  pieces: readonly Part[],
): readonly (readonly Part[])[] {
  const left = new Set(pieces);
  const loops: (readonly Part[])[] = [];
  for (const first of pieces) {
    if (!left.delete(first)) continue;
    const loop = [first];
    let last = first;
    for (;;) {
      const next = [...left].find(({ start }) => vecDistance(start, last.end) < SAME_POINT);
      if (!next) break;
      left.delete(next);
      loop.push(next);
      last = next;
    }
    if (loop.length > 2 && vecDistance(last.end, first.start) < SAME_POINT) loops.push(loop);
  }
  return loops;
}

export function mitredLoop(up: Vec3, sides: readonly Pick<Side, "edge" | "start">[]): MitredLoop {
  const origin = sides[0]?.start ?? up;
  // The corners of a mesh lie only almost in one plane, and all that is built on them must fit together exactly.
  const corners = sides.map(({ start }) => footOnPlane(start, origin, up));
  const flat = sides.map(({ edge }, index) => {
    const start = corners[index] ?? origin;
    const along = vecNormalize(vecSub(corners[(index + 1) % corners.length] ?? origin, start));
    return { edge, start, along };
  });
  const mitres = flat.map(({ along }, index) => {
    const before = flat.at(index - 1)?.along ?? along;
    return vecScale(vecCross(up, vecAdd(before, along)), 1 / (1 + vecDot(before, along)));
  });
  return { sides: flat, up, mitres };
}
