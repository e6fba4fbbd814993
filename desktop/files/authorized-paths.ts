import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { basename, isAbsolute } from "node:path";
import { setImmediate } from "node:timers/promises";

import { textPieces } from "./text-pieces.ts";

/** The files that the page may write: those that the user chose, or that the program has opened for them. */
export interface AuthorizedPaths {
  /** `text` is what the file holds; without it the user has agreed to whatever is there being replaced. */
  authorize(path: string, text?: string): void;
  /** The page is to open the file, and gets the text that it holds. */
  authorizeOpening(path: string, text?: string): void;
  /** The page has opened it. Until then it may go on with what it had of the file before. */
  confirmOpened(path: string): void;
  /** Fails for any other path, and for whatever is none. */
  check(path: unknown): string;
  /** Fails when somebody else has changed the file since the program read or wrote it: their work would be lost. */
  refuseForeignChange(path: string): Promise<void>;
}

export function createAuthorizedPaths(): AuthorizedPaths {
  const paths = new Map<string, Promise<string> | null>();
  const offered = new Map<string, Promise<string>>();
  const add = (path: string, known: Promise<string> | null): void => {
    if (!isAbsolute(path)) throw new Error("Invalid path");
    paths.set(path, known);
  };
  return {
    authorize: (path, text) => add(path, text === undefined ? null : fingerprint(textPieces(text))),
    authorizeOpening(path, text) {
      const found = text === undefined ? null : fingerprint(textPieces(text));
      add(path, paths.get(path) ?? found);
      if (found) offered.set(path, found);
    },
    confirmOpened(path) {
      const found = offered.get(path);
      offered.delete(path);
      if (found) paths.set(path, found);
    },
    check(path) {
      if (typeof path === "string" && paths.has(path)) return path;
      throw new Error("Path was not obtained from an open/save/export dialog");
    },
    async refuseForeignChange(path) {
      const known = await paths.get(path);
      const found = known && (await fingerprint(createReadStream(path, "utf8")).catch(() => known));
      if (found === known) return;
      const name = `“${basename(path)}”`;
      throw new Error(
        `${name} was changed by another program. Open it again, or use Save As and choose it there to replace it.`,
      );
    },
  };
}

/** Long texts must not keep the window's other calls waiting. */
async function fingerprint(pieces: Iterable<string> | AsyncIterable<string>): Promise<string> {
  const hash = createHash("sha1");
  for await (const piece of pieces) {
    hash.update(piece);
    await setImmediate();
  }
  return hash.digest("base64");
}
