/*
 * Sews loose faces into shells and turns the shells into solids where they close. Groups that
 * close by themselves are sewn apart, all other faces go through one common sewing, and the inner
 * groups then help to split shells that grew together. Closed shells with a positive volume go on
 * as sound solids; the others are still returned, but counted for the warnings. Only sound solids
 * that were not split off are offered for nesting as cavities.
 */
import type { TopoDS_Shell } from "replicad-opencascadejs";

import { countText } from "#foundation/basics/text/count-text.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, contains, explore } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { nestSolidsIntoCavities } from "./cavities.ts";
import { facePrintOf } from "./face-print.ts";
import { partTouchingBodies } from "./part-touching-bodies.ts";

const SEWING_TOLERANCE = 0.001;
/**
 * A single face of this area or less is dropped and reported as having no extent.
 */
const SMALLEST_AREA = 1e-6;
const ADVICE = "export such parts as IGES solids (MSBO) or STEP";
const LOST_BOUNDARY = `(faces closed in both directions, such as revolved circles, lose their boundary in IGES); ${ADVICE}`;
const NOT_CLOSED = "the IGES surfaces do not close into a solid";
const SEWN_TOGETHER = `not valid (inside out): surfaces of touching or overlapping bodies were sewn together; ${ADVICE}`;

type FaceGroups = readonly (readonly TopoDS_Shape[])[];

/** Makes solids of loose surfaces where they close, and surface bodies of the rest. */
export function sewLooseFaces(
  context: KernelContext,
  groups: FaceGroups,
  innerGroups: FaceGroups,
): { readonly shapes: readonly TopoDS_Shape[]; readonly warnings: readonly string[] } {
  const { oc } = context;
  const { sewn, sewnFace } = sewGroups(oc, groups);
  // Faces that sewing left outside any shell get a shell of their own, so that the loop below can
  // treat them like the rest.
  const singles = [...explore(oc, sewn, "TopAbs_FACE", "TopAbs_SHELL")].map((face) => shellOfOneFace(context, face));
  const withExtent = singles.filter((shell) => facePrintOf(oc, shell).area > SMALLEST_AREA);

  // Each inner group goes in twice: as read, to be sewn afresh, and as its faces are after sewing,
  // to find the shells it ended up in.
  const { shells, regained } = partTouchingBodies(
    oc,
    [...explore(oc, sewn, "TopAbs_SHELL")],
    innerGroups.map((faces) => ({ faces, sewn: faces.map(sewnFace) })),
    (faces) => sewBody(oc, faces)?.shape ?? null,
  );

  const unsound: TopoDS_Shape[] = [];
  const solids: TopoDS_Shape[] = [];
  const regainedSolids: TopoDS_Shape[] = [];
  let open = 0;
  for (const shell of [...shells, ...withExtent, ...regained]) {
    const solid = oc.BRep_Tool.IsClosed(shell) ? solidInside(context, oc.TopoDS.Shell(shell)) : null;
    // A closed shell from which no solid could be made counts as open too.
    if (!solid) open += 1;
    // A solid whose volume is not positive is inside out. It joins `unsound` without raising
    // `open`, so `unsound.length - open` counts just these: with three unsound and two open, one
    // solid is reported as not valid.
    if (solid && context.volumeOf(solid) > 0) (regained.includes(shell) ? regainedSolids : solids).push(solid);
    else unsound.push(solid ?? shell);
  }
  const { shapes, failed } = nestSolidsIntoCavities(context, solids);
  const warnings = [
    ...counted(
      failed,
      "inner surface could not be made a cavity; imported as separate body",
      "inner surfaces could not be made a cavity; imported as separate bodies",
    ),
    ...counted(
      singles.length - withExtent.length,
      `surface has no extent in the IGES file and was skipped ${LOST_BOUNDARY}`,
      `surfaces have no extent in the IGES file and were skipped ${LOST_BOUNDARY}`,
    ),
    ...counted(open, `open surface body: ${NOT_CLOSED}`, `open surface bodies: ${NOT_CLOSED}`),
    ...counted(unsound.length - open, `imported solid is ${SEWN_TOGETHER}`, `imported solids are ${SEWN_TOGETHER}`),
  ];
  // The order shows in the result, because `importIges` numbers unnamed parts by it.
  return { shapes: [...unsound, ...shapes, ...regainedSolids], warnings };
}

interface Sewn {
  /**
   * Sewing replaces faces, so `sewnFace` is needed to find a face of the file again in `shape`.
   */
  readonly shape: TopoDS_Shape;
  readonly sewnFace: (face: TopoDS_Shape) => TopoDS_Shape;
}

/** A group that closes by itself is a body; sewn with the rest, it would grow together with the bodies that it touches. */
function sewGroups(oc: Oc, groups: FaceGroups) {
  const bodies: Sewn[] = [];
  const rest: (readonly TopoDS_Shape[])[] = [];
  for (const faces of groups) {
    // A lone group would only repeat the common sewing below, and a lone face must stay free to
    // join its neighbours there.
    const body = groups.length > 1 && faces.length > 1 ? sewBody(oc, faces) : null;
    if (body) bodies.push(body);
    else rest.push(faces);
  }
  const parts = [...bodies, sew(oc, rest.flat())];
  return {
    sewn: compoundOf(
      oc,
      parts.map(({ shape }) => shape),
    ),
    // Passes the face through every sewing in turn. This relies on a sewing giving back unchanged
    // a face that it doesn't know.
    sewnFace: (face: TopoDS_Shape) => parts.reduce((followed, part) => part.sewnFace(followed), face),
  };
}

/** Nothing when the faces don't close. */
function sewBody(oc: Oc, faces: readonly TopoDS_Shape[]): Sewn | null {
  const sewn = sew(oc, faces);
  // Both conditions count: no face may be left outside a shell, and each shell must be closed.
  const isClosed =
    !contains(oc, sewn.shape, "TopAbs_FACE", "TopAbs_SHELL") &&
    [...explore(oc, sewn.shape, "TopAbs_SHELL")].every((shell) => oc.BRep_Tool.IsClosed(shell));
  return isClosed ? sewn : null;
}

function sew(oc: Oc, faces: readonly TopoDS_Shape[]): Sewn {
  // The last argument keeps non-manifold sewing off, so an edge joins two faces at most.
  const sewing = new oc.BRepBuilderAPI_Sewing(SEWING_TOLERANCE, true, true, true, false);
  for (const face of faces) sewing.Add(face);
  sewing.Perform(new oc.Message_ProgressRange());
  // A null result is replaced by a compound of the faces as given, so callers never meet a null
  // shape.
  const shape = sewing.SewedShape();
  return shape.IsNull()
    ? { shape: compoundOf(oc, faces), sewnFace: (face) => face }
    : { shape, sewnFace: (face) => sewing.Modified(face) };
}

const counted = (count: number, one: string, several: string): readonly string[] =>
  count === 0 ? [] : [countText(count, one, several)];

function shellOfOneFace({ oc, isFailure }: KernelContext, asRead: TopoDS_Shape): TopoDS_Shell {
  // If the repair throws an ordinary error, the face goes into the shell as it was read.
  let face = asRead;
  try {
    const fix = new oc.ShapeFix_Face(oc.TopoDS.Face(asRead));
    fix.Perform(new oc.Message_ProgressRange());
    face = fix.Face();
  } catch (error) {
    if (isFailure(error)) throw error;
  }
  const shell = new oc.TopoDS_Shell();
  const builder = new oc.TopoDS_Builder();
  builder.MakeShell(shell);
  builder.Add(shell, face);
  return shell;
}

function solidInside({ oc, isFailure }: KernelContext, shell: TopoDS_Shell): TopoDS_Shape | null {
  try {
    const solid = new oc.ShapeFix_Solid().SolidFromShell(shell);
    return solid.IsNull() ? null : solid;
  } catch (error) {
    if (isFailure(error)) throw error;
    return null;
  }
}
