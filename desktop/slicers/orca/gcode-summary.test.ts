/*
 * Checks how a summary is read from G-code, first from short texts and then from a file too long
 * to be read whole.
 */
import { expect, it } from "vitest";

import { judgedFile } from "../../../test/support/judges/run-judge.ts";

import { gcodeHeadAndTail, parseGcodeSummary } from "./gcode-summary.ts";

// Each summary lists only the fields that its case is about. The first time is 3600 + 600 + 5 =
// 4205 s, and the grams are 12.31 + 3.02, without the later line.
it.each([
  [
    "; model printing time: 1h 2m 3s; total estimated time: 1h 10m 5s\r\n; estimated printing time = 5s",
    { printTimeText: "1h 10m 5s", printSeconds: 4205 },
  ],
  ["; estimated printing time (normal mode) = 1d 2h 3m 4s", { printSeconds: 93_784 }],
  ["; filament used [g] = 12.31, 3.02\n; filament used [g] = 1", { filamentGrams: 15.33 }],
  [
    '; filament_type = PLA;PETG\n; filament_settings_id = "A 1";"B"\n; nozzle_diameter = 0.4,0.6',
    { filamentType: "PLA", filamentPreset: "A 1", nozzleDiameterMm: 0.4 },
  ],
  ["; hot_plate_temp = \n; textured_plate_temp = 65", { bedTemperatureC: 65 }],
  ["; curr_bed_type = Cool Plate\n; hot_plate_temp = 55\n; cool_plate_temp = 35", { bedTemperatureC: 35 }],
  ['; print_settings_id = ""\nG1 X0 ; layer_height = 9', { processPreset: null, layerHeightMm: null }],
])("reads %j", (gcode, summary) => {
  expect(parseGcodeSummary(gcode)).toMatchObject(summary);
});

it("reads both ends of a long file and nothing between them", async () => {
  // 90,000 bytes of moves on either side keep the middle height out of both 65,536-byte ends. If
  // it were read, 9 would win as the earlier value.
  const moves = "G1 X1 Y1\n".repeat(10_000);
  const gcode = `; total estimated time: 2m\n${moves}; layer_height = 9\n${moves}; layer_height = 0.2\n`;
  const summary = parseGcodeSummary(await gcodeHeadAndTail(judgedFile("plate.gcode", gcode)));
  expect(summary).toMatchObject({ printSeconds: 120, layerHeightMm: 0.2 });
});
