import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { BodyEdit } from "#kernel/direct/body-edit.ts";
import { offsetBetweenNeighbours } from "#kernel/direct/offset/offset-between-neighbours.ts";
import { numberedShapes } from "#kernel/library/distinct-shapes.ts";
import type { TopoDS_Face } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { requireHollow } from "../hollow-solid.ts";
import type { ShellJob } from "../shell-job.ts";
import { wallKey } from "../wall-key.ts";

/**
 * The library can't leave a face out at whose corner three others meet, as beside two chamfers of one width. The room
 * of a closed shell can still be carried on to flat openings, but not along free-form walls. Elsewhere it would fail once
 * more, after as many seconds.
 */
export const mayOpenLater = ({
  context,
  request: { solid, openFaces, thicknesses },
  options: { outward },
}: Pick<ShellJob, "context" | "request" | "options">): boolean =>
  !outward &&
  thicknesses.size === 0 &&
  [...openFaces].every((face) => solid.faces[face]?.normal && !isBesideFreeForm(context, solid, face)) &&
  [...openFaces].some((face) => meetsThreeAtCorner(context, solid, face));

const isBesideFreeForm = ({ topologyOf }: KernelContext, { shape, faces }: NamedShape, face: number): boolean =>
  adjacentFaceIndices(topologyOf(shape), face).some((other) => faces[other]?.surface === "other");

function meetsThreeAtCorner({ oc, topologyOf }: KernelContext, { shape }: NamedShape, index: number): boolean {
  const { faces } = topologyOf(shape);
  const cornersOf = (face: TopoDS_Face | undefined) =>
    numberedShapes(oc, face ? [...explore(oc, face, "TopAbs_VERTEX")] : []);
  const corners = faces.map(cornersOf);
  return (corners[index]?.items ?? []).some((corner) => corners.filter((own) => own.indexOf(corner) >= 0).length > 3);
}

/** Moves the walls behind the open faces out to these, between the walls beside them; false where that fails. */
export async function openBetweenWalls(
  { context, state, request: { solid, openFaces }, options }: ShellJob,
  shell: BodyRecord,
): Promise<boolean> {
  const { featureId, thickness } = options;
  const edit = new BodyEdit({ context, state, featureId }, shell);
  for (const face of openFaces) {
    const key = wallKey(featureId, solid.faces[face]?.key ?? "");
    const behind = edit.body.faces.flatMap((record, index) => (stripDuplicateSuffix(record.key) === key ? index : []));
    const [wall] = behind;
    if (wall === undefined || behind.length > 1) return false;
    // oxlint-disable-next-line no-await-in-loop -- each opening lengthens the walls beside it
    if (!(await offsetBetweenNeighbours(edit, [wall], -thickness))) return false;
  }
  requireHollow(context, solid, shell.shape, options);
  return true;
}
