/** Linux has no file dialog of its own, and without one new work can't be saved from the window. */
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

import { installProgram } from "./install-program.mjs";

const { PATH = "", DISPLAY, WAYLAND_DISPLAY } = process.env;
const isNeeded = process.platform === "linux" && Boolean(DISPLAY || WAYLAND_DISPLAY);
const isThere = PATH.split(delimiter).some((folder) =>
  ["zenity", "kdialog"].some((name) => existsSync(join(folder, name))),
);

if (isNeeded && !isThere && !installProgram("zenity")) {
  console.error("Install zenity or kdialog, which shows the file dialogs: until then new projects can't be saved.");
}
