import { readFile } from "node:fs/promises";
import { isAbsolute } from "node:path";

import type { OpenedProject } from "../contract/desktop-bridge.ts";
import type { FileType } from "../shell/desktop-shell.ts";

import type { AuthorizedPaths } from "./authorized-paths.ts";

export const ORVK_FILTERS: readonly FileType[] = [{ name: "VovaroVAD Korvath project", extensions: ["orvk"] }];

export const isProjectFile = (path: string): boolean => path.toLowerCase().endsWith(".orvk");

/** Reads a project that the program was asked to open, which the page may then save. Null if it isn't a readable one. */
export async function readOrvkFile(path: string, paths: AuthorizedPaths): Promise<OpenedProject | null> {
  if (!isAbsolute(path) || !isProjectFile(path)) return null;
  return readProjectFile(path, paths).catch(() => null);
}

/** Fails for a file that can't be read. */
export async function readProjectFile(path: string, paths: AuthorizedPaths): Promise<OpenedProject> {
  const text = await readFile(path, "utf8");
  paths.authorizeOpening(path, text);
  return { path, text };
}
