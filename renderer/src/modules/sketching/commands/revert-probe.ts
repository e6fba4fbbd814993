import type { HotkeyRevertProbe } from "#store/commands/hotkey-revert.ts";

import { currentSketchSession, sketchSessionStore } from "../session/store.ts";

/** A letter that only opened a sketch or chose a tool can be taken back; one that changed the sketch can't. */
export function sketchRevertProbe(): HotkeyRevertProbe {
  const before = currentSketchSession();
  return {
    changed: () => currentSketchSession() !== before,
    revertible() {
      const now = currentSketchSession();
      if (!now || !before) return now?.past.length === 0;
      // An edit that is being solved is as good as made.
      return now.featureId === before.featureId && now.sketch === before.sketch && (before.solving || !now.solving);
    },
    revert() {
      const now = currentSketchSession();
      if (!now) return;
      if (!before) return sketchSessionStore.getState().discard();
      // What the solver has answered since then stays.
      const { tool, selection, construction } = before;
      sketchSessionStore.setState({ session: { ...now, tool, selection, construction } });
    },
  };
}
