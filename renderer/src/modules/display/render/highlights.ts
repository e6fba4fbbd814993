/*
 * Turns the tint and highlight parameters of a request into marks on bodies, faces and edges. Both
 * exported functions resolve ids through the same lookup, which throws instead of skipping, so one
 * unknown body ends the call with the marks made so far left in place. Marks go into the
 * SceneMarks that the caller passes in. Highlights also return selection items for the 3D view and
 * append to the caller's notes.
 */
import { fieldsOf, recordsIn } from "#foundation/basics/values/fields-of.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { ACCENT_COLOUR } from "#foundation/viewing/raster/colours.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import { edgeIndexByKey, faceIndexByKey, type SceneMarks } from "./body-marks.ts";
import { parseTintColour } from "./tint-colours.ts";

const TINTED_BODY = 0.65;
const TINTED_FACE = 0.75;
const HIGHLIGHTED_BODY = { color: ACCENT_COLOUR, amount: 0.45 };
const HIGHLIGHTED_FACE = { color: ACCENT_COLOUR, amount: 0.6 };

const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** What requests may name: all bodies, and the reference meshes that are drawn. */
export interface NamedBodies {
  readonly bodies: readonly ResultBody[];
  readonly meshes: readonly ResultBody[];
}

/**
 * Bodies are searched first, so a body wins over a reference mesh of the same id. A mesh answers
 * to its own id as well as to the one referenceMeshIdOf derives from it.
 */
function requireBody({ bodies, meshes }: NamedBodies, id: unknown): ResultBody {
  const body =
    bodies.find((candidate) => candidate.id === id) ??
    meshes.find((mesh) => mesh.id === id || referenceMeshIdOf(mesh.id) === id);
  if (body) return body;
  throw new ApiError("notFound", `No body "${String(id)}"`, {
    details: { candidates: [...bodies, ...meshes].map(({ id: known, name }) => ({ id: known, name })) },
  });
}

/** The parameter `tint`. */
export function markTints(tint: unknown, named: NamedBodies, marks: SceneMarks): void {
  for (const { bodyId, faceKeys, color } of recordsIn(tint)) {
    const body = requireBody(named, bodyId);
    const colour = parseTintColour(color);
    // Without an array of face keys the whole body is tinted. An empty array tints nothing,
    // because this test fails and the loop below has no keys.
    if (!Array.isArray(faceKeys)) marks.tintBody(body.id, { color: colour, amount: TINTED_BODY });
    for (const key of list(faceKeys)) {
      marks.tintFace(body.id, faceIndexByKey(body, String(key)), { color: colour, amount: TINTED_FACE });
    }
  }
}

/** The parameter `highlight`. Answers what the 3D view draws as selected. */
export function markHighlights(
  highlight: unknown,
  named: NamedBodies,
  drawn: readonly ResultBody[],
  marks: SceneMarks,
  notes: string[],
): readonly SelectionItem[] {
  const { bodyIds, faces, featureIds, edges } = fieldsOf(highlight);
  const selection: SelectionItem[] = [];
  // The selection names faces by key, so an index without a face gets no selection item.
  const markFace = (body: ResultBody, index: number): void => {
    marks.tintFace(body.id, index, HIGHLIGHTED_FACE);
    const faceKey = body.faces[index]?.key;
    if (faceKey !== undefined) selection.push({ kind: "face", bodyId: body.id, faceKey });
  };
  for (const id of list(bodyIds)) {
    const { id: bodyId } = requireBody(named, id);
    marks.tintBody(bodyId, HIGHLIGHTED_BODY);
    selection.push({ kind: "body", bodyId });
  }
  for (const { bodyId, key } of recordsIn(faces)) {
    const body = requireBody(named, bodyId);
    markFace(body, faceIndexByKey(body, String(key)));
  }
  for (const id of list(featureIds)) {
    // Kept to see whether this step adds anything: if the length is 2 before and after the search,
    // a note is written instead of an error.
    const former = selection.length;
    for (const body of drawn) {
      for (const [index, { key, aliases }] of body.faces.entries()) {
        // The colon ends the id, so step "f1" matches "f1:top" but not "f12:top". Aliases count as
        // well as the key.
        if ([key, ...aliases].some((name) => name.startsWith(`${String(id)}:`))) markFace(body, index);
      }
    }
    if (selection.length === former) notes.push(`Nothing that is drawn has a face of the step "${String(id)}".`);
  }
  for (const { bodyId, key: edgeKey } of recordsIn(edges)) {
    const body = requireBody(named, bodyId);
    marks.accentEdge(body.id, edgeIndexByKey(body, String(edgeKey)));
    selection.push({ kind: "edge", bodyId: body.id, edgeKey: String(edgeKey) });
  }
  return selection;
}
