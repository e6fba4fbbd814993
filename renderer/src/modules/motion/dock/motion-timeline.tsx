/*
 * Draws the timeline of a study: ticks at its keys and a slider for the player's time. Moving the
 * slider pauses playback and seeks. The ticks depend on the study alone, so the part that follows
 * the time is a component of its own.
 */
import type { ReactNode } from "react";

import { motionKeyTimes, type MotionStudy } from "#foundation/model/motion/motion-study.ts";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { CardTimeline } from "#interface/tool-card/card-dock.tsx";
import { useSelected } from "#store/use-selected.ts";

import { motionPlayerStore } from "../player.ts";

import { pauseAt } from "./motion-card-options.ts";

export function MotionTimeline({ study }: { readonly study: MotionStudy }): ReactNode {
  const { duration } = study;
  // Shortening a study can leave keys beyond its end. With a duration of 4 s, a key at 5 s would
  // be placed at 1.25 of the width.
  const ticks = motionKeyTimes(study).filter((t) => t <= duration);
  return (
    <CardTimeline ticks={ticks.map((t) => t / duration)}>
      <PlayerTime duration={duration} />
    </CardTimeline>
  );
}

/** All that renders again while a study plays. */
function PlayerTime({ duration }: Pick<MotionStudy, "duration">): ReactNode {
  const time = useSelected(motionPlayerStore, (player) => player.time);
  return (
    <>
      <Slider
        aria-label="Motion time"
        max={duration}
        step={0.01}
        value={time}
        valueText={`${time.toFixed(2)} s`}
        onValueChange={pauseAt}
      />
      <span data-motion-time={time.toFixed(3)}>
        {time.toFixed(2)} / {duration.toFixed(2)} s
      </span>
    </>
  );
}
