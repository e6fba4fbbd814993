/*
 * Links an edge, or the edges around a face, of an evaluated body into the open sketch as
 * projected geometry, and cuts such links again. A request waits its turn in the session's edit
 * queue, is then looked up in the document store, fitted to curves in the sketch's frame and
 * committed as an edit. Refusals travel as plain sentences and success as null, so the lookup and
 * the queued step can hand a reason straight on to the caller.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { edgeRefAt, faceRefAt, findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { ProjectionSource } from "#foundation/model/sketch/sketch.ts";
import { edgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import { laterMaker } from "#foundation/sketch-edit/project/later-maker.ts";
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
      const answer = await editing.queue(async ({ sketch, frame, featureId }) => {
        // Looked up within the queued step, so the evaluation is the one of this moment and not of
        // the moment when it was asked for.
        const found = findSource(featureId, item);
        if (typeof found === "string") return found;
        const edit = addProjectedGeometry(
          sketch,
          found.source,
          fitProjectedCurves(found.edges.map(edgePolyline), frame),
        );
        if (!edit) return "It projects to a point (it is parallel to the sketch normal).";
        if (found.later) return `"${found.later.name}" comes after this sketch: project what it makes into a new one.`;
        // The sketch here already has what earlier steps of the queue added, so the second of two
        // equal requests sent together is refused.
        if (sketch.projections?.some(({ source }) => isSameSource(source, found.source))) {
          return "That geometry is already projected into this sketch.";
        }
        return (await commitEdit(editing, edit)) ? null : "The projection could not be added.";
      });
      // Null means success and undefined that no session was left, so `??` would turn success into
      // a refusal.
      return answer === undefined ? NO_SKETCH : answer;
    },

    /** By the ids of projections, or of their curves and points. */
    unlinkProjection: (ids: readonly string[]): Promise<boolean> =>
      queueEdit(runtime.editing, (sketch) => unlinkProjectedGeometry(sketch, ids)),
  };
}

interface FoundSource {
  readonly source: ProjectionSource;
  readonly edges: readonly ResultEdge[];
  readonly later: FeatureRecord | undefined;
}

function findSource(sketchId: string, { kind, bodyId, key }: BodyItem): FoundSource | string {
  const { evaluation, features } = documentStore.getState();
  const body = findBody(evaluation, bodyId);
  if (!body) return "That body is not available.";
  if (kind === "edge") {
    const [edge, ref] = [findEdge(body, key), edgeRefAt(evaluation, bodyId, key)];
    if (!edge || !ref) return "That edge is not available.";
    // An edge has no maker of its own to ask for here; the faces that it borders stand in for it.
    const faces = edge.faceIndices.map((index) => body.faces[index]);
    return { source: { kind, ref }, edges: [edge], later: laterMaker(features, sketchId, body, faces) };
  }
  const [face, ref] = [findFace(body, key), faceRefAt(evaluation, bodyId, key)];
  if (!face || !ref) return "That face is not available.";
  const edges = face.edgeIndices.flatMap((index) => body.edges[index] ?? []);
  return { source: { kind, ref }, edges, later: laterMaker(features, sketchId, body, [face]) };
}

/**
 * Other fields of a reference don't count.
 */
const isSameSource = (a: ProjectionSource, b: ProjectionSource): boolean =>
  a.kind === b.kind && a.ref.key === b.ref.key && a.ref.bodyId === b.ref.bodyId;
