/** Brings a machine that has only Node to where the program and the checks can run; a second run finds everything in place. */
import { execSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

import { findChromium } from "./find-chromium.mjs";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));

/** @param {string} command */
const run = (command) => execSync(command, { stdio: "inherit" });

/**
 * @param {string} file
 * @returns {Record<string, { version?: string, integrity?: string, optional?: boolean }>}
 */
const lockedPackages = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, "utf8")).packages : {});

function packagesMatchLockFile() {
  const { "": _project, ...wanted } = lockedPackages("package-lock.json");
  const installed = lockedPackages("node_modules/.package-lock.json");
  return (
    Object.keys(installed).every((path) => path in wanted) &&
    Object.entries(wanted).every(([path, { version, integrity, optional }]) => {
      const found = installed[path];
      return found ? found.version === version && found.integrity === integrity : optional === true;
    })
  );
}

if (!packagesMatchLockFile()) run("npm ci");

if (!findChromium()) {
  if (process.getuid?.() === 0 && existsSync("/etc/debian_version")) {
    run("apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium");
  } else {
    console.error("Install Chromium, Chrome or Edge, which shows the window, or name such a program in CHROMIUM_PATH.");
    process.exit(1);
  }
}
