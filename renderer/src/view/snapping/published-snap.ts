import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { createStore, type Store } from "#store/observable.ts";

import type { SnapTarget } from "./snap-target.ts";

/** What the running drag snaps to, and the point that moves onto it. */
export interface PublishedSnap {
  readonly target: SnapTarget | null;
  readonly moving: Vec3 | null;
}

const NO_SNAP: PublishedSnap = { target: null, moving: null };

/** There is one drag at a time, so there is one for the whole window. */
export const publishedSnap: Store<PublishedSnap> = createStore<PublishedSnap>(() => NO_SNAP);

export const showSnapTarget = (target: SnapTarget, moving: Vec3 | null): void =>
  publishedSnap.setState({ target, moving });

export function clearSnapTarget(): void {
  if (publishedSnap.getState().target) publishedSnap.setState(NO_SNAP);
}
