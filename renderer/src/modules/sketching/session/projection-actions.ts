import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt, findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { ProjectionSource } from "#foundation/model/sketch/sketch.ts";
import { edgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import {
  addProjectedGeometry,
  fitProjectedCurves,
  unlinkProjectedGeometry,
} from "#foundation/sketch-edit/project/projected-geometry.ts";
import { documentStore } from "#store/document/document-store.ts";

import { commitEdit, queueEdit } from "./commit-edit.ts";
import { NO_SKETCH, type SessionRuntime } from "./session-runtime.ts";

export interface BodyItem {
  readonly kind: "edge" | "face";
  readonly bodyId: string;
  readonly key: string;
}

export function projectionActions(runtime: SessionRuntime) {
  return {
    /** An edge, or all edges of a face. Answers null, or why not. */
    projectItem: async (item: BodyItem): Promise<string | null> => {
      const { editing } = runtime;
      const answer = await editing.queue(async ({ sketch, frame }) => {
        const found = findSource(documentStore.getState().evaluation, item);
        if (typeof found === "string") return found;
        const edit = addProjectedGeometry(
          sketch,
          found.source,
          fitProjectedCurves(found.edges.map(edgePolyline), frame),
        );
        if (!edit) return "It projects to a point (it is parallel to the sketch normal).";
        if (sketch.projections?.some(({ source }) => isSameSource(source, found.source))) {
          return "That geometry is already projected into this sketch.";
        }
        return (await commitEdit(editing, edit)) ? null : "The projection could not be added.";
      });
      return answer === undefined ? NO_SKETCH : answer;
    },

    /** By the ids of projections, or of their curves and points. */
    unlinkProjection: (ids: readonly string[]): Promise<boolean> =>
      queueEdit(runtime.editing, (sketch) => unlinkProjectedGeometry(sketch, ids)),
  };
}

function findSource(
  evaluation: EvaluationResult,
  { kind, bodyId, key }: BodyItem,
): { readonly source: ProjectionSource; readonly edges: readonly ResultEdge[] } | string {
  const body = findBody(evaluation, bodyId);
  if (!body) return "That body is not available.";
  if (kind === "edge") {
    const [edge, ref] = [findEdge(body, key), edgeRefAt(evaluation, bodyId, key)];
    return edge && ref ? { source: { kind, ref }, edges: [edge] } : "That edge is not available.";
  }
  const [face, ref] = [findFace(body, key), faceRefAt(evaluation, bodyId, key)];
  if (!face || !ref) return "That face is not available.";
  return { source: { kind, ref }, edges: face.edgeIndices.flatMap((index) => body.edges[index] ?? []) };
}

const isSameSource = (a: ProjectionSource, b: ProjectionSource): boolean =>
  a.kind === b.kind && a.ref.key === b.ref.key && a.ref.bodyId === b.ref.bodyId;
