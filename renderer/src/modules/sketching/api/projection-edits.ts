/*
 * Links sketch geometry to an edge or face of the evaluated model, or undoes such a link. To
 * project, the reference is resolved in the evaluation, its edges become polylines, these are
 * fitted as curves in the frame of the sketch, and the curves are added together with their
 * source.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { ProjectionSource } from "#foundation/model/sketch/sketch.ts";
import { edgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import { laterMaker } from "#foundation/sketch-edit/project/later-maker.ts";
import {
  addProjectedGeometry,
  fitProjectedCurves,
  unlinkProjectedGeometry,
} from "#foundation/sketch-edit/project/projected-geometry.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { resolveOneEdge, resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";

import { readIdListParam } from "./param-readers.ts";
import type { EditedStep, SketchEditMethod } from "./sketch-edit-method.ts";

export const project: SketchEditMethod = (sketch, params, step) => {
  // The frame comes from the evaluation, so a sketch that hasn't been evaluated can't take a
  // projection yet.
  const frame = step.evaluation.sketches.find(({ featureId }) => featureId === step.featureId)?.frame;
  if (!frame) throw new ApiError("invalidParams", "The sketch has no evaluated frame yet");
  const { source, edges, later } = projectionSource(params, step);
  const curves = fitProjectedCurves(edges.map(edgePolyline), frame);
  // Leaving `construction` out counts as true; just an explicit false gives ordinary curves.
  const edit = addProjectedGeometry(sketch, source, curves, params.construction !== false);
  if (!edit) throw new ApiError("invalidParams", "It projects to a point (parallel to the sketch normal)");
  // Tested after the edit was computed, which is harmless since throwing discards that edit. When
  // both problems apply, the client hears of the projection to a point first.
  if (later) {
    throw new ApiError("invalidParams", `"${later.name}" makes it, which comes after this sketch`, {
      hint: "A sketch follows only what earlier steps made: create a new sketch (feature.create) and project it there.",
    });
  }
  // Reads the new projection from the end of the list, so it relies on addProjectedGeometry
  // appending it.
  const added = edit.sketch.projections?.at(-1);
  return { ...edit, result: { projectionId: added?.id, entityIds: added?.entities } };
};

/**
 * What a reference resolved to: the edges to project, and in `later` the step behind this sketch
 * that made them, if there is one.
 */
interface FoundSource {
  readonly source: ProjectionSource;
  readonly edges: readonly ResultEdge[];
  readonly later?: FeatureRecord | undefined;
}

function projectionSource({ edge, face }: ApiParams, { evaluation, features, featureId }: EditedStep): FoundSource {
  const scope = { evaluation, features };
  // When both are given, the edge wins and the face is ignored.
  if (edge !== undefined) {
    const ref = resolveOneEdge(edge, scope, "edge");
    const body = findBody(evaluation, ref.bodyId);
    const found = body && findEdge(body, ref.key);
    const source = { kind: "edge", ref } as const;
    if (!found) return { source, edges: [] };
    // An edge has no maker of its own here, so the faces that meet at it are handed to laterMaker;
    // for a face below, it is that face alone.
    const faces = found.faceIndices.map((index) => body.faces[index]);
    return { source, edges: [found], later: laterMaker(features, featureId, body, faces) };
  }
  if (face === undefined) throw new ApiError("invalidParams", 'Give "edge" or "face"');
  const ref = resolveOneFace(face, scope, "face");
  const body = findBody(evaluation, ref.bodyId);
  const found = body && findFace(body, ref.key);
  const source = { kind: "face", ref } as const;
  if (!found) return { source, edges: [] };
  // An index without an edge in the body is skipped.
  const edges = found.edgeIndices.flatMap((index) => body.edges[index] ?? []);
  return { source, edges, later: laterMaker(features, featureId, body, [found]) };
}

export const unlinkProjection: SketchEditMethod = (sketch, params) => {
  const edit = unlinkProjectedGeometry(sketch, readIdListParam(params.ids, "ids"));
  if (!edit) {
    throw new ApiError("notFound", "None of these ids is projected geometry of this sketch", {
      hint: "Give projection ids (sketches.list `projections`) or ids of projected curves/points.",
    });
  }
  // The given ids may name curves or points as well as projections, so what was unlinked is found
  // by comparing before and after. With p1 and p2 before and p2 left, the result is ["p1"]; with
  // no list left, all earlier ones count as unlinked.
  const left = new Set(edit.sketch.projections?.map(({ id }) => id));
  const unlinked = (sketch.projections ?? []).flatMap(({ id }) => (left.has(id) ? [] : [id]));
  return { ...edit, result: { unlinked, entityIds: edit.select ?? [] } };
};
