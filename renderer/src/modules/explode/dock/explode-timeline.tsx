/*
 * Draws the timeline of a view as a slider on which one unit is one phase, with a text for the
 * phase under way. Moving the slider pauses the player at the chosen position.
 */
import type { ReactNode } from "react";

import { phaseCount, stepOffset, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { CardTimeline } from "#interface/tool-card/card-dock.tsx";
import { useSelected } from "#store/use-selected.ts";

import { explodePlaybackStore, pauseExplodeAt } from "../playback/playback-store.ts";

/**
 * With an offset of 1 and two steps there are three phases: 0.4 lies before the steps and reads
 * "Spreading", 1.5 is half a step in and reads "Step 1 of 2", and 3 reads "Exploded".
 */
function phaseText(view: ExplodeView, position: number): string {
  const played = position - stepOffset(view);
  if (position >= phaseCount(view)) return "Exploded";
  if (played < 0) return "Spreading";
  const index = Math.min(Math.floor(played), view.steps.length - 1);
  return `Step ${index + 1} of ${view.steps.length} · ${view.steps[index]?.name ?? ""}`;
}

export function ExplodeTimeline({ view }: { readonly view: ExplodeView }): ReactNode {
  // Three phases give four ticks, at 0, 1/3, 2/3 and 1.
  const phases = phaseCount(view);
  return (
    <CardTimeline ticks={Array.from({ length: phases + 1 }, (_, phase) => phase / phases)}>
      <PlayerPosition view={view} phases={phases} />
    </CardTimeline>
  );
}

/** All that renders again while a view plays. */
function PlayerPosition({ view, phases }: { readonly view: ExplodeView; readonly phases: number }): ReactNode {
  const position = useSelected(explodePlaybackStore, (player) => player.position);
  const text = phaseText(view, position);
  return (
    <>
      <Slider
        aria-label="Explode timeline"
        max={phases}
        step={0.001}
        value={position}
        valueText={text}
        onValueChange={pauseExplodeAt}
      />
      <span data-explode-position={position.toFixed(3)}>{text}</span>
    </>
  );
}
