/*
 * Surveys one mesh per message for the kind asked and posts the findings back, so the sender isn't
 * blocked meanwhile.
 */
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

import { surveyMesh, type FindingKind } from "./survey-mesh.ts";

self.addEventListener("message", ({ data }: MessageEvent<IndexedMesh & { readonly kind: FindingKind }>) => {
  const findings = surveyMesh(data)[data.kind]();
  // Transferring moves both buffers instead of copying them; nothing may read them here
  // afterwards.
  self.postMessage(findings, { transfer: [findings.ofTriangle.buffer, findings.values.buffer] });
});
