import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { drawingFrame, recordedAxes } from "#foundation/model/references/face-frame.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { creatingFeatureOf, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import { facesMeantBy, facesWithKey } from "./faces-by-key.ts";
import { requireBody } from "./require-body.ts";
import { recordedMotion, signatureOnBody } from "./signature-on-body.ts";

// A wall that is flush with the side of its plate has one face with it, which bears the plate's name. What stands on the
// wall's part of it stays there once the plate or the wall gets another size.

const ON_FACE = 1e-3;

/** The names that the face has from other steps than the one in the key. */
export function flushNames({ key, aliases }: FaceName, recorded: string): readonly string[] {
  const step = creatingFeatureOf(recorded);
  const names = [key, ...aliases].map(stripDuplicateSuffix).filter((name) => creatingFeatureOf(name) !== step);
  return [...new Set(names)].toSorted();
}

/** The reference, or one to the face with most of the points if that has parted from it; they are asked for only then. */
export function faceUnderPoints(
  { oc, topologyOf, noteMoved }: Pick<KernelContext, "oc" | "topologyOf" | "noteMoved">,
  state: EvaluationState,
  ref: FaceRef,
  pointsOn: (plane: PlaneFrame) => readonly Vec3[],
): FaceRef {
  if (!ref.signature.flush) return ref;
  const body = requireBody(state, ref.bodyId);
  const { shape, faces } = body;
  const { reach: _ofWhole, ...drawn } = signatureOnBody(ref.signature, body);
  const { normal: former, centroid: place, flush = [] } = drawn;
  if (!former) return ref;
  const own = facesMeantBy(faces, ref.key);
  const parted = flush.flatMap((name) => facesWithKey(faces, name)).filter((index) => !own.includes(index));
  if (parted.length === 0) return ref;

  const topology = topologyOf(shape);
  const points = pointsOn(drawingFrame(drawn, former, place));
  const countOn = (index: number): number => {
    const [face, geometry] = [topology.faces[index], faces[index]];
    const normal = geometry?.normal;
    if (!face || !normal || vecDot(normal, former) < 1 - 1e-6) return 0;
    const isOn = (point: Vec3): boolean => {
      const height = vecDot(vecSub(point, geometry.centroid), normal);
      return pointToShapeDistance(oc, vecSub(point, vecScale(normal, height)), face) < ON_FACE;
    };
    return points.filter(isOn).length;
  };
  const most = Math.max(...parted.map(countOn));
  const found = parted.find((index) => countOn(index) === most) ?? -1;
  const geometry = faces[found];
  if (!geometry || most <= Math.max(0, ...own.map(countOn))) return ref;

  const { key, surface, normal, centroid, area } = geometry;
  const adjacentFaces = adjacentFaceIndices(topology, found).length;
  const frames = { ...recordedAxes(ref.signature, normal, centroid), ...recordedMotion(drawn, normal, centroid) };
  const now = { bodyId: ref.bodyId, key, signature: { surface, normal, centroid, area, adjacentFaces, ...frames } };
  noteMoved({ recorded: ref, now });
  return now;
}
