/*
 * Brings together what is needed to name the faces of a result: it lists the faces of all sources,
 * asks the history where each result face comes from, and hands both on for naming. Geometry is
 * taken over from the source record where a face is unchanged, and measured only otherwise.
 */
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { FallbackKey, KernelContext, NamingSource, RoleGenerator } from "#kernel/model/kernel-context.ts";
import { collectFaceHistory } from "#kernel/topology/face-history.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

import { flipFaceRecord } from "./move-face-records.ts";
import { nameFacesFromHistory, withKeys } from "./name-faces.ts";

/** Names the faces of an operation's result after those of the shapes it was made from. */
export function nameResult(
  { topologyOf, describeFace }: Pick<KernelContext, "topologyOf" | "describeFace">,
  result: TopoDS_Shape,
  history: OperationHistory | null,
  sources: readonly NamingSource[],
  featureOrder: FeatureOrder,
  fallback: FallbackKey,
  generators: readonly RoleGenerator[] = [],
): readonly FaceRecord[] {
  // These three lists run in step, and the origins refer to them by index. A face without a record
  // must therefore be left out of all of them.
  const sourceFaces: TopoDS_Face[] = [];
  const records: FaceRecord[] = [];
  const candidates: FaceRecord[] = [];
  for (const { shape, faces, reversed } of sources) {
    for (const [index, face] of topologyOf(shape).faces.entries()) {
      const record = faces[index];
      if (!record) continue;
      sourceFaces.push(face);
      records.push(record);
      // Only the search by place needs the reversed side here; for faces known from history, the
      // origin itself says whether they were flipped.
      candidates.push(reversed ? flipFaceRecord(record) : record);
    }
  }

  const sourceShapes = sources.map(({ shape }) => shape);
  const topology = topologyOf(result, sourceShapes);
  const origins = collectFaceHistory(history, topology, sourceFaces, generators);
  const geometry = topology.faces.map((face, index) => {
    const origin = origins[index];
    // A negative index finds no record, so a changed or new face is measured.
    const known = origin && records[origin.identical];
    if (!known) return describeFace(face);
    return origin.flipped ? flipFaceRecord(known) : known;
  });
  const names = nameFacesFromHistory(
    geometry,
    records,
    origins,
    featureOrder,
    (face, known) => fallback(face, known, topology),
    candidates,
  );
  // Faces taken over still bear their source's keys, which the new names replace.
  return withKeys(geometry, names);
}
