import { bodyDisplayName, type ItemsMeta, type NamedBody } from "./items-meta.ts";

/** The kernel's messages quote bodies by the names that their steps gave them; users know those that they renamed by the new ones. */
export function rewordBodyNames(text: string, bodies: readonly NamedBody[], meta: Pick<ItemsMeta, "names">): string {
  return text.replaceAll(/"([^"]+)"/gu, (quoted, name: string) => {
    const shown = new Set(bodies.filter((body) => body.name === name).map((body) => bodyDisplayName(body, meta)));
    // Of several bodies that began with one name, nobody knows which is meant.
    return shown.size === 1 ? `"${[...shown].join("")}"` : quoted;
  });
}
