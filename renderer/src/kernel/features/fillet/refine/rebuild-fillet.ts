/*
 * Takes a finished fillet apart into strips and corners, reshapes them and sews the body together
 * again. Strips come first, then the faces beside them, and corners last, because a corner patch
 * has to meet the faces as they are by then. The steps pass on their work through StripChanges,
 * which maps old edge indices to new edges and face indices to new faces, both counted in the
 * topology after the fillet.
 */
import type { TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { JoinedFaces } from "#kernel/operations/solids/sew-faces.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { patchCorner, type PatchBorder } from "./corner-patch.ts";
import { patchEvenCorner } from "./even-corner-patch.ts";
import { makeStripsEven } from "./even-strips.ts";
import { joinFaces } from "./join-faces.ts";
import { faceWithEdges } from "./replace-edges.ts";
import { findRoundedFaces } from "./rounded-strips.ts";
import { setStripsBack } from "./setback.ts";
import { NO_CHANGES, type StripChanges } from "./strip-changes.ts";

/** A fillet as the library made it. */
export interface FinishedFillet {
  readonly shape: TopoDS_Shape;
  readonly history: OperationHistory;
  readonly before: TopologyIndex;
  readonly after: TopologyIndex;
  /** All edges of the body before that were rounded. */
  readonly spines: readonly TopoDS_Edge[];
}

export interface Refinement {
  readonly isEven: boolean;
  /**
   * Null leaves the corners at their usual size.
   */
  readonly setback: number | null;
}

/** Gives a fillet faces that bend evenly, set back corners or both, and joins the body anew. Null when nothing changes. */
export function rebuildFillet(
  services: Pick<KernelContext, "oc" | "fail" | "isFailure" | "describeError">,
  { shape, history, before, after, spines }: FinishedFillet,
  { isEven, setback }: Refinement,
): JoinedFaces | null {
  const { oc } = services;
  const rounded = findRoundedFaces(services, before, after, history, spines);
  const { strips, corners } = rounded;
  // Without corners there is nothing to set back, and without even strips nothing else to change.
  if (!isEven && corners.size === 0) return null;
  const reshaped = isEven ? makeStripsEven(services, after, rounded) : NO_CHANGES;
  // Setting back works on the strips as already reshaped, so it has to come second.
  const changes = setback === null ? reshaped : setStripsBack(services, after, rounded, reshaped, setback);

  const faces = after.faces.map((face, index) => {
    // Corners are left alone here even though their edges changed, since the loop below replaces
    // them outright. Other neighbours keep their surface and only swap edges.
    const isTouched = !corners.has(index) && after.faceEdges[index]?.some((edge) => changes.replaced.has(edge));
    return changes.faces.get(index) ?? (isTouched ? faceWithEdges(oc, after, face, changes.replaced) : face);
  });
  for (const corner of corners) {
    const borders = patchBorders(after, corner, faces, changes);
    faces[corner] =
      isEven && setback !== null ? patchEvenCorner(services, borders, setback) : patchCorner(services, borders);
  }
  // The tolerance grows with the widest strip but never falls below 1e-4: a width of 5 gives 5e-4,
  // a width of 0.5 still 1e-4.
  const widest = Math.max(...strips.map(({ width }) => width));
  return joinFaces(services, shape, after, faces, 1e-4 * Math.max(1, widest));
}

/** What the new face in a corner has to meet: its old borders, or what took their places, and those that strips left. */
function patchBorders(
  after: TopologyIndex,
  corner: number,
  faces: readonly TopoDS_Face[],
  { replaced, cornerBorders }: StripChanges,
): readonly PatchBorder[] {
  const old = (after.faceEdges[corner] ?? []).flatMap((index) => {
    // An edge that nobody replaced stands for itself; the slice gives an empty list rather than
    // undefined if the index is out of range.
    const pieces = replaced.get(index) ?? after.edges.slice(index, index + 1);
    return pieces.map((edge) => ({ edge, beyond: faceBeyond(after, index, corner) }));
  });
  // Each border is paired with the face now beyond it, already redrawn, so that the patch joins on
  // to the new strips and not to the old ones.
  return [...old, ...cornerBorders.filter((border) => border.corner === corner)].flatMap(({ edge, beyond }) => {
    const face = faces[beyond];
    return face ? { edge, face } : [];
  });
}
