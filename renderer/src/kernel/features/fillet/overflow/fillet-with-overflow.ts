import type { FilletOverflow } from "#foundation/model/feature-kinds/document/blends.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Face } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { SelectedEdges } from "../select-edges.ts";

import { cliffFillet } from "./cliff.ts";
import type { FilletedBody } from "./edge-sides.ts";
import { misfit } from "./fillet-overflow-error.ts";
import { isWiderThanBoth } from "./needs-overflow.ts";
import { notchFillet } from "./notch.ts";
import type { RoundedSolid } from "./round-solid.ts";
import { runsOntoRounding } from "./runs-onto-rounding.ts";
import { smoothFillet } from "./smooth.ts";

export interface OverflowedFillet extends Pick<RoundedSolid, "shape" | "history"> {
  /** The position of the edge, among those rounded, whose rounding the face is; −1 for any other face. */
  readonly roundOf: (face: TopoDS_Face) => number;
}

const LABELS: Readonly<Record<FilletOverflow, string>> = { smooth: "Smooth", cliff: "Cliff", notch: "Notch" };
/** In the order in which they are tried. */
const OVERFLOW_MODES: readonly FilletOverflow[] = ["smooth", "cliff", "notch"];

const ON_ROUNDING = 1e-5;
/** Where nobody asked for a way, there are others left to try, so none may take as much as it could. */
const SPARING = { partOfWork: 0.1, mostPushes: 1, mostPushedFaces: 16 };
const THOROUGH = { partOfWork: 1, mostPushes: 2, mostPushedFaces: Infinity };

/** Rounds edges although the fillet is wider than a face beside them: as asked, or in the first of the ways that works. */
export async function filletWithOverflow(
  context: KernelContext,
  { body: named, topology, edges }: SelectedEdges,
  radius: number,
  asked: FilletOverflow | undefined,
): Promise<OverflowedFillet> {
  const { oc, fail, describeError } = context;
  const body: FilletedBody = { oc, faces: named.faces, topology, radius };
  if (edges.some((edge) => topology.edgeFaces[edge]?.length !== 2)) {
    fail("Fillet failed: a rounded edge is not between two faces");
  }
  if (edges.some((edge) => isWiderThanBoth(body, edge))) {
    fail(
      "Fillet failed: the fillet is wider than both faces of an edge (no overflow mode applies); try a smaller radius",
    );
  }
  const modes = asked ? [asked] : modesFor(context, body, edges);
  const limits = asked ? THOROUGH : SPARING;
  const ways: Readonly<Record<FilletOverflow, () => RoundedSolid | Promise<RoundedSolid>>> = {
    smooth: () => smoothFillet(context, named, body, edges, limits.partOfWork),
    cliff: () => cliffFillet(context, named, body, edges, limits),
    notch: () => notchFillet(context, named.shape, edges, radius, limits),
  };
  const problems: string[] = [];
  for (const mode of modes) {
    try {
      // oxlint-disable-next-line no-await-in-loop -- a way is tried only when the one before has failed
      const { roundings, ...rounded } = await ways[mode]();
      if (solidsOf(oc, rounded.shape).length < solidsOf(oc, named.shape).length)
        misfit("a piece of the body gets lost");
      return { ...rounded, roundOf: (face) => positionOfRounding(context, roundings, face) };
    } catch (error) {
      if (endsAttempts(oc, error)) throw error;
      problems.push(`${LABELS[mode]}: ${describeError(error)}`);
    }
  }
  return fail(`Fillet failed: the fillet runs over a face and no overflow fits (${problems.join("; ")})`);
}

/** The others end the fillet in a ridge, which nobody expects where there was no edge before. */
const modesFor = (context: KernelContext, body: FilletedBody, edges: readonly number[]): readonly FilletOverflow[] =>
  edges.some((edge) => runsOntoRounding(context, body, edge)) ? ["smooth"] : OVERFLOW_MODES;

function positionOfRounding(
  { oc }: Pick<KernelContext, "oc">,
  roundings: RoundedSolid["roundings"],
  face: TopoDS_Face,
): number {
  const { point } = faceMidNormal(oc, face);
  return roundings.findIndex((faces) =>
    faces.some((rounding) => pointToShapeDistance(oc, point, rounding) <= ON_ROUNDING),
  );
}
