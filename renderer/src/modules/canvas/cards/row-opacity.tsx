import { useEffect, useState, type ReactNode } from "react";

import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { onlySelectedImage, referenceImageById } from "../canvas-store.ts";

import { OpacitySlider } from "./opacity-slider.tsx";

/** Longer than a double click: a line that came or went between its clicks would put another row under the pointer. */
const SETTLE_MS = 500;

/** In the Items row of a reference image, while nothing else is selected. */
export const RowOpacity = ({ item }: { readonly item: SelectionItem }): ReactNode =>
  item.kind === "feature" && <ImageOpacity featureId={item.featureId} />;

function ImageOpacity({ featureId }: { readonly featureId: string }): ReactNode {
  const isSelected = useSelected(documentStore, (state) => onlySelectedImage(state) === featureId);
  const [isShown, setIsShown] = useState(isSelected);
  useEffect(() => {
    const timer = setTimeout(() => setIsShown(isSelected), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [isSelected]);
  const step = useSelected(documentStore, (state) => referenceImageById(state, featureId));
  return (
    isShown &&
    step && (
      // Without a drag of its own the slider would drag the row.
      <div
        role="none"
        draggable
        onDragStart={(event) => {
          event.preventDefault();
          event.stopPropagation();
        }}
        onClick={keepToItself}
        onDoubleClick={keepToItself}
      >
        <OpacitySlider step={step} state={documentStore.getState()} />
      </div>
    )
  );
}
