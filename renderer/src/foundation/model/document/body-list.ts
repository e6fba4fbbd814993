import type { FeatureRecord } from "./project-document.ts";

/** The bodies that a step treats alike. */
export interface BodyList {
  readonly ids: readonly string[];
  /** The step with these bodies in their place; nothing where one of them has a part of its own and is missing. */
  readonly withIds: (ids: readonly string[]) => FeatureRecord | undefined;
  /** What the step's copies of a body are called, by its place in the list; none where the bodies themselves change. */
  readonly copyIds?: ((place: number) => readonly string[]) | undefined;
}
