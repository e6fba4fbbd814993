import { vecAt, vecCross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { inversePlacement, transformDirectionBy } from "#foundation/geometry/placement.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { withArena } from "#kernel/library/arena.ts";
import { areApart, roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { QueriedModel } from "#kernel/session/model-operations.ts";

import { commonOf } from "./exact-clearance.ts";
import { posedShape, type PosedBody } from "./posed-body.ts";

/** Of the volume that a face sweeps; what is less doesn't need the library. */
const NEGLIGIBLE = 1e-3;
/** By how much a sweep may differ from what the mesh says. */
const MESH_ERROR = 0.02;

/** What a face sweeps in front of it, and what it leaves behind it, when it goes along `way`. */
function sweptBy({ mesh }: ResultBody, face: ResultFace, way: Vec3): readonly [ahead: number, behind: number] {
  let [ahead, behind] = [0, 0];
  for (let triangle = face.triangleStart; triangle < face.triangleStart + face.triangleCount; triangle += 1) {
    const [a, b, c] = [0, 1, 2].map((corner) => vecAt(mesh.positions, mesh.indices[3 * triangle + corner] ?? 0));
    if (!a || !b || !c) continue;
    const volume = vecDot(vecCross(vecSub(b, a), vecSub(c, a)), way) / 2;
    if (volume > 0) ahead += volume;
    else behind -= volume;
  }
  return [ahead, behind];
}

/**
 * Whether a body that goes along `way` never comes to share more than `most` more with another than it does now: all
 * that it reaches is swept by the faces in front. False where that can't be told.
 */
export function isWayFree(model: QueriedModel, a: PosedBody, b: PosedBody, way: Vec3, most: number): boolean {
  const { oc } = model.context;
  const shown = model.shownBody(a.body);
  const shapes = model.context.topologyOf(a.body.shape).faces;
  const ownWay = vecScale(transformDirectionBy(inversePlacement(a.pose), way), vecLength(way));
  const obstacle = posedShape(oc, b.body.shape, b.pose);
  const obstacleBox = roughBoxOf(oc, obstacle);
  let shared = 0;
  for (const [index, face] of shown.faces.entries()) {
    const [ahead, behind] = sweptBy(shown, face, ownWay);
    if (ahead <= NEGLIGIBLE) {
      shared += ahead;
      continue;
    }
    const shape = shapes[index];
    // A face that also looks back sweeps no simple solid.
    if (!shape || behind > NEGLIGIBLE) return false;
    shared += withArena(() => {
      const swept = prismOf(oc, posedShape(oc, shape, a.pose), way);
      if (areApart(roughBoxOf(oc, swept), obstacleBox)) return 0;
      if (Math.abs(quickVolumeOf(oc, swept) / ahead - 1) > MESH_ERROR) return Infinity;
      return commonOf(oc, swept, obstacle).overlapVolume ?? Infinity;
    });
    if (shared > most) return false;
  }
  return shared <= most;
}
