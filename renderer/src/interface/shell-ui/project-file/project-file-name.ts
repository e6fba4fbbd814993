/** The project's name as files on every system may bear it, without an extension. */
export const sanitizeProjectFileName = (name: string): string =>
  name.trim().replaceAll(/[\\/:*?"<>|]+/gu, "_") || "Project";
