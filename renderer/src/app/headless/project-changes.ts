import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { resolve } from "node:path";

import { isProjectFile } from "#desktop/files/orvk-file.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

/** Tells when a project was saved by somebody else, such as the user in a window, since this program had its file. */
export class ProjectChanges {
  readonly #known = new Map<string, string>();

  /** The program has read or written this. */
  remember(path: string, bytes: Uint8Array): void {
    if (isProjectFile(path)) this.#known.set(resolve(path), fingerprint(bytes));
  }

  /** Their work would be lost. */
  async refuseReplacing(path: string): Promise<void> {
    const known = this.#known.get(resolve(path));
    const found = known !== undefined && (await readFile(path).catch(() => null));
    if (!found || fingerprint(found) === known) return;
    throw new ApiError("conflict", `"${path}" was changed by another program since it was opened`, {
      hint: "Save under another path, or open it again and repeat the changes.",
    });
  }
}

const fingerprint = (bytes: Uint8Array): string => createHash("sha1").update(bytes).digest("base64");
