/*
 * Moves the point placements of a hole step from the frame kept in its face's signature to the one
 * that follows from the rest of the signature. Other steps come back as they were given.
 */
import type { FeatureRecord } from "../../../document/project-document.ts";
import { drawingFrame, faceFrame } from "../../../references/face-frame.ts";
import { withPresentReferences, type MovedReference } from "../../../references/follow-references.ts";
import { planeCoordinates, planePoint } from "../../../references/plane-frame.ts";
import { isHole } from "../hole.ts";

/** With holes that have gone along with their body in the coordinates of the face's plane, in which agents count. */
export function withHolesOnPlane(step: FeatureRecord, moved?: readonly MovedReference[]): FeatureRecord {
  const present = isHole(step) ? withPresentReferences(step, moved) : step;
  if (!isHole(present)) return step;
  const { frame, reach: _drawn, ...signature } = present.face.signature;
  const { normal, centroid } = signature;
  // The step itself is returned, not the one with followed references.
  if (!frame || !normal) return step;
  const [drawn, own] = [
    drawingFrame({ ...signature, frame }, normal, centroid),
    faceFrame(signature, normal, centroid),
  ];
  // Each point goes out into space through the old frame and back through the new one, so the hole
  // stays where it is.
  const placements = present.placements.map((placement) =>
    placement.kind === "point"
      ? { ...placement, ...planeCoordinates(own, planePoint(drawn, placement.u, placement.v)) }
      : placement,
  );
  // The signature goes back without its frame, as the new u and v no longer count in that one.
  return { ...present, face: { ...present.face, signature }, placements };
}
