/*
 * Cuts an extruded piece with a tool made from its target: a block on one side of a plane, or the
 * target body itself. The cut's history then gives the faces their names, and these names decide
 * which solids stay: those that still have a face from the start of this extrusion. When solids
 * are dropped, the names of the remaining faces are numbered afresh.
 */
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, solidsOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape, NamingSource } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { halfSpaceBlock } from "#kernel/operations/solids/half-space-block.ts";

import type { Trim } from "./extent.ts";

/** Cuts an extrusion off where it meets its object, and leaves what hangs together with its start. */
export function trimToObject(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  featureId: string,
  piece: NamedShape,
  trim: Trim,
): NamedShape {
  const { oc, nameResult, topologyOf, withKeys } = context;
  const cutter =
    trim.kind === "plane" ? halfSpaceBlock(context, piece.shape, trim.point, trim.normal) : trim.body.shape;
  const { shape, history } = failingAs(context, "To Object", () => booleanWithHistory(oc, "cut", piece.shape, cutter));
  // A body's faces bound the result from the other side, hence reversed. A plane has no named
  // source, so the face it cuts falls back on the name with ":end:0".
  const sources: readonly NamingSource[] = trim.kind === "plane" ? [piece] : [piece, { ...trim.body, reversed: true }];
  const faces = nameResult(shape, history, sources, featureOrder, () => `${featureId}:end:0`);
  history.free();

  const topology = topologyOf(shape);
  const isStart = (face: TopoDS_Shape): boolean => {
    // The aliases count too, so a start face that goes by another main key still holds its solid.
    const { key = "", aliases = [] } = faces[topology.faceIndexOf(face)] ?? {};
    return [key, ...aliases].some((name) => name.startsWith(`${featureId}:start:`));
  };
  const solids = solidsOf(oc, shape);
  const kept = solids.filter((solid) => context.facesOf(solid).some(isStart));
  const [only] = kept;
  if (!only) throw new FeatureError("To Object: the profile does not reach the object in this direction");
  // With no solid dropped, the numbering of the names still fits, so they stay as they are.
  if (kept.length === solids.length) return { shape, faces };
  const rest = kept.length === 1 ? only : compoundOf(oc, kept);
  // The kept solids have fewer faces than the cut shape, so each face is looked up by its index
  // there, not by its new position.
  const left = topologyOf(rest, [shape]).faces.flatMap((face) => faces[topology.faceIndexOf(face)] ?? []);
  // Counters told the faces apart from those that are gone.
  const names = left.map(({ key, aliases }) => ({ key: stripDuplicateSuffix(key), aliases }));
  return { shape: rest, faces: withKeys(left, numberFaceNames(names, left)) };
}
