/*
 * Finds modelled threads by growing patches of connected free-form faces, together with the
 * cylinders and cones that run between them. The turned faces in and beside a patch supply the
 * axis, and the distances of the free-form faces from it supply the major and minor diameters. A
 * patch counts only if its depth is plausible and at least one edge winds round the axis. The
 * result describes the thread for display and is marked as not rebuildable.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import { canonicalAxis, distanceToLine, heightAlong, isNear, sameAxis, type Axis } from "../geometry/axes.ts";
import { distinct, largestBy, rangeOf } from "../geometry/numbers.ts";
import {
  connectedFaces,
  edgePoints,
  freeFaces,
  indicesOf,
  samplePoints,
  type Edge,
  type Face,
  type FaceOn,
  type FaceSet,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";

import { measured, type Found } from "./recognized-feature.ts";

/**
 * Pairs of nominal diameter and coarse pitch, in millimetres.
 */
const ISO_COARSE_PITCHES = [
  [2, 0.4],
  [2.5, 0.45],
  [3, 0.5],
  [4, 0.7],
  [5, 0.8],
  [6, 1],
  [8, 1.25],
  [10, 1.5],
  [12, 1.75],
  [16, 2],
  [20, 2.5],
] as const;

const isTurned = (face: Face): face is FaceOn<"cylinder" | "cone"> =>
  face.surface === "cylinder" || face.surface === "cone";

/** Crests and roots are cylinders between two free-form edges. */
const runsBetweenFlanks = (index: RecognitionIndex, face: Face): boolean =>
  isTurned(face) && index.edgesOf(face).filter(({ curve }) => curve === "other").length >= 2;

/**
 * Judges by three points of the edge: they must keep one distance from the axis while their
 * heights go steadily up or down. A circle round the axis fails because it does not rise. One turn
 * at radius 4 that rises 1.25 is about 25.2 long, far above the 2.5 needed.
 */
function isHelical(edge: Edge, axis: Axis, tolerance: number): boolean {
  if (edge.curve !== "other") return false;
  const [inner, outer] = rangeOf(edgePoints(edge).map((point) => distanceToLine(point, axis)));
  const [start = 0, mid = 0, end = 0] = edgePoints(edge).map((point) => heightAlong(point, axis));
  const rises = Math.min(mid - start, end - mid) > tolerance || Math.min(start - mid, mid - end) > tolerance;
  // A straight edge that is written as a spline rises as well, but is no longer than its rise.
  return outer - inner <= tolerance && rises && edge.length > 2 * Math.abs(end - start);
}

function threadFeature(
  faces: readonly Face[],
  major: number,
  minor: number,
  length: number,
  isInternal: boolean,
): Found {
  // Only the diameter is compared, so the pitch shown comes from the table and is not measured. A
  // major diameter of 7.9 is within 0.32 of 8 and gives M8, while 9 fits no row and is labelled by
  // its diameter.
  const size = ISO_COARSE_PITCHES.find(([diameter]) => isNear(diameter, major, Math.max(0.15, 0.04 * diameter)));
  return {
    kind: "thread",
    label: `${isInternal ? "Internal" : "External"} thread ${size ? `M${size[0]}` : `Ø${formatMm(major)}`} (modelled)`,
    faces: indicesOf(faces),
    params: [
      measured("Major diameter", major),
      measured("Minor diameter", minor),
      measured("Length", length),
      ...(size ? [{ name: "Size (by diameter)", value: `M${size[0]} × ${size[1]}` }] : []),
    ],
    rebuild: false,
    handle: false,
    note: "Modelled thread: kept as imported geometry (the Thread tool can model one again).",
    data: { kind: "thread" },
  };
}

function threadOf(index: RecognitionIndex, patch: readonly Face[], claimed: FaceSet): Found | null {
  const tolerance = index.looseTol;
  const flanks = patch.filter(({ surface }) => surface === "other");
  if (flanks.length < 3) return null;
  // An edge leads to the faces on both of its sides, so this holds the turned faces of the patch
  // itself as well as its neighbours.
  const beside = distinct(patch.flatMap(index.edgesOf).flatMap(index.facesOf))
    .filter(isTurned)
    .filter((face) => !claimed.has(face.index));
  // The axis shared by the largest number of turned faces wins, and the first such group on a tie.
  // Without turned faces there is no axis and no thread.
  const coaxial = largestBy(
    groupAlike(beside, (a, b) => sameAxis(a.axis, b.axis, tolerance)),
    ({ length }) => length,
  );
  if (!coaxial) return null;
  const axis = canonicalAxis(coaxial[0].axis);
  const pointsOf = (faces: readonly Face[]) => faces.flatMap((face) => samplePoints(index, face));
  const bandOf = (faces: readonly Face[]) => rangeOf(pointsOf(faces).map((point) => distanceToLine(point, axis)));
  const lengthOf = (faces: readonly Face[]): number => {
    const [low, high] = rangeOf(pointsOf(faces).map((point) => heightAlong(point, axis)));
    return high - low;
  };
  const [inner, outer] = bandOf(flanks);
  // The depth may be at most 35% of the outer radius: flanks between 3.2 and 4 are 0.8 deep, under
  // the limit of 1.4. A band thinner than the tolerance is no thread either.
  if (outer - inner > 0.35 * outer || outer - inner < tolerance) return null;
  if (!flanks.flatMap(index.edgesOf).some((edge) => isHelical(edge, axis, tolerance))) return null;

  // For an even count this is the upper of the two middle lengths.
  const median = flanks.map((face) => lengthOf([face])).toSorted((a, b) => a - b)[flanks.length >> 1] ?? 0;
  // The length limit keeps a long plain shank on the same axis from being counted as a crest and
  // stretching the thread.
  const crests = coaxial.filter((face) => {
    const [low, high] = bandOf([face]);
    const liesInBand = low >= inner - tolerance && high <= outer + tolerance;
    return liesInBand && runsBetweenFlanks(index, face) && lengthOf([face]) <= 2.5 * median;
  });
  const faces = [...flanks, ...crests];
  // Needs more than half of the crests to face inward, so a tie or a patch without crests counts
  // as external.
  const isInternal = 2 * crests.filter(({ inward }) => inward).length > crests.length;
  return threadFeature(faces, 2 * outer, 2 * inner, lengthOf(faces), isInternal);
}

/** Threads that a part carries as geometry: free-form flanks that wind about the axis of the cylinders beside them. */
export function findThreads(index: RecognitionIndex, claimed: FaceSet): Found[] {
  // A patch is reached from each of its free-form faces, so its faces are remembered to report it
  // once.
  const seen = new Set<Face>();
  const belongs = (face: Face): boolean =>
    !claimed.has(face.index) && (face.surface === "other" || runsBetweenFlanks(index, face));
  return freeFaces(index, claimed).flatMap((start) => {
    if (start.surface !== "other" || seen.has(start)) return [];
    const patch = connectedFaces(index, start, belongs);
    for (const face of patch) seen.add(face);
    return threadOf(index, patch, claimed) ?? [];
  });
}
