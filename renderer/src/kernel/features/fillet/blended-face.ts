import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import type { SelectedEdges } from "./select-edges.ts";

type Named = Pick<FaceName, "key">;

export const isMadeBy = (featureId: string, face: Named | undefined): boolean =>
  face?.key.startsWith(`${featureId}:`) === true;

/** The edge that the step rounded or bevelled with this face; undefined for all other faces. */
export const blendedEdge = (
  featureId: string,
  { listed }: Pick<SelectedEdges, "listed">,
  face: Named | undefined,
): number | undefined =>
  face && isMadeBy(featureId, face) ? listed[Number(stripDuplicateSuffix(face.key).split(":").at(-1))] : undefined;
