/*
 * Works out where the thickness arrow of the shell tool stands and which sizes it offers to snap
 * to. The arrow starts at the centroid of the first open face, and the snap sizes are read from
 * the body's existing fillets only when snapValues is called.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecMidpoint, vecNegate, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { SizePlace, SizeValue } from "../active-tools/size-arrow.ts";

import type { ShellTool } from "./state.ts";

/** An arrow into the body from its first open face. */
export function thicknessPlace({ faces: [first] }: ShellTool, body: ResultBody): SizePlace | null {
  const face = first && findFace(body, first.key);
  if (!face) return null;
  const { normal, centroid } = face;
  // A face without a normal gets the direction from its centroid to the midpoint of body.min and
  // body.max instead.
  const dir = normal ? vecNegate(normal) : vecNormalize(vecSub(vecMidpoint(body.min, body.max), centroid));
  return { base: centroid, dir, snapValues: () => filletRadii(body) };
}

/** The radii of the fillets that the body has already. */
function filletRadii({ id: bodyId, edges, faces }: ResultBody): readonly SizeValue[] {
  const radii = new Map<number, SizeValue>();
  for (const { curve, radius, faceIndices } of edges) {
    const round = faceIndices.map((index) => faces[index]).find((face) => face?.key.includes(":round:"));
    // An edge counts only when it is a circle with a radius and borders a face whose key contains
    // ":round:", so the rim of a plain hole adds nothing.
    if (curve !== "circle" || radius === null || !round) continue;
    const value = round3(radius);
    const ref = { bodyId, faceKey: round.key };
    // Radii that round to the same value share one entry, and the first edge found supplies its
    // reference and anchor.
    if (!radii.has(value)) radii.set(value, { value, label: "Fillet radius", ref, anchor: round.centroid });
  }
  return [...radii.values()];
}
