import { execSync } from "node:child_process";
import { existsSync } from "node:fs";

/**
 * Installs a Debian package. Answers false where only the user can do that.
 * @param {string} name
 */
export function installProgram(name) {
  if (process.getuid?.() !== 0 || !existsSync("/etc/debian_version")) return false;
  try {
    execSync(`apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq ${name}`, {
      stdio: "inherit",
    });
    return true;
  } catch {
    return false;
  }
}
