/** "Screw #2", "Screw (2)" and "Screw 2" are all a "Screw". */
export const stepBaseName = (name: string): string =>
  name.replace(/(?:\s*#\s*\d+|\s*\(\d+\)|\s+\d+)\s*$/u, "").trim() || name;
