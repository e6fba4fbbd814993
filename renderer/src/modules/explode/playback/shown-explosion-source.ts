/*
 * Supplies the 3D view with the body transforms of the explosion. Each request reads the explode
 * display state and passes its exact transforms through one shared matrix keeper. The subscription
 * watches that same state over the four stores named in it.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { BodyTransforms as ExactTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { poseStore } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { subscribeToValue } from "#store/observable.ts";
import type { SceneTransformSource } from "#view/extensions/body-transforms.ts";
import { keepMatrices } from "#view/extensions/kept-matrices.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { explodePlaybackStore } from "./playback-store.ts";
import { explodeDisplayState } from "./shown-explosion.ts";

const shown = keepMatrices();
/**
 * A null, which means that nothing is taken apart, goes on as an empty map, so the keeper is
 * called in that case too.
 */
const shownAt = rememberLast((placed: ExactTransforms | null): BodyTransforms | null => shown(placed ?? new Map()));

const transforms = (): BodyTransforms | null => shownAt(explodeDisplayState().transforms);

/** Takes the posed model apart in the 3D view. */
export const shownExplosion: SceneTransformSource = {
  id: "explode",
  order: 200,
  transforms,
  subscribe: (onChange) =>
    subscribeToValue([explodePlaybackStore, poseStore, documentStore, itemsStore], explodeDisplayState, onChange),
};
