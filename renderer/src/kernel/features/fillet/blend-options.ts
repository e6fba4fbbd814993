/*
 * Turns the settings of a fillet or chamfer into a function that gives the library's options for a
 * set of edges. The settings are checked once, when that function is made; radii and reference
 * faces are worked out on each call, for just the edges passed in. An empty result means that
 * nothing is needed beyond the basic size, which these options never contain.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import { compareText, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { EdgeBlendOptions } from "#kernel/operations/fillet-chamfer.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { requireEnd } from "../require-minimum.ts";

import { radiiForSize } from "./radius-laws.ts";
import type { SelectedEdges } from "./select-edges.ts";

/**
 * The lower limit for a second size: the end radius of a fillet or the second distance of a
 * chamfer.
 */
export const SMALLEST_BLEND = MIN_FEATURE_SIZE / 10;

/** How the library is to round or bevel some of the step's edges: what is right for all may not be for one alone. */
export type OptionsFor = (edges: readonly number[]) => EdgeBlendOptions;

/** A fillet with one radius all along and the library's own corners. */
export const isPlainFillet = ({ radius2, sizeMode, continuity, corner }: FilletFeature): boolean =>
  radius2 === undefined && !sizeMode && !continuity && !corner;

export function filletOptions(
  feature: FilletFeature,
  { oc, fail }: Pick<KernelContext, "oc" | "fail">,
  { body, topology }: Pick<SelectedEdges, "body" | "topology">,
): OptionsFor {
  const { radius, radius2, sizeMode, continuity, corner, overflow } = feature;
  if (radius2 !== undefined) {
    requireEnd(radius2, "End radius");
    if (radius2 < SMALLEST_BLEND) fail("End radius must be positive");
    if (sizeMode || continuity || corner) {
      fail("A variable fillet takes no chord width, G2 or setback corners (remove the end radius)");
    }
  }
  // isPlainFillet also turns down an end radius, so no overflow mode gets as far as the variable
  // fillet below.
  if (overflow && !isPlainFillet(feature)) {
    fail("Overflow modes take a constant-radius fillet (no end radius, chord width, G2 or setback corners)");
  }
  if (radius2 !== undefined) return () => ({ size2: radius2 });
  if (!sizeMode && !continuity) return () => ({});
  const measure = { isChord: sizeMode === "chord", isG2: continuity === "g2" };
  // Chord width and G2 both need radii that depend on the edges, so these cannot be worked out
  // ahead for the whole step.
  return (edges) => ({
    radii: radiiForSize(oc, body.shape, topology, rawEdges(topology, edges), radius, measure),
  });
}

export function chamferOptions(
  { mode = "equal", distance, distance2 = distance, angle = 45, flip = false }: ChamferFeature,
  { fail }: Pick<KernelContext, "fail">,
  { body, topology }: Pick<SelectedEdges, "body" | "topology">,
): OptionsFor {
  // Both sides are alike here, so it makes no difference from which face the distance is measured,
  // and flip has no effect.
  if (mode === "equal") return () => ({});
  if (mode === "twoDistances") requireEnd(distance2, "Distance 2");
  if (mode === "twoDistances" && distance2 < SMALLEST_BLEND) fail("Distance 2 must be positive");
  // The limits themselves are refused. Written as a negation, the test also catches NaN, which
  // fails every comparison.
  if (mode === "distanceAngle" && !(angle > 0.5 && angle < 89.5)) {
    fail("Chamfer angle must be between 0.5° and 89.5°");
  }
  const size = mode === "twoDistances" ? { size2: distance2 } : { angle: toRadians(angle) };
  // The faces stand in the order of the edges, one for each, and may be undefined where an edge
  // has none.
  return (edges) => ({
    ...size,
    chamfer: mode,
    faces: edges.map((edge) => chamferReferenceFace(topology, body.faces, edge, flip)),
  });
}

/** The face along which a chamfer's first distance is measured: that with the lower key, or the other when flipped. */
function chamferReferenceFace(
  { edgeFaces, faces }: Pick<TopologyIndex, "edgeFaces" | "faces">,
  names: readonly FaceName[],
  edge: number,
  flip: boolean,
): TopoDS_Face | undefined {
  // Without their counters, names do not change order when duplicates are renumbered.
  const nameOf = (face: number) => stripDuplicateSuffix(names[face]?.key ?? "");
  // Faces with equal names go by their index, so the choice stays definite. An edge with a single
  // face gives that one with or without flip; with no face, −1 finds nothing.
  const [first = -1, second = first] = (edgeFaces[edge] ?? []).toSorted(
    (a, b) => compareText(nameOf(a), nameOf(b)) || a - b,
  );
  return faces[flip ? second : first];
}
