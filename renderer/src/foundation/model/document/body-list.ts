import type { FeatureRecord } from "./project-document.ts";

/** The bodies that a step treats alike. */
export interface BodyList {
  readonly ids: readonly string[];
  /** The step with these bodies in their place. */
  readonly withIds: (ids: readonly string[]) => FeatureRecord;
  /** What the step calls its copies of a body at this place in the list; absent where the bodies themselves change. */
  readonly copyIds?: (bodyId: string, place: number) => readonly string[];
  /** Likewise for what it cuts off a body. */
  readonly pieceIds?: (bodyId: string, place: number) => readonly string[];
}
