/*
 * Words a selection as one short phrase: the items are grouped by kind, each group gets its count
 * and noun (or its axis names), and the groups are joined with commas and a final ampersand.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { SelectionItem, SelectionKind } from "#foundation/model/selection/selection-item.ts";

const SELECTION_NOUNS: Readonly<Record<Exclude<SelectionKind, "worldAxis">, readonly [one: string, many: string]>> = {
  body: ["body", "bodies"],
  face: ["face", "faces"],
  edge: ["edge", "edges"],
  sketchProfile: ["sketch", "sketches"],
  feature: ["feature", "features"],
  mesh: ["reference mesh", "reference meshes"],
  datum: ["plane or axis", "planes and axes"],
  sketchCurve: ["sketch curve", "sketch curves"],
};

/** Such as "3 faces, 1 edge & 1 body"; empty when nothing is selected. */
export function summarizeSelection(selection: readonly SelectionItem[]): string {
  // A Set keeps insertion order, so groups follow the order in which their kinds first occur:
  // face, edge, face gives the faces first, counted as 2, then the edge.
  const parts = [...new Set(selection.map(({ kind }) => kind))].map((kind) => {
    const items = selection.filter((item) => item.kind === kind);
    if (kind !== "worldAxis") return countText(items.length, ...SELECTION_NOUNS[kind]);
    // World axes are named, not counted, which is why the noun table leaves them out.
    const axes = items.flatMap((item) => (item.kind === "worldAxis" ? [item.axis] : []));
    return `${axes.join(", ")} ${axes.length === 1 ? "axis" : "axes"}`;
  });
  return parts.length > 1 ? `${parts.slice(0, -1).join(", ")} & ${parts.at(-1)}` : parts.join("");
}
