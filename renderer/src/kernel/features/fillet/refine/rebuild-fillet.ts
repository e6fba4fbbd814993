import type { TopoDS_Edge, TopoDS_Face } from "../../../library/oc.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";
import type { OperationHistory } from "../../../topology/operation-history.ts";
import type { TopologyIndex } from "../../../topology/topology-index.ts";

import { patchCorner, type PatchBorder } from "./corner-patch.ts";
import { evenSurface } from "./even-surface.ts";
import { faceWithEdges, type ReplacedEdges } from "./replace-edges.ts";
import { faceBeyond, findRoundedFaces, type RoundedStrip } from "./rounded-strips.ts";
import { setStripBack, type SetBackStrip } from "./setback.ts";
import { sewSolid, type SewnSolid } from "./sew-solid.ts";
import { redrawStripEnd } from "./strip-ends.ts";
import type { StripSurface } from "./strip-surface.ts";

export interface FilletToRebuild {
  readonly before: TopologyIndex;
  readonly after: TopologyIndex;
  readonly history: OperationHistory;
  /** All edges of the body before that were rounded. */
  readonly spines: readonly TopoDS_Edge[];
  /** Whether the fillets are to bend evenly into their faces. */
  readonly isEven: boolean;
  /** How far from the corners the fillets are to stop; null keeps the length that the library gave them. */
  readonly setback: number | null;
}

type Services = Pick<KernelContext, "oc" | "fail" | "isFailure">;

/** A strip with the surface that it gets, and what stopping before its corners makes of its borders. */
interface StripPlan {
  readonly strip: RoundedStrip;
  readonly surface: StripSurface;
  readonly setBack: SetBackStrip | null;
}

/**
 * Gives the faces of a finished fillet other surfaces or other corners, and joins the body anew; null when the fillet is
 * already as it should be.
 */
export function rebuildFillet(services: Services, fillet: FilletToRebuild): SewnSolid | null {
  const { oc, fail } = services;
  const { before, after, history, spines, isEven, setback } = fillet;
  const { strips, corners } = findRoundedFaces(services, before, after, history, spines);
  if (!isEven && corners.size === 0) return null;
  const plans = new Map(
    strips.map((strip): [number, StripPlan] => {
      const surface = isEven ? evenSurface(oc, strip) : strip.surface;
      if (!surface) return fail("Fillet failed: the fillet surface could not be built");
      const setBack = setback === null ? null : setStripBack(services, after, strip, corners, setback, surface);
      return [strip.face, { strip, surface, setBack }];
    }),
  );
  const replaced = new Map<number, readonly TopoDS_Edge[]>();
  for (const { setBack } of plans.values()) {
    for (const [side, pieces] of setBack?.sidePieces ?? []) replaced.set(side, pieces);
  }
  if (isEven) redrawEnds(services, after, plans, corners, replaced);

  const faces = after.faces.map((face, index) => {
    const plan = plans.get(index);
    if (plan) return stripFace(services, fillet, face, plan, replaced);
    const isTouched = !corners.has(index) && after.faceEdges[index]?.some((edge) => replaced.has(edge));
    return isTouched ? faceWithEdges(oc, after, face, replaced) : face;
  });
  for (const corner of corners) {
    faces[corner] = patchCorner(services, cornerBorders(after, corner, faces, plans, replaced));
  }
  const widest = Math.max(...strips.map(({ width }) => width));
  return sewSolid(services, faces, 1e-4 * Math.max(1, widest));
}

/** Draws the ends of the new surfaces; two strips that meet share theirs. */
function redrawEnds(
  services: Services,
  after: TopologyIndex,
  plans: ReadonlyMap<number, StripPlan>,
  corners: ReadonlySet<number>,
  replaced: Map<number, readonly TopoDS_Edge[]>,
): void {
  for (const { strip, surface, setBack } of plans.values()) {
    for (const end of strip.ends) {
      if (replaced.has(end) || setBack?.ownEdges.has(end)) continue;
      const beyond = faceBeyond(after, end, strip.face);
      const neighbour = corners.has(beyond) ? "corner" : plans.get(beyond)?.surface;
      replaced.set(end, [redrawStripEnd(services, after, strip, end, surface, neighbour)]);
    }
  }
}

function stripFace(
  { oc }: Services,
  { after, isEven }: FilletToRebuild,
  face: TopoDS_Face,
  { strip, surface, setBack }: StripPlan,
  replaced: ReplacedEdges,
): TopoDS_Face {
  if (!isEven) return setBack ? faceWithEdges(oc, after, face, setBack.ownEdges) : face;
  if (strip.ends.length === 0) return new oc.BRepBuilderAPI_MakeFace(surface.surface, 1e-7).Face();
  return faceWithEdges(oc, after, face, new Map([...replaced, ...(setBack?.ownEdges ?? [])]), surface.surface);
}

/** What the new face in a corner has to meet: borders that strips left behind, and the old ones with other faces. */
function cornerBorders(
  after: TopologyIndex,
  corner: number,
  faces: readonly TopoDS_Face[],
  plans: ReadonlyMap<number, StripPlan>,
  replaced: ReplacedEdges,
): readonly PatchBorder[] {
  const setBacks = [...plans.values()].flatMap(({ setBack }) => setBack ?? []);
  const left = setBacks.flatMap((setBack) => setBack.cornerBorders.filter((border) => border.corner === corner));
  const kept = (after.faceEdges[corner] ?? []).flatMap((index) => {
    const edge = after.edges[index];
    if (!edge || setBacks.some(({ ownEdges }) => ownEdges.has(index))) return [];
    const beyond = faceBeyond(after, index, corner);
    return (replaced.get(index) ?? [edge]).map((piece) => ({ edge: piece, beyond }));
  });
  return [...kept, ...left].flatMap(({ edge, beyond }) => {
    const face = faces[beyond];
    return face ? { edge, face } : [];
  });
}
