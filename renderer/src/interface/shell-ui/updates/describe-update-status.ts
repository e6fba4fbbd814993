/*
 * Turns an update status into one line of text, by its phase; apart from the unsupported,
 * installing and failed phases, the line starts with the current version.
 */
import type { UpdateStatus } from "#interface/host/desktop-bridge.ts";

export function describeUpdateStatus(status: UpdateStatus): string {
  const { phase, currentVersion, version = "the new version", percent, message } = status;
  const current = `Version ${currentVersion}`;
  switch (phase) {
    case "unsupported":
      return message ?? "Updates are off in this build.";
    case "idle":
      return current;
    case "checking":
      return `${current} · looking for updates`;
    case "current":
      return `${current} · up to date`;
    case "downloading":
      // A percent of 41.6 is shown as "(42 %)". Only undefined leaves the brackets out, so a
      // download at 0 still shows "(0 %)".
      return `${current} · downloading ${version}${percent === undefined ? "" : ` (${Math.round(percent)} %)`}`;
    case "ready":
      return `${current} · ${version} ready`;
    case "installing":
      return `Installing ${version}…`;
    case "failed":
      return `${current} · update failed: ${message ?? "unknown error"}`;
  }
}
