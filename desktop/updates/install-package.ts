import { spawn } from "node:child_process";
import { createReadStream } from "node:fs";
import { rm } from "node:fs/promises";

import { atomicWrite } from "../files/atomic-write.ts";

import type { ReleasePackage } from "./feed.ts";
import { checkedContent } from "./package-content.ts";

/** Puts the downloaded package into the place of the running one. It is checked again, since files can be changed. */
export async function installPackage(release: ReleasePackage, file: string, appImage: string): Promise<void> {
  await atomicWrite(appImage, checkedContent(createReadStream(file), release));
  await rm(file);
}

/** What the running package has set for itself. */
const OWN_VARIABLES = new Set(["APPIMAGE", "APPDIR", "ARGV0", "OWD"]);

/** The new program waits until this one has ended. */
export function startPackage(appImage: string): void {
  const env = Object.fromEntries(Object.entries(process.env).filter(([name]) => !OWN_VARIABLES.has(name)));
  const program = spawn(appImage, [], { detached: true, stdio: "ignore", env });
  program.on("error", () => {});
  program.unref();
}
