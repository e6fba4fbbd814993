/*
 * Decides for an entry of the items list whether it is shown. Bodies, meshes and sketches have
 * their own sources in the document store, and other kinds fall back to the recorded choice for
 * their id. The function it hands out closes over the values of one render, so one kept from an
 * earlier render answers from old state.
 */
import { useMemo } from "react";

import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { consumedSketchIds, isSketchShown } from "#view/scene/sketch-visibility.ts";

import type { ItemsEntry } from "./items-entries.ts";

interface ItemVisibility {
  readonly isVisible: (entry: ItemsEntry) => boolean;
  /** The sketches that are hidden unless the user wants them. */
  readonly consumed: ReadonlySet<string>;
}

export function useItemVisibility(): ItemVisibility {
  const features = useSelected(documentStore, (state) => state.features);
  const sketches = useSelected(documentStore, (state) => state.evaluation.sketches);
  const hiddenBodyIds = useSelected(documentStore, (state) => state.hiddenBodyIds);
  const meshes = useSelected(documentStore, (state) => state.referenceMeshes);
  const chosen = useSelected(documentStore, (state) => state.sketchVisibility);
  const consumed = useMemo(() => consumedSketchIds(features, sketches), [features, sketches]);
  const hiddenBodies = new Set(hiddenBodyIds);
  return {
    consumed,
    isVisible({ kind, id }) {
      if (kind === "body") return !hiddenBodies.has(id);
      if (kind === "mesh") return !meshes.some((mesh) => mesh.id === id && mesh.hidden);
      // An id without a recorded choice counts as shown, as with any kind that has no rule of its
      // own.
      return kind === "sketch" ? isSketchShown(id, consumed, chosen) : (chosen[id] ?? true);
    },
  };
}
