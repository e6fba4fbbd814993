import { fileStem } from "#foundation/basics/text/file-stem.ts";

/** The project's name as files on every system may bear it, without an extension. */
export const sanitizeProjectFileName = (name: string): string => fileStem(name, "Project");

/** What projects are called that nobody has named. */
export const UNTITLED = "Untitled";

/** The name that a file gives to a project without one; empty where the file's place is not known. */
export const nameByFile = (path: string | null): string =>
  (path?.split(/[/\\]/u).at(-1) ?? "").replace(/\.orvk$/iu, "").trim();
