/**
 * Lists what the user should check before starting the print; printer.send returns a copy.
 */
export const BAMBU_CONNECT_CHECKLIST: readonly string[] = [
  "The printer and plate type in Bambu Connect match the slice",
  "Nozzle size and filament (AMS slot mapping) match what was sliced",
  "The build plate is clean and empty",
  "Someone stays near the printer for the first layer",
];
