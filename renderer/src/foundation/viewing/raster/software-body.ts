import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { BodyMarks, SoftwareRenderBody } from "./software-render-input.ts";

/** A body in the colours that the user has given it. */
export const softwareBody = (
  body: ResultBody,
  opacity: number | undefined,
  marks: BodyMarks = {},
): SoftwareRenderBody => ({
  id: body.id,
  color: body.color,
  faceColours: faceColours(body),
  opacity,
  mesh: body.mesh,
  // Meshes from files, which may be inside out, have none.
  isSolid: body.volume > 0,
  edges: body.edges,
  ...marks,
});

function faceColours({ faces, faceStyles }: ResultBody): ReadonlyMap<number, string> {
  const colours = new Map<number, string>();
  if (!faceStyles) return colours;
  for (const [index, { key }] of faces.entries()) {
    const colour = faceStyles[key]?.color;
    if (colour !== undefined) colours.set(index, colour);
  }
  return colours;
}
