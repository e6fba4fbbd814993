import { fileStem } from "#foundation/basics/text/file-stem.ts";

/** The project's name as files on every system may bear it, without an extension. */
export const sanitizeProjectFileName = (name: string): string => fileStem(name, "Project");
