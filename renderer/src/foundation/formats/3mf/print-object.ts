import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { coordinateRange } from "#foundation/geometry/triangles/coordinate-range.ts";
import { joinCorners } from "#foundation/geometry/triangles/join-corners.ts";

import type { ExportBody } from "../mesh-files/export-request.ts";
import { decimalText } from "../text-writer.ts";

/** A body as slicers want it: its triangles share their corners. */
export interface PrintObject {
  readonly positions: Float64Array;
  readonly indices: Uint32Array;
  /** The centre of its underside. */
  readonly foot: Vec3;
  /** Of faces that differ from the body, in order of first use. */
  readonly colours: readonly string[];
  /** For each triangle its place among them, or -1. */
  readonly triangleColours: Int32Array;
}

/** "#RRGGBBAA"; grey for what is no colour. */
export const displayColour = (colour: string): string =>
  /^#(?:[\da-f]{6}|[\da-f]{8})$/iu.test(colour) ? colour.toUpperCase().padEnd(9, "F") : "#B8BCC2FF";

export function printObject({ mesh, faces, faceStyles }: ExportBody): PrintObject {
  const { positions, indices, sourceTriangles } = joinCorners(mesh);
  const faceColours = faces.map(({ key }) => {
    const colour = faceStyles?.[key]?.color;
    return colour === undefined ? undefined : displayColour(colour);
  });
  const colours = new Map<string, number>();
  const triangleColours = new Int32Array(sourceTriangles).map((triangle) => {
    const colour = faceColours[mesh.triangleFaces[triangle] ?? -1];
    if (colour === undefined) return -1;
    if (!colours.has(colour)) colours.set(colour, colours.size);
    return colours.get(colour) ?? -1;
  });
  const at = (axis: number, share: number): number => {
    const [low, high] = coordinateRange(positions, axis);
    return Number(decimalText(low + (high - low) * share));
  };
  return {
    positions,
    indices,
    foot: [at(0, 0.5), at(1, 0.5), at(2, 0)],
    colours: [...colours.keys()],
    triangleColours,
  };
}
