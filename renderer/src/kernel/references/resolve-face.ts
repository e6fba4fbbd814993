/*
 * Finds the face that a reference means on the present body and reports what the reference would
 * record now. The key gives the candidates, and `findReference` chooses with the help of callbacks
 * that compare neighbours, distance and shape with the recorded signature. The chosen index is
 * then named afresh, and `noteMoved` is told only if something differs from the record. Indices
 * are shared: the same number picks a face from `body.faces` and from `topology.faces`.
 */
import { vecAcross, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { recordedAxes } from "#foundation/model/references/face-frame.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";
import { withArena } from "#kernel/library/arena.ts";
import { liesBeside, pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, ResolvedFace, Warn } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { amongCopies, copiesOfFaces, isSameInCopy } from "./among-copies.ts";
import { facesMeantBy, hasMerged } from "./faces-by-key.ts";
import { acceptResolution, findReference, type ReferenceSearch } from "./find-reference.ts";
import { flushNames } from "./flush-face.ts";
import { likestNeighbours, neighboursOfFace } from "./neighbours.ts";
import { positionTolerance } from "./position-tolerance.ts";
import { presentName } from "./present-name.ts";
import { hasFaceMoved, rebindFaceByGeometry } from "./rebind-by-geometry.ts";
import { recordedMotion, signatureOnBody } from "./signature-on-body.ts";

/** Finds the face that a step refers to on the body as it is now. */
export function resolveFace(
  { oc, topologyOf, diagonalOf, noteMoved }: Pick<KernelContext, "oc" | "topologyOf" | "diagonalOf" | "noteMoved">,
  body: BodyRecord,
  recorded: FaceRef,
  warn: Warn,
  /** With how many others it means all pieces of a face, itself included. */
  pieces = recorded.signature.pieces,
): ResolvedFace {
  const { key } = recorded;
  const { shape, faces } = body;
  // May be another object than the recorded signature; the comparison by identity near the end
  // counts that as a change to be noted.
  const signature = signatureOnBody(recorded.signature, body);
  const topology = topologyOf(shape);
  const diagonal = diagonalOf(shape);
  // Kept apart from the candidates: these are the faces meant by the key in whichever copy, and
  // naming the face afterwards needs them all.
  const alike = facesMeantBy(faces, key);
  const copiesOfFace = (index: number) => copiesOfFaces([faces[index]]);
  const candidates = amongCopies(signature.copies, alike, copiesOfFace);
  const neighboursOf = (index: number) => neighboursOfFace(topology, faces, index);
  const search: ReferenceSearch = {
    kind: "face",
    key,
    candidates,
    keyOf: (index) => faces[index]?.key,
    byNeighbours: () => signature.neighbours && likestNeighbours(signature.neighbours, candidates, neighboursOf),
    distanceOf(index) {
      const face = topology.faces[index];
      // Infinity keeps an index without a face from ever counting as near.
      return face ? withArena(() => pointToShapeDistance(oc, signature.centroid, face)) : Infinity;
    },
    isOfOtherKind: (index) => faces[index]?.surface !== signature.surface,
    isUnchanged(index) {
      const face = faces[index];
      // Measured with the tolerance for noise: a recorded area of 100 may have become 100.004, but
      // not 100.01. A signature without a centroid counts as moved.
      return !!face && !hasFaceMoved(face, signature, diagonal);
    },
    // Tells whether a face recorded as a piece is now the undivided face. The neighbours are tried
    // first, and the distance is measured only if they do not settle it.
    isWhole(index) {
      const whole = topology.faces[index];
      const present = neighboursOf(index);
      if (isSameInCopy(recorded, present)) return true;
      const neighbours = signature.neighbours ?? [];
      const gone = neighbours.filter((neighbour) => !present.has(neighbour));
      // What divided it ends within it by now, so that it has the neighbours of all pieces.
      const hasOpened = neighbours.length > 0 && gone.length === 0 && present.size > neighbours.length;
      // With neighbours A, B and C recorded and A, B, C and D present, none is gone and one is
      // new, which is enough for a plane. A round face must also pass the tests below.
      if (hasOpened && signature.surface === "plane") return true;
      // What divided it came from another step. A twin of the face would have the same neighbours.
      const wasDivided = gone.length > 0 && gone.every((each) => creatingFeatureOf(each) !== creatingFeatureOf(key));
      // The middle of a piece of a shaft lies on the axis, far from the piece itself.
      const isInPlace = isOnAxisOf(faces[index], signature.centroid, positionTolerance(diagonal));
      // Being beside the recorded centroid is not enough alone: either a divider from another step
      // has gone, or the centroid lies on the axis of this face.
      const isFound =
        !!whole && (wasDivided || isInPlace) && withArena(() => liesBeside(oc, signature.centroid, whole));
      // A thread, for one, may have begun at the groove that is gone.
      if (isFound && wasDivided && signature.surface !== "plane") {
        // Given only where a divider has gone; a face accepted by its axis alone stays silent.
        warn("The round face is no longer divided; check that this step is still in its place");
      }
      return isFound;
    },
    diagonal,
    // Looks through all faces of the body, not just the candidates, so it can find one whose key
    // has changed.
    rebind: () => (signature.copied ? undefined : rebindFaceByGeometry(signature, faces, diagonal)),
  };
  const index = acceptResolution(findReference(search), search, body, warn);
  const face = topology.faces[index];
  const geom = faces[index];
  if (!face || !geom) throw new Error(`Body "${body.name}" has no face ${index}`);
  // `isTaken` tells whether another candidate already bears the recorded key.
  const named = presentName(recorded, alike, index, geom.key, {
    neighboursOf,
    copiesOf: copiesOfFace,
    isMerged: (found) => hasMerged(faces[found], key),
    isTaken: candidates.some((other) => other !== index && faces[other]?.key === key),
  });
  const flush = flushNames(geom, named.key);
  // A record without flush names equals an empty list, so it is not rewritten for that alone.
  const isFlushAsBefore = sameContent(flush, signature.flush ?? []);
  const isElsewhere = signature !== recorded.signature || hasFaceMoved(geom, signature, diagonal);
  if (named.isNew || !isFlushAsBefore || pieces !== signature.pieces || isElsewhere) {
    const { surface, normal, centroid, area } = geom;
    const adjacentFaces = adjacentFaceIndices(topology, index).length;
    // Optional entries are spread in so that they are absent, not undefined, when there is nothing
    // to record. `clicked` lasts only as long as there are flush names.
    const present = {
      surface,
      normal,
      centroid,
      area,
      adjacentFaces,
      ...named.surroundings,
      ...recordedAxes(recorded.signature, normal, centroid),
      ...recordedMotion(signature, normal, centroid),
      ...(flush.length > 0 && { flush, ...(signature.clicked && { clicked: signature.clicked }) }),
      ...(pieces !== undefined && { pieces }),
    };
    // The reference is passed as it was given, not as adjusted to the body, beside its
    // replacement.
    noteMoved({ recorded, now: { ...recorded, key: named.key, signature: present } });
  }
  return { face, geom, topology, index };
}

/**
 * Leaves out the distance along the axis: from a centroid at [0, 0, 5] with the axis along Z, the
 * point [0, 0, 20] is 0 away and [0, 3, 20] is 3 away. It counts on the centroid lying on the
 * axis, as it does for a cylinder that goes all the way round.
 */
const isOnAxisOf = (face: FaceGeometry | undefined, point: Vec3, tolerance: number): boolean =>
  face?.id.type === "cylinder" && vecLength(vecAcross(vecSub(point, face.centroid), face.id.axis)) <= tolerance;
