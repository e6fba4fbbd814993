/** No name may begin with a digit, and "world" is what simulators call the place that robots stand in. */
const UNUSABLE = /^(?:\d|world$)/u;

/** Letters, digits and "_", as all robot programs take them; umlauts lose their dots. */
export function sanitizeRobotName(text: string, fallback: string): string {
  const words = text
    .normalize("NFD")
    .replaceAll(/[\u0300-\u036F]/gu, "")
    .split(/[^A-Za-z0-9]+/u)
    .filter((word) => word !== "");
  const name = words.join("_") || fallback;
  return UNUSABLE.test(name) ? `_${name}` : name;
}

/**
 * Adds the name to those that are used, with a number if need be. Case doesn't tell names apart: meshes are files named
 * after their links.
 */
export function uniqueRobotName(name: string, used: Set<string>): string {
  let free = name;
  for (let number = 2; used.has(free.toLowerCase()); number += 1) free = `${name}_${number}`;
  used.add(free.toLowerCase());
  return free;
}
