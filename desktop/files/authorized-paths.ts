import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { basename, isAbsolute } from "node:path";

/** The files that the page may write: those that the user chose, or that the program has opened for them. */
export interface AuthorizedPaths {
  /** `text` is what the file holds; without it the user has agreed to whatever is there being replaced. */
  authorize(path: string, text?: string): void;
  /** Fails for any other path, and for whatever is none. */
  check(path: unknown): string;
  /** Fails when somebody else has changed the file since the program read or wrote it: their work would be lost. */
  refuseForeignChange(path: string): Promise<void>;
}

export function createAuthorizedPaths(): AuthorizedPaths {
  const paths = new Map<string, string | null>();
  return {
    authorize(path, text) {
      if (!isAbsolute(path)) throw new Error("Invalid path");
      paths.set(path, text === undefined ? null : fingerprint(text));
    },
    check(path) {
      if (typeof path === "string" && paths.has(path)) return path;
      throw new Error("Path was not obtained from an open/save/export dialog");
    },
    async refuseForeignChange(path) {
      const known = paths.get(path) ?? null;
      const text = known === null ? null : await readFile(path, "utf8").catch(() => null);
      if (text === null || fingerprint(text) === known) return;
      const name = `“${basename(path)}”`;
      throw new Error(
        `${name} was changed by another program. Open it again, or use Save As and choose it there to replace it.`,
      );
    },
  };
}

const fingerprint = (text: string): string => createHash("sha1").update(text).digest("base64");
