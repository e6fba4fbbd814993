import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import type { PreparedMesh } from "./mesh-prep.ts";

export interface MeshPrepRequest {
  readonly id: number;
  readonly items: readonly { readonly mesh: BodyMesh; readonly curved: Uint8Array }[];
}

/** The results stand in the order of the request's items. */
export interface MeshPrepReply {
  readonly id: number;
  readonly results: readonly PreparedMesh[];
}
