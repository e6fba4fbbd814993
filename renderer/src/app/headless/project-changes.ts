import { createHash } from "node:crypto";
import { readFile, realpath, stat } from "node:fs/promises";

import { isProjectFile } from "#desktop/files/orvk-file.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

/** Tells when a project was saved by somebody else, such as the user in a window, since this program had its file. */
export class ProjectChanges {
  /** By where they lie: one file has several paths. */
  readonly #known = new Map<string, string>();
  readonly #begun = Date.now();

  /** The program has read or written this. */
  async remember(path: string, bytes: Uint8Array): Promise<void> {
    if (isProjectFile(path)) this.#known.set(await realpath(path), fingerprint(bytes));
  }

  /** Their work would be lost. */
  async refuseReplacing(path: string): Promise<void> {
    if (!(await this.#isForeign(path))) return;
    throw new ApiError("conflict", `"${path}" was changed by another program meanwhile`, {
      hint: "Save under another path, or open it again and repeat the changes.",
    });
  }

  async #isForeign(path: string): Promise<boolean> {
    const place = isProjectFile(path) && (await realpath(path).catch(() => null));
    if (!place) return false;
    const known = this.#known.get(place);
    // An older file that it never opened may be replaced, and has a backup; a newer one is what somebody works on.
    if (known === undefined) return (await stat(place)).mtimeMs > this.#begun;
    const found = await readFile(place).catch(() => null);
    return found !== null && fingerprint(found) !== known;
  }
}

const fingerprint = (bytes: Uint8Array): string => createHash("sha1").update(bytes).digest("base64");
