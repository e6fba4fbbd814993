/** OrcaSlicer's plates, each with the key of a filament's temperature on it. */
export const BED_TEMPERATURE_KEYS: ReadonlyMap<unknown, string> = new Map([
  ["Cool Plate", "cool_plate_temp"],
  ["Engineering Plate", "eng_plate_temp"],
  ["High Temp Plate", "hot_plate_temp"],
  ["Textured PEI Plate", "textured_plate_temp"],
  ["Textured Cool Plate", "textured_cool_plate_temp"],
  ["Supertack Plate", "supertack_plate_temp"],
]);
