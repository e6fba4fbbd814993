/** Brings a machine that has only Node to where the program and the checks can run; a second run finds everything in place. */
import { findChromium } from "./find-chromium.mjs";
import { installProgram } from "./install-program.mjs";
import "./install-packages.mjs";

// With the drivers of graphics cards.
if (!findChromium() && !installProgram("chromium", "libgl1-mesa-dri")) {
  console.error("Install Chromium, Chrome or Edge, which shows the window, or name such a program in CHROMIUM_PATH.");
  process.exit(1);
}
