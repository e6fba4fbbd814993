import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import {
  filletOrChamferWithHistory,
  type EdgeBlendOptions,
  type FilletPrecision,
} from "#kernel/operations/fillet-chamfer.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { chamferOptions, filletOptions } from "./blend-options.ts";
import { isMadeBy } from "./blended-face.ts";
import { bulgesAtCorner } from "./checks/bulges-at-corner.ts";
import { crossesItself } from "./checks/crosses-itself.ts";
import { gapesAtBends } from "./checks/gapes-at-bends.ts";
import { keepsDistantEdges } from "./checks/keeps-distant-edges.ts";
import { mayCrashAtSeam } from "./checks/may-crash-at-seam.ts";
import { isOpenAtCorner } from "./checks/open-at-corner.ts";
import { overrunsAtCorner } from "./checks/overruns-at-corner.ts";
import { hasPlausibleVolume } from "./checks/plausible-volume.ts";
import { straysFromCorner } from "./checks/strays-from-corner.ts";
import { nameBlendedFaces } from "./name-blended-faces.ts";
import { sidesOfEdge, type FilletedBody } from "./overflow/edge-sides.ts";
import { noteChains } from "./quick-chains.ts";
import { sparingBody } from "./redrawn/copy-of-body.ts";
import { ABOUT_ALIKE, exactCorners } from "./redrawn/exact-corners.ts";
import { turnArcs } from "./redrawn/turn-arcs.ts";
import { turnSeams } from "./redrawn/turn-seams.ts";
import { withoutGouges } from "./redrawn/without-gouges.ts";
import { mitreSlivers } from "./refine/mitre-slivers.ts";
import { refineFillet } from "./refine/refine-fillet.ts";
import { withoutEmptyFaces } from "./refine/without-empty-faces.ts";
import { stopAtEnds } from "./run-out/stop-at-ends.ts";
import type { SelectedEdges } from "./select-edges.ts";
import { sharpestAngle } from "./sharpest-angle.ts";

export type BlendFeature = FilletFeature | ChamferFeature;

export const sizeOf = (feature: BlendFeature): number =>
  feature.kind === "fillet" ? feature.radius : feature.distance;

const widestOf = (feature: BlendFeature): number =>
  Math.max(sizeOf(feature), (feature.kind === "fillet" ? feature.radius2 : feature.distance2) ?? 0);

/** Checks the step's sizes, and answers how to have the library round or bevel some of its edges. */
export function libraryBlend(
  feature: BlendFeature,
  context: KernelContext,
  selected: SelectedEdges,
  precision?: FilletPrecision,
): (edges: readonly number[]) => OperationResult {
  const { body, topology } = selected;
  const optionsFor =
    feature.kind === "fillet" ? filletOptions(feature, context, selected) : chamferOptions(feature, context, selected);
  const { oc } = context;
  return (edges) => {
    const options = optionsFor(edges);
    let mayCrash = false;
    if (feature.kind === "fillet") {
      const filleted = { oc, faces: body.faces, topology, radius: feature.radius };
      if (overrunsAtCorner(filleted, body.shape, edges, options) || isFarTooWide(feature, filleted, edges)) {
        throw new Error("The fillet is wider than a face that it goes round");
      }
      const radii = radiiOf(feature, options);
      mayCrash = edges.some((edge) => mayCrashAtSeam(filleted, edge, radii));
    }
    return filletOrChamferWithHistory(oc, feature.kind, body.shape, rawEdges(topology, edges), sizeOf(feature), {
      ...options,
      mayCrash,
      ...(precision && { precision }),
      // Some edges may have been left out where each has a radius of its own.
      ...(!options.radii && { hearChains: (chains) => void noteChains(topology, edges, chains) }),
    });
  };
}

const radiiOf = ({ radius, radius2 = radius }: FilletFeature, { radii }: EdgeBlendOptions): readonly number[] =>
  radii?.flatMap((own) => (typeof own === "object" && own ? own.map(([, there]) => there) : (own ?? []))) ?? [
    radius,
    radius2,
  ];

/** Along an edge its faces may meet a little more sharply than in its middle. */
const DEPTH_NOISE = 1.1;
/** In widths of a flat face beside the edge. */
const WIDEST_FILLET = 4;

/** Whether a fillet with two radii would reach far beyond a face: the library never builds it, and may crash over it. */
function isFarTooWide({ radius, radius2 }: FilletFeature, body: FilletedBody, edges: readonly number[]): boolean {
  if (radius2 === undefined) return false;
  const widest = { ...body, radius: Math.max(radius, radius2) };
  return edges.some((edge) =>
    sidesOfEdge(widest, edge).some(({ contact, reach }) => contact !== null && contact > WIDEST_FILLET * reach),
  );
}

type PlainResult = NamedShape | "failed" | "unsound" | "gaping";

/** The body as one operation of the library leaves it; else whether that gave up, or what is wrong with the result. */
export function plainBlend(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
): PlainResult {
  const blend = (on: SelectedEdges) => blendUngouged(feature, featureOrder, context, on);
  const spare = sparingBody(context, selected);
  const plain = blend(selected);
  if (typeof plain !== "string") return plain;
  if (plain === "unsound" && feature.kind === "fillet") {
    // Where two fillets meet beside a leaning edge, the border between them may end in a hook.
    const fine = blendUngouged(feature, featureOrder, context, spare(), "fine");
    if (typeof fine !== "string") return fine;
  }
  const ways = [
    () => exactCorners(context, spare(), sizeOf(feature)),
    () => turnArcs(context, spare()),
    () => turnSeams(context, spare(), featureOrder, feature.id),
    () => exactCorners(context, spare(), sizeOf(feature), ABOUT_ALIKE),
  ];
  const changed = { featureId: feature.id, size: widestOf(feature) };
  for (const redrawn of ways) {
    try {
      const on = redrawn();
      const again = on && blend(on);
      // What was redrawn may have lost a part before it was blended.
      if (again && typeof again !== "string" && hasPlausibleVolume(context, selected, again, changed)) return again;
    } catch (error) {
      if (endsAttempts(context.oc, error)) throw error;
    }
  }
  return plain;
}

/** The fillet as the library finds it when it looks more closely, where it gave up. */
export function finerFillet(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  spare: () => SelectedEdges,
): NamedShape | null {
  if (feature.kind !== "fillet") return null;
  for (const precision of ["corners", "borders"] as const) {
    const finer = blendUngouged(feature, featureOrder, context, spare(), precision);
    if (typeof finer !== "string") return finer;
  }
  return null;
}

function blendUngouged(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
  precision?: FilletPrecision,
): PlainResult {
  const blended = blendOnce(feature, featureOrder, context, selected, precision);
  if (typeof blended === "string") return blended;
  const again = (exact: SelectedEdges) => blendOnce(feature, featureOrder, context, exact);
  const whole = withoutGouges(context, selected, sizeOf(feature), blended, again);
  const { body, original = body.shape } = selected;
  // Last of all, since the library meshes some gouged bodies for minutes.
  return whole && !isOpenAtCorner(context, original, whole.shape, sizeOf(feature)) ? whole : "unsound";
}

/** As the library does it at the first go. */
export function blendOnce(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
  precision?: FilletPrecision,
): PlainResult {
  let result: OperationResult;
  try {
    result = libraryBlend(feature, context, selected, precision)(selected.edges);
  } catch (error) {
    if (context.isFailure(error)) throw error;
    return "failed";
  }
  const before = selected.original ?? selected.body.shape;
  const word = feature.kind === "fillet" ? "round" : "chamfer";
  const named = () => nameBlendedFaces(context, featureOrder, result, selected, feature.id, word);
  const isRefined = feature.kind === "fillet" && (feature.continuity ?? feature.corner) !== undefined;
  const mitred = feature.kind === "fillet" && !isRefined ? mitreSlivers(context, result, named, feature.id) : null;
  if (!mitred && !isSound(context, result, before)) return "unsound";
  const blended = mitred ?? named();
  if (context.isSolidValid(before) && !isPlausible(feature, context, selected, blended)) {
    result.history.free();
    return "unsound";
  }
  const stopped = isRefined
    ? null
    : stopAtEnds(context, featureOrder, selected, blended, { id: feature.id, size: widestOf(feature) });
  const finished = isRefined ? refineFillet(feature, context, selected, blended, result.history) : (stopped ?? blended);
  result.history.free();
  // Cutting off what goes too far may cost the whole body, and the library doesn't notice.
  if (stopped && !isPlausible(feature, context, selected, stopped)) return "unsound";
  return gapesAtBends(context, selected, finished.shape, sizeOf(feature))
    ? "gaping"
    : withoutEmptyFaces(context, finished);
}

/** What was no sound solid before the step, such as an imported sheet, need not have become one. */
const isSound = ({ oc, isSolidValid }: KernelContext, { shape }: OperationResult, before: TopoDS_Shape): boolean =>
  isSolidValid(shape) || (!isSolidValid(before) && isValidShape(oc, shape));

/** Whether the step can have changed the body so. */
export function isPlausible(
  feature: BlendFeature,
  context: KernelContext,
  selected: SelectedEdges,
  blended: NamedShape,
): boolean {
  const size = widestOf(feature);
  if (!hasPlausibleVolume(context, selected, blended, { featureId: feature.id, size })) return false;
  if (bulgesAtCorner(context, blended, { id: feature.id, radius: feature.kind === "fillet" ? size : Infinity }))
    return false;
  if (feature.kind === "chamfer" && straysFromCorner(context, selected, blended, { id: feature.id, distance: size }))
    return false;
  if (crossesItself(context, selected, blended, feature.id)) return false;
  const blends = context.topologyOf(blended.shape).faces.filter((_, face) => isMadeBy(feature.id, blended.faces[face]));
  return keepsDistantEdges(context, selected, blended.shape, blends, () => depthOf(feature, context, selected));
}

/** How far from the edges the new faces may lie, at most. */
function depthOf(feature: BlendFeature, context: KernelContext, selected: SelectedEdges): number {
  if (feature.kind === "chamfer" || feature.sizeMode || feature.continuity) return sizeOf(feature);
  const radius = Math.max(feature.radius, feature.radius2 ?? 0);
  return DEPTH_NOISE * radius * (1 / Math.cos(sharpestAngle(context, selected) / 2) - 1);
}
