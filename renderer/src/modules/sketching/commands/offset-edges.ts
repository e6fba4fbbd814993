/*
 * Turns selected body edges into a sketch on the flat face they share, with the offset tool ready.
 * edgesForOffsetSketch only reads the document state and gives a target or a reason;
 * startOffsetEdgeSketch takes that target and drives the session through opening, projecting,
 * selecting and choosing the tool, in that order.
 */
import { findBody, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { EditRefusal } from "#foundation/sketch-edit/sketch-edit.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import type { BodyItem } from "../session/projection-actions.ts";
import { currentSketchSession, sketchSessionStore } from "../session/store.ts";

interface OffsetEdgeTarget {
  readonly bodyId: string;
  /** The flat face that all the edges border. */
  readonly faceKey: string;
  readonly edgeKeys: readonly string[];
  /** The face has no others. */
  readonly wholeFace: boolean;
}

export function edgesForOffsetSketch({ selection, evaluation }: DocumentState): OffsetEdgeTarget | EditRefusal {
  const items = selection.filter((item) => item.kind === "edge");
  const bodyId = items[0]?.bodyId;
  // Catches an empty selection and a mixed one: two edges and a face leave 2 items out of 3.
  if (bodyId === undefined || items.length < selection.length) {
    return { reason: "Select body edges that border one planar face." };
  }
  if (items.some((item) => item.bodyId !== bodyId)) return { reason: "The edges must belong to one body." };
  const body = findBody(evaluation, bodyId);
  if (!body) return { reason: "That body is not available." };
  // An edge that is not found adds nothing to the list, so a shorter list below means at least one
  // is missing.
  const edges = items.flatMap(({ edgeKey }) => findEdge(body, edgeKey) ?? []);
  if (edges.length < items.length) return { reason: "An edge is not available." };
  // Starts from the faces of the first edge and keeps those that every edge borders. "+x|+z" and
  // "+y|+z" leave only +z. A single edge between two flat faces takes whichever its faceIndices
  // list first.
  const face = edges[0]?.faceIndices
    .filter((index) => edges.every(({ faceIndices }) => faceIndices.includes(index)))
    .map((index) => body.faces[index])
    .find((candidate) => candidate?.surface === "plane");
  if (!face) return { reason: "The edges must all border one planar face (the sketch goes there)." };
  const edgeKeys = edges.map(({ key }) => key);
  // The selected edges are already known to border this face, so it is enough to check that none
  // of its edges is left out.
  const wholeFace = face.edgeIndices.every((index) => edgeKeys.includes(body.edges[index]?.key ?? ""));
  return { bodyId, faceKey: face.key, edgeKeys, wholeFace };
}

/** Opens a sketch with the edges in it, ready to be offset. Answers null, or what went wrong. */
export async function startOffsetEdgeSketch(target: OffsetEdgeTarget): Promise<string | null> {
  const { begin, projectItem, select, setTool } = sketchSessionStore.getState();
  const { bodyId, faceKey, edgeKeys, wholeFace } = target;
  if (!begin({ face: { bodyId, faceKey }, tool: "select" })) return "The sketch could not be started on that face.";
  const items: readonly BodyItem[] = wholeFace
    ? [{ kind: "face", bodyId, key: faceKey }]
    : edgeKeys.map((key) => ({ kind: "edge", bodyId, key }));
  // The projections are started together and all awaited; the first refusal in item order is the
  // one reported.
  const refusal = (await Promise.all(items.map(projectItem))).find((reason) => reason !== null);
  if (refusal) return refusal;
  // The session is read afresh, because the projected entities were added during the await. They
  // are selected before the tool is set, so the offset tool starts with them.
  select(currentSketchSession()?.sketch.projections?.flatMap(({ entities }) => entities) ?? []);
  setTool("offset");
  return null;
}
