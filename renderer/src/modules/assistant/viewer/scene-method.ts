/*
 * Answers a viewer's query for the model as one JSON reply. The handler waits for the committed
 * evaluation, turns the loosely typed parameters into a request for `viewerScene`, and adds
 * revision and lease to what comes back. It changes nothing in the document, so a viewer can
 * repeat the call, naming in `have` the meshes that it got before.
 */
import { listSchema, nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { itemsStore } from "#store/items-store.ts";

export const VIEWER_SCENE_METHOD: ApiMethod = {
  spec: {
    kind: "query",
    capability: "document.read",
    summary:
      "The MCP App viewer's model data (korvath/AGENT-APPS.md): bodies with their meshes (binary, base64, sent once per `meshKey` and at most ~3 MB per reply — call again with `have`), the assembly's posing input (component bodies, live joint axes, DOFs with limits), motion studies, parameter values and the automatic explode layout; `sceneKey` changes when any of it does. `summary: true` returns only the keys and the write lease (a poll); `piece` reads a large mesh in parts. For viewers, not for modelling.",
    params: objectSchema({
      have: { ...listSchema(nonEmptyStringSchema), description: "Mesh keys the viewer already holds." },
      summary: { type: "boolean" },
      piece: objectSchema({ meshKey: nonEmptyStringSchema, offset: { type: "integer", minimum: 0 } }, [
        "meshKey",
        "offset",
      ]),
    }),
    result:
      "{sceneKey, projectName, revision, lease, bodies?: [{id, name, color, meshKey, min, max, hidden?, blob?: {total, data? | pieces}}], more?, assembly?, studies?, parameters?, explode?, piece?}",
  },
  async handler(context: ApiHandlerContext, { have, summary, piece }) {
    const { viewerScene } = await import("./viewer-scene.ts");
    // The state is read after this wait. Read before it, the scene could show an evaluation that
    // the commit has already replaced.
    await context.committedEvaluation();
    // A `have` that is no array is left out, and then no mesh counts as held.
    const scene = viewerScene(context.state(), itemsStore.getState(), {
      summary: summary === true,
      ...(Array.isArray(have) && { have: have.map(String) }),
      ...(isRecord(piece) && { piece: { meshKey: String(piece.meshKey), offset: Number(piece.offset) } }),
    });
    // These two stay outside `sceneKey`, so a poll sees the lease change while the key stays the
    // same.
    return { ...scene, revision: context.revision(), lease: context.lease.status() };
  },
};
