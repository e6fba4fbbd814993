/*
 * Answers each request with its prepared meshes under the same id.
 */
import type { MeshPrepReply, MeshPrepRequest } from "#view/mesh/mesh-prep-messages.ts";
import { prepareMesh } from "#view/mesh/mesh-prep.ts";

self.addEventListener("message", ({ data: { id, items } }: MessageEvent<MeshPrepRequest>) => {
  const reply: MeshPrepReply = { id, results: items.map(({ mesh, curved }) => prepareMesh(mesh, curved)) };
  // Both arrays of each result are moved rather than copied, so they can't be read here after
  // posting.
  const buffers = reply.results.flatMap(({ faceIndex, silhouettes }) => [faceIndex.buffer, silhouettes.buffer]);
  self.postMessage(reply, { transfer: buffers });
});
