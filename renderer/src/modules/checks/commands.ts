/*
 * Offers three commands in the view group: toggling the checks panel, starting a new check and
 * running the checks at once. Whether the panel is open is kept in the checks slice of the
 * document store, while the check being edited is kept in the results store, so adding a check has
 * to write to both.
 */
import { ENABLED, type Command } from "#store/commands/command.ts";

import { checksSlice } from "./checks-slice.ts";
import { editCheck, NEW_CHECK } from "./results-store.ts";
import { runChecksNow } from "./run-in-background.ts";

const COMMON = { group: "view", adaptive: false } as const;

export const CHECK_COMMANDS: readonly Command[] = [
  {
    ...COMMON,
    id: "checks.panel",
    label: "Checks",
    separatorBefore: true,
    keywords: ["requirements", "tests", "verify", "clearance", "validate", "rules"],
    checked: (state) => checksSlice.of(state).checksPanelOpen,
    availability: (state) => ({ enabled: true, recommended: checksSlice.of(state).checksPanelOpen }),
    run(state) {
      const { checksPanelOpen, setChecksPanelOpen } = checksSlice.of(state);
      setChecksPanelOpen(!checksPanelOpen);
    },
  },
  {
    ...COMMON,
    id: "checks.add",
    label: "Add check…",
    keywords: ["requirement", "clearance check", "test", "verify"],
    effect: "document",
    availability: () => ENABLED,
    run(state) {
      // The panel holds the picker for a new check; while it is closed, NEW_CHECK alone would show
      // nothing.
      checksSlice.of(state).setChecksPanelOpen(true);
      editCheck(NEW_CHECK);
    },
  },
  {
    ...COMMON,
    id: "checks.run",
    label: "Run checks now",
    keywords: ["evaluate checks", "verify", "requirements"],
    availability: ({ checks }) =>
      checks.length > 0 ? ENABLED : { enabled: false, reason: "This document has no checks." },
    // The promise is dropped, so the command returns before the run is over.
    run: () => void runChecksNow(),
  },
];
