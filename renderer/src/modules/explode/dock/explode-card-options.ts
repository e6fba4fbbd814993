/*
 * Builds the option list of the explode card from the views, the shown view and the playback
 * state. Values are fixed when the list is built, while the handlers write to the playback store,
 * so the list has to be built again after a change there.
 */
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import {
  explodePlaybackStore,
  pauseExplodeAt,
  selectExplodeView,
  setExplodePlaying,
  type ExplodePlayback,
} from "../playback/playback-store.ts";

/** By the seconds that a step takes. */
const EXPLODE_SPEEDS = [
  { value: "2", label: "Slow" },
  { value: "1", label: "Normal" },
  { value: "0.5", label: "Fast" },
];

export function explodeCardOptions(
  views: readonly ExplodeView[],
  shown: ExplodeView,
  { playing, secondsPerStep }: Pick<ExplodePlayback, "playing" | "secondsPerStep">,
): readonly ToolOption[] {
  const verb = playing ? "Pause" : "Play";
  return [
    {
      kind: "choice",
      id: "view",
      label: "View",
      ariaLabel: "Exploded view",
      presentation: "menu",
      value: shown.id,
      options: views.map(({ id, name }) => ({ value: id, label: name || id })),
      onChange: (id) => selectExplodeView(id),
    },
    {
      kind: "action",
      id: "play",
      label: "",
      text: verb,
      ariaLabel: `${verb} explode`,
      primary: true,
      // Uses the `playing` it was built with, so the action agrees with the verb on the button.
      onRun: () => setExplodePlaying(!playing),
    },
    {
      kind: "action",
      id: "start",
      label: "",
      text: "Assembled",
      ariaLabel: "Explode to start",
      icon: "reset",
      // Position 0 is the assembled end of the view.
      onRun: () => pauseExplodeAt(0),
    },
    {
      kind: "choice",
      id: "speed",
      label: "Speed",
      ariaLabel: "Explode playback speed",
      advanced: true,
      defaultValue: "1",
      value: String(secondsPerStep),
      options: EXPLODE_SPEEDS,
      // Option values are strings and the store holds a number, hence the conversion both ways:
      // "0.5" is stored as 0.5 and shown again as "0.5".
      onChange: (seconds) => explodePlaybackStore.setState({ secondsPerStep: Number(seconds) }),
    },
  ];
}
