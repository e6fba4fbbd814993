/** English order, ignoring case and accents, with digits compared as numbers. */
export const compareNames = (a: string, b: string): number =>
  a.localeCompare(b, "en", { sensitivity: "base", numeric: true });
