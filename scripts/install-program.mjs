import { execSync } from "node:child_process";
import { existsSync } from "node:fs";

/**
 * Installs Debian packages, without the dozens that they only recommend, such as printer daemons and sound fonts.
 * Answers false where only the user can do that.
 * @param {readonly string[]} names
 */
export function installProgram(...names) {
  if (process.getuid?.() !== 0 || !existsSync("/etc/debian_version")) return false;
  try {
    const install = "DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends";
    execSync(`apt-get update -qq && ${install} ${names.join(" ")}`, { stdio: "inherit" });
    return true;
  } catch {
    return false;
  }
}
