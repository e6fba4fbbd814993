import type { Command } from "#store/commands/command.ts";

export const MEASURE_COMMAND: Command = {
  id: "modes.measure",
  label: "Measure",
  group: "modes",
  keywords: ["distance", "dimension"],
  panel: "measure",
  checked: ({ viewState }) => viewState.measureEnabled,
  availability: ({ viewState }) => ({ enabled: true, recommended: viewState.measureEnabled }),
  run: (state) => state.setMeasureEnabled(!state.viewState.measureEnabled),
};
