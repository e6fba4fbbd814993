/*
 * Compares normals at the midpoints of shared edges to see which older face a new one continues.
 * Keys are looked up in the edit as it came in, and the body is put back once at the end, so one
 * renaming can't influence the next.
 */
import { vecDot } from "#foundation/basics/math/vec3.ts";
import { faceNormalNear } from "#kernel/library/geometry/face-normals.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import { baseKeyOf, type BodyEdit } from "../body-edit.ts";

/** New faces with the prefix that carry a neighbour on without a kink take its key, and keep theirs as an alias. */
export function adoptNeighbourKeys(edit: BodyEdit, prefix: string, tolerance = 1e-6): void {
  const { context, body, topology } = edit;
  const isNew = (index: number) => edit.keyAt(index).startsWith(prefix);
  const carriedOn = (index: number): number | undefined => {
    for (const edge of topology.faceEdges[index] ?? []) {
      // A face that borders on new ones alone keeps its own key.
      const other = topology.edgeFaces[edge]?.find((face) => !isNew(face));
      const point = topology.edgeGeoms[edge]?.midpoint;
      if (other === undefined || !point) continue;
      const normalOf = ({ face, geom } = edit.faceAt(index)) => faceNormalNear(context.oc, face, geom, point);
      // By default the normals may differ by about 0.08°; opposite ones don't match.
      if (vecDot(normalOf(), normalOf(edit.faceAt(other))) > 1 - tolerance) return other;
    }
    return undefined;
  };
  const names = body.faces.map((face, index): FaceName => {
    const [key, other] = [baseKeyOf(face), isNew(index) ? carriedOn(index) : undefined];
    return other === undefined
      ? { key, aliases: face.aliases }
      : { key: edit.keyAt(other), aliases: [...face.aliases, key] };
  });
  // Several faces may have taken one key.
  edit.take({ shape: body.shape, faces: context.withKeys(body.faces, numberFaceNames(names, body.faces)) });
}
