import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

/** A body of a robot's link. Its mesh is in metres, seen from the link's frame. */
export interface LinkMeshPart {
  readonly name: string;
  /** "#RRGGBB". */
  readonly color: string;
  readonly mesh: BodyMesh;
}
