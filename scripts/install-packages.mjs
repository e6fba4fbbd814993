/** Installs the packages that the lock file names, unless they are there. */
import { execSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));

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

// What npm says goes to standard error: standard output may belong to the program that is started next.
if (!packagesMatchLockFile()) execSync("npm ci", { stdio: ["inherit", 2, "inherit"] });
