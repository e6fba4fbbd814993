import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { DrawBatch } from "#view/render/frame.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { extensionRegistry } from "./extension-registry.ts";

/** The bodies to draw over, where they are shown. */
export interface OverlayScene {
  readonly bodies: readonly ResultBody[];
  /** How they got there from where the document has them. A picture for an agent has its own. */
  readonly transforms: BodyTransforms | null;
  /** The same bodies before that; absent where none was moved. */
  readonly bodiesAtRest?: readonly ResultBody[];
  readonly hiddenBodyIds: readonly string[];
  readonly isolatedBodyIds: readonly string[] | null;
}

export interface OverlayBatches {
  /** Drawn with the model. */
  readonly surface: readonly DrawBatch[];
  /** Drawn after everything else. */
  readonly last: readonly DrawBatch[];
  /** Bodies that would cover what is drawn with the model. */
  readonly seeThroughBodyIds?: readonly string[];
}

/** What a module draws into the scene. */
export interface ViewportOverlay {
  readonly id: string;
  readonly order: number;
  /** Left out of pictures that are made for an agent. */
  readonly userViewOnly?: boolean;
  /** Asked for every frame: the answer should stay the same until it changes. */
  batches(scene: OverlayScene): OverlayBatches;
  subscribe?(onChange: () => void): () => void;
  /** Around what it draws for a step, so that the camera can frame it. */
  boundsOf?(featureId: string): Bounds | null;
}

const overlays = extensionRegistry<ViewportOverlay>("Viewport overlay");

export const registerViewportOverlay = overlays.register;
export const subscribeViewportOverlays = overlays.subscribe;

export const drawnBoundsOf = (featureId: string): Bounds | null =>
  overlays
    .all()
    .map((overlay) => overlay.boundsOf?.(featureId))
    .find(Boolean) ?? null;

const NO_BATCHES: OverlayBatches = { surface: [], last: [] };

export function viewportOverlayBatches(
  scene: OverlayScene,
  { forAgent = false }: { readonly forAgent?: boolean } = {},
): OverlayBatches {
  const drawn = overlays.all().filter(({ userViewOnly }) => !forAgent || !userViewOnly);
  const [first = NO_BATCHES, ...others] = drawn.map((overlay) => overlay.batches(scene));
  if (others.length === 0) return first;
  const all = [first, ...others];
  const covering = all.flatMap(({ seeThroughBodyIds = [] }) => seeThroughBodyIds);
  return {
    surface: all.flatMap(({ surface }) => surface),
    last: all.flatMap(({ last }) => last),
    ...(covering.length > 0 && { seeThroughBodyIds: covering }),
  };
}
