import type { FaceName } from "#kernel/topology/face-record.ts";

import { baseKeyOf, type BodyEdit } from "./body-edit.ts";

/** The name of a face that takes the place of these: later steps find it by whatever they knew any of them by. */
export function nameOfPieces(edit: BodyEdit, faces: readonly number[]): FaceName {
  const records = faces.map((index) => edit.faceAt(index).geom);
  const [key = "", ...aliases] = new Set([...records.map(baseKeyOf), ...records.flatMap((face) => face.aliases)]);
  return { key, aliases };
}
