/** A name as files on every system may bear it, without an extension; the other one when nothing is left of it. */
export const fileStem = (name: string, fallback: string): string =>
  name.trim().replaceAll(/[\\/:*?"<>|]+/gu, "_") || fallback;
