/*
 * Moves one edge of a body by a vector while the faces at it follow. A selected edge becomes a
 * draft with no movement, the arrows change its vector, and only a real movement becomes a
 * feature. The arrows are worked out from the current evaluation: axis and radius for a full
 * circle, two world axes for a straight edge, all three for the rest.
 */
import { vecAcross, vecDot, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, findBody, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { MoveEdgeFeature } from "#foundation/model/feature-kinds/direct-edit/move-edge.ts";
import { axisVector, WORLD_AXES } from "#foundation/model/references/axis-refs.ts";
import type { EdgeCurveKind } from "#foundation/model/references/face-and-edge-refs.ts";
import { componentRows } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { pickedEdgeRef } from "#store/tools/picked-references.ts";

import { fullCircleOfEdge } from "./full-circle.ts";
import { isNoMove, moveHandles, NO_MOVE, type MoveDirection } from "./move-handles.ts";

type MoveEdgeDraft = Pick<MoveEdgeFeature, "kind" | "edge" | "vector">;

const HOW_FACES_FOLLOW: Readonly<Record<EdgeCurveKind, string>> = {
  line: "the two faces at the edge tilt about their far sides to follow it",
  circle: "along the axis the flat face moves, outward the round side tilts into a cone",
  ellipse: "a flat face at the edge moves with it, a curved one bends to follow",
  other: "a flat face at the edge moves with it, a curved one bends to follow",
};

const WORLD_DIRECTIONS = WORLD_AXES.map((axis) => ({ label: `${axis} offset`, prefix: axis, dir: axisVector(axis) }));

export const moveEdgeDraftTool = defineDraftTool<MoveEdgeDraft>({
  module: "direct-edit",
  kinds: ["moveEdge"],
  // There are two refusals: a selection that isn't exactly one edge, and an edge whose key the
  // evaluation doesn't have.
  createDraft(kind, { selection, evaluation }) {
    const [item] = selection;
    if (selection.length !== 1 || item?.kind !== "edge") return { ok: false, reason: "Select one edge to move." };
    const edge = edgeRefAt(evaluation, item.bodyId, item.edgeKey);
    return edge
      ? { ok: true, draft: { kind, edge, vector: NO_MOVE } }
      : { ok: false, reason: "The edge is not evaluated yet." };
  },
  // The vector goes back to zero with each accepted edge, since the arrow directions belong to the
  // edge before. Anything but an edge of the same body leaves the draft as it is.
  acceptPick(draft, pick, evaluation) {
    const edge = pickedEdgeRef(pick, evaluation);
    return edge?.bodyId === draft.edge.bodyId ? withFields(draft, { edge, vector: NO_MOVE }) : draft;
  },
  // Null while nothing has moved, so that no step without effect is made.
  toFeature: (draft, identity): MoveEdgeFeature | null =>
    isNoMove(draft.vector) ? null : { ...identity, suppressed: false, ...draft },
  meta: ({ edge }) => ({
    label: "Move Edge",
    shortcut: "M",
    prompt: `Drag an arrow or type a value: ${HOW_FACES_FOLLOW[edge.signature.curve]}.`,
  }),
  handles: moveEdgeHandles,
  modifiedBodyIds: ({ edge }) => [edge.bodyId],
  ghostsModifiedBodies: () => true,
});

function moveEdgeHandles(draft: MoveEdgeDraft, evaluation: EvaluationResult): readonly DraftHandle<MoveEdgeDraft>[] {
  const { bodyId, key } = draft.edge;
  const body = findBody(evaluation, bodyId);
  const edge = body && findEdge(body, key);
  if (!edge) return [];
  const faceKeys = edge.faceIndices.flatMap((index) => body.faces[index]?.key ?? []);
  return moveHandles(draft, edge.midpoint, directionsOf(body, edge), { movingFaces: { bodyId, faceKeys } });
}

function directionsOf(body: ResultBody, edge: ResultEdge): readonly MoveDirection[] {
  const circle = fullCircleOfEdge(body, edge);
  if (circle) {
    // For half a rim with its middle at (10, 18) round a centre at (10, 15) this is (0, 1, 0), so
    // a positive value makes the circle larger.
    const outward = vecNormalize(vecAcross(vecSub(edge.midpoint, circle.center), circle.axis));
    return [
      { label: "Along the axis", prefix: "↕", dir: circle.axis },
      { label: "Radius change", prefix: "R+", dir: outward },
    ];
  }
  const { direction } = edge;
  if (!direction) return WORLD_DIRECTIONS;
  // Moving a straight edge along itself changes nothing.
  const shareOf = ({ dir }: MoveDirection): number => Math.abs(vecDot(dir, direction));
  // The world axis closest to the edge is dropped. An edge along X has the shares 1, 0 and 0, so Y
  // and Z remain. With a slanted edge the other two still reach every move that has an effect,
  // because together with the edge they span space.
  const idle = WORLD_DIRECTIONS.toSorted((a, b) => shareOf(a) - shareOf(b)).at(-1);
  return WORLD_DIRECTIONS.filter((world) => world !== idle);
}

export const moveEdgeRows = ({ vector }: MoveEdgeFeature): readonly StepRow[] => [
  ...componentRows("Move ", "mm", vector, (changed) => ({ vector: changed })),
  { note: "The two faces at the edge tilt about their far sides" },
];
