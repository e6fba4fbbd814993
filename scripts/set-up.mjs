/** Brings a machine that has only Node to where the program and the checks can run; a second run finds everything in place. */
import { execSync } from "node:child_process";
import { existsSync } from "node:fs";

import { findChromium } from "./find-chromium.mjs";
import "./install-packages.mjs";

if (!findChromium()) {
  if (process.getuid?.() === 0 && existsSync("/etc/debian_version")) {
    const install = "apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium";
    execSync(install, { stdio: "inherit" });
  } else {
    console.error("Install Chromium, Chrome or Edge, which shows the window, or name such a program in CHROMIUM_PATH.");
    process.exit(1);
  }
}
