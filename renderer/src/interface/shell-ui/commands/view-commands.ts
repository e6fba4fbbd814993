/*
 * Defines the commands that point the camera. They go two ways: presets and the fit ask the
 * document state for a camera, while the reset sends a message through the UI store.
 */
import { ENABLED, type Command } from "#store/commands/command.ts";
import type { CameraPreset } from "#store/document/view-state.ts";

import { uiStore } from "../ui-store.ts";

/**
 * The preset doubles as id suffix and keyword: "top" gives `view.top`.
 */
const presetCommand = (preset: CameraPreset, label: string, shortcut: string): Command => ({
  id: `view.${preset}`,
  label,
  group: "view",
  shortcut,
  keywords: ["view", "camera", preset],
  availability: () => ENABLED,
  run: (state) => state.requestCamera(preset),
});

export const VIEW_COMMANDS: readonly Command[] = [
  { ...presetCommand("front", "Front", "Ctrl+2"), separatorBefore: true },
  presetCommand("back", "Back", "Ctrl+3"),
  presetCommand("top", "Top", "Ctrl+4"),
  presetCommand("bottom", "Bottom", "Ctrl+5"),
  presetCommand("right", "Right", "Ctrl+6"),
  presetCommand("left", "Left", "Ctrl+7"),
  {
    ...presetCommand("iso", "Iso (reset)", "Ctrl+1"),
    keywords: ["view", "camera", "iso", "home", "reset"],
    // Replaces the preset's own run, so it must stand after the spread; id, label and shortcut are
    // kept.
    run: () => uiStore.getState().sendCamera({ kind: "home" }),
  },
  {
    id: "view.zoomToFit",
    label: "Zoom to fit",
    group: "view",
    separatorBefore: true,
    keywords: ["view", "camera", "frame all"],
    availability: () => ENABLED,
    run: (state) => state.requestCamera("fit"),
  },
];
