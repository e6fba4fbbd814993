/** Tells which Debian packages would turn skipped tests on; with `--install` it installs them. */
import { execFileSync } from "node:child_process";

import { missingJudges } from "../test/support/judges/judges.mjs";

const missing = missingJudges();
if (missing.length > 0 && process.argv.includes("--install")) {
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  execFileSync("apt-get", ["update", "-qq"], { stdio: "inherit" });
  execFileSync("apt-get", ["install", "-y", "-qq", "--no-install-recommends", ...missing], { stdio: "inherit", env });
} else if (missing.length > 0) {
  console.log(`Some tests were skipped. These Debian packages would turn them on: ${missing.join(" ")}`);
}
