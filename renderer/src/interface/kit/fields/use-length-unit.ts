import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

/** The unit in which the user reads and types lengths. */
export const useLengthUnit = (): DisplayUnit => useSelected(preferencesStore, (preferences) => preferences.units);
