/**
 * Stands in for OrcaSlicer's command line: refuses what that refuses, with its exit codes, and has PrusaSlicer slice
 * the model. The process preset's field `stand_in` makes it misbehave.
 */
import { execFileSync } from "node:child_process";
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { parseArgs } from "node:util";

const text = /** @type {const} */ ({ type: "string", default: "" });
const { values: options, positionals: models } = parseArgs({
  allowPositionals: true,
  options: {
    datadir: text,
    "load-settings": text,
    "load-filaments": text,
    arrange: text,
    slice: text,
    outputdir: text,
    "export-3mf": text,
  },
});

/** @type {(code: number, why: string) => never} */
const refuse = (code, why) => {
  console.error(why);
  // An exit status keeps only its low eight bits, so -5 arrives as 251, -17 as 239 and -61 as 195.
  process.exit(256 + code);
};

/** @type {(paths: string) => Record<string, string | string[] | undefined>[]} */
const read = (paths) => paths.split(";").map((path) => JSON.parse(readFileSync(path, "utf8")));

const settings = read(options["load-settings"]);
const filaments = read(options["load-filaments"]);
const printer = settings.find(({ type }) => type === "machine");
const print = settings.find(({ type }) => type === "process");
// Refusing ends the process, so both presets are present from here on.
if (!printer || !print || filaments.some(({ type }) => type !== "filament")) refuse(-5, "unknown config type");
const fault = print["stand_in"];
for (const { from, inherits } of [...settings, ...filaments]) {
  if (from !== "system" && from !== "User") refuse(-5, "unsupported origin");
  // In this mode a user preset passes only if it no longer names a parent.
  if (fault === "development" && from === "User" && inherits) refuse(-5, "can not resolve preset");
}
/**
 * A system printer counts by its own name, a user's by the system preset it inherits from. A
 * process that lists no compatible printers is refused too.
 */
const printerSystem = String(printer[printer["from"] === "system" ? "name" : "inherits"]);
if (!print["compatible_printers"]?.includes(printerSystem)) refuse(-17, "process not compatible with printer");
/**
 * Only the printer preset's curr_bed_type counts here. Without it the plate is the cool one, which
 * a filament with a cool_plate_temp of ["0"] can't use.
 */
const bed = printer["curr_bed_type"] ?? "Cool Plate";
if (bed === "Cool Plate" && filaments.some((filament) => filament["cool_plate_temp"]?.[0] === "0")) {
  refuse(-61, "filament not compatible with the plate");
}

// Throws if the folder exists already, so each run needs a new one.
mkdirSync(options.datadir);
// Dies by a signal instead of exiting with a code; a bed type in the process preset has the same
// effect.
if (fault === "crash" || "curr_bed_type" in print) process.kill(process.pid, "SIGKILL");
if (fault === "nothing") process.exit(0);
if (fault === "hang") {
  writeFileSync(join(options.outputdir, "pid"), String(process.pid));
  // The timer keeps Node alive, as a pending promise alone would not.
  await new Promise(() => void setInterval(() => {}, 1000));
}

const plate = join(options.outputdir, "plate_1.gcode");
const solid = "-g --fill-density 100% --fill-pattern rectilinear --skirts 0 --filament-density 1.24".split(" ");
try {
  execFileSync("prusa-slicer", [...solid, "-o", plate, ...models], { env: { ...process.env, HOME: options.datadir } });
} catch {
  refuse(-6, "the model can't be read");
}
/**
 * Later presets win where keys collide, so the three names, which share the key "name", are
 * recorded under keys of their own.
 */
const received = {
  ...printer,
  ...print,
  ...filaments[0],
  curr_bed_type: bed,
  printer_settings_id: printer["name"],
  print_settings_id: print["name"],
  filament_settings_id: filaments.map(({ name }) => JSON.stringify(name)).join(";"),
};
/**
 * Keeps what comes before PrusaSlicer's own settings block, so that the received presets take its
 * place: ["0.4"] becomes "; nozzle_diameter = 0.4".
 */
const withoutOwnSettings = readFileSync(plate, "utf8").split("; prusaslicer_config = begin", 1);
const comments = Object.entries(received).map(([key, value]) => `; ${key} = ${String(value)}\n`);
writeFileSync(plate, [...withoutOwnSettings, ...comments].join(""));
if (fault === "two plates") copyFileSync(plate, join(options.outputdir, "plate_2.gcode"));
// The exported project is just a copy of the first model.
copyFileSync(String(models[0]), join(options.outputdir, options["export-3mf"]));
