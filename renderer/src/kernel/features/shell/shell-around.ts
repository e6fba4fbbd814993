import { vecAdd, vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import type { Hollowing } from "./read-shell.ts";
import type { ShellJob } from "./shell-job.ts";
import { wallKey } from "./wall-key.ts";

/** In millimetres, and of cosines. */
const FLUSH = 1e-6;

/** Another way to build the walls asks for the same, and what was found out about them is remembered by their record. */
const known = new WeakMap<Hollowing, Hollowing | null>();

/**
 * Builds a case round the solid as the walls within a block that the solid is taken out of. Null where the inward walls
 * can't be built.
 */
export async function shellAround(
  job: ShellJob,
  buildInside: (around: ShellJob) => Promise<BodyRecord | null>,
): Promise<BodyRecord | null> {
  const { context, state, request, options } = job;
  const { featureId, thickness } = options;
  const margin = 3 * Math.max(thickness, ...request.thicknesses.values());
  const found = known.get(request);
  const around = found === undefined ? surroundingsOf(context, state, request, margin, featureId) : found;
  known.set(request, around);
  const shell = around && (await buildInside({ ...job, request: around, options: { ...options, outward: false } }));
  if (!shell) return null;
  // A case ends flush with its openings.
  const openings = request.solid.faces.filter((_, index) => request.openFaces.has(index));
  const [inner, outer] = [wallKey(featureId, ""), wallKey(featureId, "", "outer")];
  const names = shell.faces.map((face) => {
    const opening = openings.find((other) => isFlush(face, other));
    const key = opening?.key ?? face.key.replace(inner, outer);
    return {
      key: stripDuplicateSuffix(key),
      aliases: opening ? [] : face.aliases.map((alias) => alias.replace(inner, outer)),
    };
  });
  return { ...shell, faces: context.withKeys(shell.faces, numberFaceNames(names, shell.faces)) };
}

const isFlush = (face: FaceGeometry, other: FaceGeometry): boolean =>
  !!face.normal &&
  !!other.normal &&
  vecDot(face.normal, other.normal) > 1 - FLUSH &&
  Math.abs(vecDot(vecSub(face.centroid, other.centroid), other.normal)) < FLUSH;

/** A block with the solid taken out of it, open at its own sides; null when the solid lost a face there. */
function surroundingsOf(
  context: KernelContext,
  { featureOrder }: EvaluationState,
  { solid, openFaces, thicknesses }: Hollowing,
  margin: number,
  featureId: string,
): Hollowing | null {
  const { oc, boundsOf, topologyOf, nameResult } = context;
  const [min, max] = boundsOf(solid.shape);
  const spare = vecScale([1, 1, 1], margin);
  const [from, to] = [new oc.gp_Pnt(...vecSub(min, spare)), new oc.gp_Pnt(...vecAdd(max, spare))];
  const block = keyNewShapeBy(context, new oc.BRepPrimAPI_MakeBox(from, to).Shape(), () => `${featureId}:new`);
  const { shape, history } = booleanWithHistory(oc, "cut", block.shape, solid.shape, { simplify: false });
  const sources = [block, { ...solid, reversed: true }];
  const faces = nameResult(shape, history, sources, featureOrder, () => `${featureId}:new`);
  const { faceIndexOf } = topologyOf(shape);
  const positions = topologyOf(solid.shape).faces.map((face) => faceIndexOf(history.modified(face)[0] ?? face));
  history.free();
  if (positions.includes(-1)) return null;
  const walled = new Set(positions.filter((_, face) => !openFaces.has(face)));
  return {
    solid: { shape, faces },
    openFaces: new Set([...faces.keys()].filter((face) => !walled.has(face))),
    thicknesses: new Map([...thicknesses].map(([face, own]) => [positions[face] ?? -1, own])),
  };
}
