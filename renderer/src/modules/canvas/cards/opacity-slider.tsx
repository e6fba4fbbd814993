/*
 * Lets the user set the opacity of an image or decal without an edit of the document for every
 * move. While the slider moves, the value lives in local state and in the canvas store's
 * opacityPreview. Letting go writes it to the step once, and the end of the drag clears the
 * preview.
 */
import { useEffect, useState, type ReactNode } from "react";

import { clampImageOpacity, type PlacedPicture } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { historyCardClasses } from "#interface/kit/panels/panel-classes.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { canvasStore } from "../canvas-store.ts";

interface OpacitySliderProps {
  readonly step: PlacedPicture;
  readonly state: DocumentState;
}

/** The view follows at once; the step changes when the slider is let go. */
export function OpacitySlider({ step, state }: OpacitySliderProps): ReactNode {
  const [dragged, setDragged] = useState<number | null>(null);
  const { id: featureId, name } = step;
  // The dragged value goes first, as the step still holds the old one: 0.4 shows as 40 %.
  const percent = Math.round((dragged ?? step.opacity) * 100);
  const isDragged = dragged !== null;
  // Also when the slider goes in the middle of a drag, as Escape takes the selection away.
  useEffect(() => (isDragged ? () => canvasStore.setState({ opacityPreview: null }) : undefined), [isDragged]);

  function show(value: number): void {
    const opacity = clampImageOpacity(value / 100);
    setDragged(opacity);
    canvasStore.setState({ opacityPreview: { featureId, opacity } });
  }

  function store(): void {
    // Pointer, key and blur can all report the end of the same change. The first one resets
    // dragged, so those after it find null and store nothing.
    if (dragged === null) return;
    setDragged(null);
    // A slider brought back to where it began makes no edit. The tolerance absorbs rounding from
    // the division by 100.
    if (Math.abs(dragged - step.opacity) > 1e-9) state.editFeatureParams(featureId, { opacity: dragged });
  }

  return (
    <div className={historyCardClasses.param}>
      <span style={{ whiteSpace: "nowrap" }}>Opacity {percent} %</span>
      <Slider
        aria-label={`${name} opacity`}
        min={5}
        max={100}
        step={5}
        value={percent}
        valueText={`${percent} %`}
        onValueChange={show}
        onPointerUp={store}
        onKeyUp={store}
        onBlur={store}
      />
    </div>
  );
}
