/*
 * Recognizes pockets and bosses by trying each unclaimed flat face as a cap and taking the faces
 * across its edges as walls. The walls must run along the cap's normal and end in a rim that
 * repeats the cap's outline at one constant offset, which gives the depth. A section through the
 * walls then becomes the profile, and its area must agree with the cap's. A candidate that fails a
 * check is dropped without a result.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import {
  vecAdd,
  vecDistance,
  vecDot,
  vecLength,
  vecMean,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";

import { frameAlong, isNear, isParallel } from "../geometry/axes.ts";
import { onlyOf } from "../geometry/groups.ts";
import { isSameArea } from "../geometry/numbers.ts";
import {
  facesBeyond,
  freeFaces,
  indicesOf,
  rimOf,
  sweepsAlong,
  type Edge,
  type Face,
  type FaceOn,
  type FaceSet,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";
import { sectionLoops } from "../section/face-section.ts";
import { loopArea, profileLabel, segmentLength } from "../section/segment.ts";

import { measured, type Found, type PrismData } from "./recognized-feature.ts";

/**
 * Pairs the edges one to one: same kind of curve, same length, and a midpoint that lands on the
 * other once shifted.
 */
function ringsAreTranslates(
  index: RecognitionIndex,
  ring: readonly Edge[],
  rim: readonly Edge[],
  shift: Vec3,
): boolean {
  // A copy, because each match is taken out so that it cannot serve two edges, and the caller
  // still needs its rim afterwards.
  const unmatched = [...rim];
  return (
    ring.length === rim.length &&
    ring.every(({ curve, length, mid }) => {
      const moved = vecAdd(mid, shift);
      const at = unmatched.findIndex(
        (edge) =>
          edge.curve === curve &&
          isNear(edge.length, length, index.tol) &&
          vecDistance(edge.mid, moved) <= index.looseTol,
      );
      return at >= 0 && unmatched.splice(at, 1).length > 0;
    })
  );
}

/** Where the walls end away from the cap, if that is a hole in the faces around it. */
function farRim(index: RecognitionIndex, cap: Face, walls: readonly Face[]): Edge[] {
  const rim = rimOf(index, walls).filter(({ faces }) => !faces.includes(cap.index));
  // The edge must not be on the outer loop of the face beyond the walls, or the walls would end at
  // that face's border instead of inside it.
  const isInnerEdge = (edge: Edge): boolean =>
    edge.faces.length === 2 &&
    facesBeyond(index, [edge], walls).every(
      ({ loops: [first] }) => !(first?.outer && first.edges.includes(edge.index)),
    );
  // One unsuitable edge empties the whole rim, which the caller takes as a refusal.
  return rim.every(isInnerEdge) ? rim : [];
}

function prismOf(index: RecognitionIndex, cap: FaceOn<"plane">, claimed: FaceSet): Found<PrismData> | null {
  const { normal } = cap;
  const ring = index.edgesOf(cap);
  // Concave edges all round make the cap a floor, convex ones a top. A mixed ring, or a cap with
  // further loops, is refused.
  const isPocket = ring.every(({ convexity }) => convexity === "concave");
  if (cap.loops.length !== 1 || !(isPocket || ring.every(({ convexity }) => convexity === "convex"))) return null;
  const walls = facesBeyond(index, ring, [cap]).toSorted((a, b) => a.index - b.index);
  if (!walls.every((wall) => !claimed.has(wall.index) && sweepsAlong(wall, normal))) return null;
  const rim = farRim(index, cap, walls);
  if (!rim[0]) return null;

  const shift = vecSub(vecMean(rim.map(({ mid }) => mid)), vecMean(ring.map(({ mid }) => mid)));
  const depth = vecLength(shift);
  // The depth is checked first because the next test divides by it. From a floor the rim lies
  // along the normal, from a top against it. A 20 × 10 cap with depth 5 needs walls of 60 × 5 =
  // 300 in total.
  const isStraight =
    depth >= index.tol &&
    vecDot(vecScale(shift, (isPocket ? 1 : -1) / depth), normal) >= 1 - 1e-6 &&
    ringsAreTranslates(index, ring, rim, shift) &&
    isSameArea(
      sumOf(walls, ({ area }) => area),
      sumOf(ring, ({ length }) => length) * depth,
    );
  const frame = frameAlong(rim[0].mid, normal);
  const loop = isStraight && onlyOf(sectionLoops(index, walls, frame) ?? []);
  if (!loop) return null;
  const area = Math.abs(loopArea(loop));
  if (!isSameArea(area, cap.area)) return null;

  const around = onlyOf(facesBeyond(index, rim, walls));
  // Without a single flat face parallel to the cap around the rim there is no edit handle, but the
  // feature can still be rebuilt.
  const baseFace = around?.surface === "plane" && isParallel(around.normal, normal) ? around.index : null;
  return {
    kind: isPocket ? "pocket" : "boss",
    label: `${isPocket ? "Pocket" : "Boss"} ${profileLabel(loop)} × ${formatMm(depth)}`,
    faces: indicesOf([cap, ...walls]),
    params: [
      measured("Depth", depth),
      measured("Profile area", area, "mm²"),
      measured("Perimeter", sumOf(loop, segmentLength)),
    ],
    rebuild: true,
    handle: baseFace !== null,
    data: { kind: "prism", capFace: cap.index, baseFace, depth, frame, loop, walls: indicesOf(walls), area },
  };
}

/** Pockets and bosses: a flat cap, upright walls, and a rim that lies within another face. */
export const findPrisms = (index: RecognitionIndex, claimed: FaceSet): Found<PrismData>[] =>
  freeFaces(index, claimed).flatMap((face) => (face.surface === "plane" ? (prismOf(index, face, claimed) ?? []) : []));
