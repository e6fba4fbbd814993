/*
 * Offers the two exports in the file group. Running one just sets a flag in `explodeUiStore`,
 * which opens its dialog; the export itself starts from there.
 */
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import type { Command } from "#store/commands/command.ts";

import { explodeUiStore } from "../explode-ui-store.ts";
import { canEncodeVideo } from "../video/encode-video.ts";

export const EXPORT_COMMANDS: readonly Command[] = [
  {
    id: "explode.exportVideo",
    label: "Export Video…",
    group: "file",
    effect: "view",
    adaptive: false,
    keywords: ["video", "mp4", "webm", "movie", "animation", "record"],
    // Encoding support is checked first, since no document change could help without it. One view
    // without steps is enough here (1 + 0 > 0); the dialog then keeps its export disabled until
    // something playable is picked.
    availability({ assemblyDocument: { explodeViews, motionStudies } }) {
      if (!canEncodeVideo()) return { enabled: false, reason: "This browser cannot encode video (no WebCodecs)." };
      const canMove = explodeViews.length + motionStudies.length > 0;
      return availableIf(canMove, "Make an exploded view or a motion study first.");
    },
    run: () => explodeUiStore.setState({ videoDialogOpen: true }),
  },
  {
    id: "explode.exportStepImages",
    label: "Export Step Images…",
    group: "file",
    effect: "view",
    adaptive: false,
    keywords: ["step images", "instructions", "png", "build guide", "manual"],
    // Stricter than for video: at least one view must have a step, and motion studies don't count.
    availability: ({ assemblyDocument: { explodeViews } }) =>
      availableIf(
        explodeViews.some(({ steps }) => steps.length > 0),
        "Make an exploded view with steps first.",
      ),
    run: () => explodeUiStore.setState({ imagesDialogOpen: true }),
  },
];
