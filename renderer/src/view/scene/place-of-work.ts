import { vecAdd, vecDistance, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { faceBounds } from "#foundation/model/evaluation/face-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { arcPoint } from "#view/handles/arc-point.ts";

import { extrudeArrowTip, moveArrows } from "./handles/handles.ts";
import type { SceneHandles } from "./scene-inputs.ts";

const ARC_STEPS = 24;
/** Of a face's size: meshed anew, a round face may reach a little further than before. */
const MESH_SLACK = 0.02;

/** Every arrow, arc and ring, as the ends of the straight pieces that it is made of. */
export function handlePieces(handles: Omit<SceneHandles, "guides" | "pivot">): readonly (readonly Vec3[])[] {
  const { extrudeHandle, moveHandle, axisHandles, angleHandles } = handles;
  return [
    ...(extrudeHandle ? [[extrudeHandle.origin, extrudeArrowTip(extrudeHandle)]] : []),
    ...(moveHandle ? moveArrows(moveHandle).map(({ base, tip }) => [base, tip]) : []),
    ...axisHandles.map(({ base, dir, length }) => [base, vecAdd(base, vecScale(dir, length))]),
    ...angleHandles.flatMap((arc) => {
      const step = (arc.ring ? 360 : arc.value) / ARC_STEPS;
      return Array.from({ length: ARC_STEPS }, (_, at) => [arcPoint(arc, at * step), arcPoint(arc, (at + 1) * step)]);
    }),
  ];
}

/** Around new and moved bodies, and around the faces that are new, moved or grown; not those that were only trimmed. */
export function changedBounds(shown: readonly ResultBody[], committed: readonly ResultBody[]): readonly Bounds[] {
  const before = new Map(committed.map((body) => [body.id, body]));
  return shown.flatMap((body) => {
    const old = before.get(body.id);
    if (old === body || (body.meshId !== undefined && body.meshId === old?.meshId)) return [];
    // A body that is only shown elsewhere has no mesh id, and its mesh is not moved until somebody reads it.
    return old && body.meshId !== undefined ? changedFaceBounds(body, old) : [body];
  });
}

function changedFaceBounds(body: ResultBody, old: ResultBody): readonly Bounds[] {
  const oldFaces = new Map(old.faces.map((face) => [face.key, face]));
  return body.faces.flatMap((face) => {
    const oldFace = [face.key, ...face.aliases].map((key) => oldFaces.get(key)).find(Boolean);
    const [box, oldBox] = [faceBounds(body.mesh, face), oldFace && faceBounds(old.mesh, oldFace)];
    return box && !(oldBox && liesWithin(box, oldBox)) ? [box] : [];
  });
}

function liesWithin(inner: Bounds, outer: Bounds): boolean {
  const slack = MESH_SLACK * vecDistance(outer.max, outer.min);
  return Math.max(...vecSub(outer.min, inner.min), ...vecSub(inner.max, outer.max)) <= slack;
}
