/** Tells which outside programs would turn skipped tests on; with `--install` it installs them. */
import { execFileSync } from "node:child_process";
import { mkdirSync } from "node:fs";

import { DWG_JUDGE, isDwgJudgeMissing, missingJudges } from "../test/support/judges/judges.mjs";

const missing = missingJudges();
const installs = process.argv.includes("--install");
// Packages are installed only on request; otherwise their names are just printed. A failing
// command throws and ends the script, so the later steps don't run.
if (missing.length > 0 && installs) {
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  execFileSync("apt-get", ["update", "-qq"], { stdio: "inherit" });
  execFileSync("apt-get", ["install", "-y", "-qq", "--no-install-recommends", ...missing], { stdio: "inherit", env });
} else if (missing.length > 0) {
  console.log(`Some tests were skipped. These Debian packages would turn them on: ${missing.join(" ")}`);
}

// Checked apart from the others because this program comes from npm, not from Debian. Its own
// folder keeps it out of the project's packages, and its install scripts don't run.
if (isDwgJudgeMissing() && installs) {
  const { name, version, folder } = DWG_JUDGE;
  mkdirSync(folder, { recursive: true });
  execFileSync("npm", ["install", "--prefix", folder, "--ignore-scripts", `${name}@${version}`], { stdio: "inherit" });
} else if (isDwgJudgeMissing()) {
  console.log("DWG files were not judged. `node scripts/judges.mjs --install` fetches the program that does it.");
}
