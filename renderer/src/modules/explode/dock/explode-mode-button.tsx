/*
 * Renders the button that shows and hides the spread slider. It looks pressed in more cases than
 * it toggles: an open panel or spread parts press it too, while a click flips just the slider's
 * flag.
 */
import UnfoldVertical from "lucide-react/icons/unfold-vertical";
import type { ReactNode } from "react";

import { ChromeButton, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { isExplodePanelOpen } from "../explode-panel-slice.ts";
import { explodeUiStore } from "../explode-ui-store.ts";
import { explodePlaybackStore } from "../playback/playback-store.ts";

export function ExplodeModeButton({ layout }: { readonly layout: ChromeLayout }): ReactNode {
  const isPanelOpen = useSelected(documentStore, isExplodePanelOpen);
  const isSliderOpen = useSelected(explodeUiStore, ({ sliderOpen }) => sliderOpen);
  // The amount is held apart from the slider's flag, so parts that are spread keep the button
  // pressed while the card is hidden.
  const isSpread = useSelected(explodePlaybackStore, ({ autoAmount }) => autoAmount > 0);
  return (
    <ChromeButton
      icon={<UnfoldVertical size={18} />}
      label="Explode"
      tip="Explode: pull the parts apart (Exploded View for steps)"
      layout={layout}
      pressed={isPanelOpen || isSliderOpen || isSpread}
      onClick={() => explodeUiStore.setState({ sliderOpen: !isSliderOpen })}
    />
  );
}
