import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { displayMeshOf } from "#view/mesh/display-mesh.ts";
import { PickTable } from "#view/picking/pick-table.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { PickBatch } from "#view/render/frame.ts";

import type { PlacedPicks } from "../pick-part.ts";

import { placedBatches, type Placed } from "./placed-batches.ts";
import type { ShownBody } from "./shown-bodies.ts";

/** How close to a line the pointer has to come: half of this. */
export const PICK_LINE_WIDTH_PX = 8;

const faceTarget = ({ id: bodyId, faces }: ResultBody, index: number): PickTarget | null => {
  const face = faces[index];
  return face ? { kind: "face", bodyId, faceKey: face.key } : null;
};

const edgeTarget = ({ id: bodyId, edges }: ResultBody, index: number): PickTarget | null => {
  const edge = edges[index];
  return edge ? { kind: "edge", bodyId, edgeKey: edge.key } : null;
};

/**
 * The faces and edges of bodies; each has its number in the body after the body's first id. The new bodies of a preview
 * hide no sketch or datum, since the tool goes on picking among those.
 */
export function bodyPicks(
  shown: readonly ShownBody[],
  firstId: number,
  hitScale: number,
  ...previewIds: readonly string[]
): PlacedPicks {
  const table = new PickTable(firstId);
  const previews = new Set(previewIds);
  const solidFirst = shown.toSorted((a, b) => Number(previews.has(a.body.id)) - Number(previews.has(b.body.id)));
  const picks = solidFirst.flatMap(({ body, source, model, bounds: box }): Placed<PickBatch>[] => {
    const seeThrough = previews.has(body.id);
    const { positions, indices } = source.mesh;
    const { faceIndex, edgeSegments, edgeIndex } = displayMeshOf(source);
    const firstFace = table.addRun(body.faces.length, (index) => faceTarget(body, index));
    const mesh = {
      kind: "mesh",
      positions,
      indices,
      localIndex: faceIndex,
      baseId: firstFace,
      model,
      seeThrough,
    } as const;
    if (edgeSegments.length === 0) return [{ batch: mesh, box }];
    const lines = {
      kind: "lines",
      segments: edgeSegments,
      localIndex: edgeIndex,
      baseId: table.addRun(body.edges.length, (index) => edgeTarget(body, index)),
      widthPx: PICK_LINE_WIDTH_PX * hitScale,
      model,
      seeThrough,
    } as const;
    return [
      { batch: mesh, box },
      { batch: lines, box },
    ];
  });
  return { ...placedBatches(picks), table };
}
