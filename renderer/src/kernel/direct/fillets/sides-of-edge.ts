import { baseKeyOf, type BodyEdit } from "../body-edit.ts";

/** The keys of the edge's faces in one text, by which the edge is known throughout an edit. */
export const sidesOfEdge = ({ body, topology }: BodyEdit, edge: number): string =>
  (topology.edgeFaces[edge] ?? [])
    .flatMap((face) => body.faces[face] ?? [])
    .map(baseKeyOf)
    .toSorted()
    .join("|");
