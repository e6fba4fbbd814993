import { isAbsolute } from "node:path";

/** The files that the page may write: those that the user chose, or that the program has opened for them. */
export interface AuthorizedPaths {
  authorize(path: string): void;
  /** Fails for any other path, and for whatever is none. */
  check(path: unknown): string;
}

export function createAuthorizedPaths(): AuthorizedPaths {
  const paths = new Set<string>();
  return {
    authorize(path) {
      if (!isAbsolute(path)) throw new Error("Invalid path");
      paths.add(path);
    },
    check(path) {
      if (typeof path === "string" && paths.has(path)) return path;
      throw new Error("Path was not obtained from an open/save/export dialog");
    },
  };
}
