/** What a slicer would stumble over in a binary STL file, in which corners are one only when their numbers are. */
export function stlFlaws(file: Uint8Array): { readonly openEdges: number; readonly collapsedTriangles: number } {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  const pointAt = (at: number): string => String([0, 4, 8].map((offset) => view.getFloat32(at + offset, true)));
  /** How much more often an edge is run along in one direction than in the other. */
  const balance = new Map<string, number>();
  let collapsedTriangles = 0;
  for (let at = 84; at < file.length; at += 50) {
    const corners = [12, 24, 36].map((offset) => pointAt(at + offset));
    if (new Set(corners).size < 3) collapsedTriangles += 1;
    for (const [index, from] of corners.entries()) {
      const to = corners[(index + 1) % 3] ?? from;
      const edge = from < to ? `${from} ${to}` : `${to} ${from}`;
      if (from !== to) balance.set(edge, (balance.get(edge) ?? 0) + (from < to ? 1 : -1));
    }
  }
  return { openEdges: [...balance.values()].filter((count) => count !== 0).length, collapsedTriangles };
}
