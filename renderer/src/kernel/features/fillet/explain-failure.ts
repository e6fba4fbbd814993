import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { isScan } from "../is-scan.ts";

import { isSmooth } from "./is-smooth.ts";
import { runsOntoRounding } from "./overflow/runs-onto-rounding.ts";
import { onCopyOfBody } from "./redrawn/copy-of-body.ts";
import type { SelectedEdges } from "./select-edges.ts";

/** Each attempt builds the whole body. */
const MOST_ATTEMPTS = 24;
/** Mostly one takes a tenth of a second; on some edges the library never comes back, and its worker is ended. */
const ATTEMPT_LIMIT_MS = 5000;
/** Edges that would come later aren't named. */
const BLAME_LIMIT_MS = 20_000;

/** Where not even that share of the size works, a smaller one is no way out. */
const SMALL_SHARE = 0.1;
/** So many of the edges that fail are tried with it. */
const MOST_SMALL = 3;

const WORDS = {
  fillet: {
    label: "Fillet",
    verb: "round",
    size: "radius",
    hint: "try a smaller radius, or fillet the neighbouring edges together",
  },
  chamfer: { label: "Chamfer", verb: "bevel", size: "distance", hint: "try a smaller distance" },
} as const;

/** Has the library round or bevel the edges. */
type Blend = (feature: FilletFeature | ChamferFeature, selected: SelectedEdges) => unknown;

/** Ends the step, and names the edges that can't be rounded or bevelled even by themselves. */
export function failWithEdges(
  feature: FilletFeature | ChamferFeature,
  context: KernelContext,
  selected: SelectedEdges,
  /** Those that fail by themselves, as far as that is known. */
  stuck: readonly number[],
  blend: Blend,
): never {
  const { body } = selected;
  const { label, verb, size, hint } = WORDS[feature.kind];
  const edges = [...new Set([...stuck, ...selected.edges])].filter((edge) => !isSmooth(context, selected, edge));
  if (edges.length === 0) {
    const { length } = selected.edges;
    const which = length === 1 ? "the highlighted edge" : `the ${length} highlighted edges`;
    const reason = `the surface is smooth at ${which}, so there is no corner to ${verb}; choose a sharp edge`;
    return context.fail(`${label} failed: ${reason}`, edgeRefs(context, body, selected.edges));
  }
  const failingOf = (some: readonly number[], as: FilletFeature | ChamferFeature) =>
    failingEdges(context, { ...selected, edges: some }, hint, (on) => blend(as, on));
  const failing = edges.length === 1 ? edges : failingOf(edges, feature);
  const together = edges.filter((edge) => stuck.includes(edge));
  let reason = `it fails on ${failing.length} highlighted edges`;
  if (failing.length === 0) reason = `the edges fail together (${together.length})`;
  if (failing.length === 1) reason = "it fails on the highlighted edge";
  const blamed = failing.length > 0 ? failing : together;
  const isStubborn = !hasTwoSizes(feature) && failingOf(failing.slice(0, MOST_SMALL), muchSmaller(feature)).length > 0;
  const advice = isStubborn
    ? `a smaller ${size} would hardly help, so ${verb} other edges, or these in an earlier step`
    : hint;
  return context.fail(`${label} failed: ${reason}; ${advice}`, edgeRefs(context, body, blamed));
}

const muchSmaller = (feature: FilletFeature | ChamferFeature): FilletFeature | ChamferFeature =>
  feature.kind === "fillet"
    ? { ...feature, radius: SMALL_SHARE * feature.radius }
    : { ...feature, distance: SMALL_SHARE * feature.distance };

const MANY_FACETS = 8;

/** Ends the step where it would follow the triangles of a scan: nothing else can help there, and would take long. */
export function refuseOnScan(
  { kind }: FilletFeature | ChamferFeature,
  context: KernelContext,
  { body, topology, edges }: SelectedEdges,
): void {
  if (!isScan(context, body)) return;
  const usualArea = body.faces.reduce((sum, { area }) => sum + area, 0) / body.faces.length;
  const isFacet = (face: number): boolean => {
    const { surface, area = Infinity } = body.faces[face] ?? {};
    return surface === "plane" && area < 2 * usualArea;
  };
  const onFacets = edges.filter((edge) => topology.edgeFaces[edge]?.some(isFacet));
  if (onFacets.length < MANY_FACETS) return;
  const { label, verb } = WORDS[kind];
  const advice = `choose edges between larger faces, or ${verb} them before the scan is joined`;
  context.fail(
    `${label} failed: the scan bends at every triangle beside the highlighted edges; ${advice}`,
    edgeRefs(context, body, onFacets),
  );
}

/** Ends the step that would leave a gap at a slight bend, since the two sides of it don't lean alike. */
export function failAtBends(
  { kind }: FilletFeature | ChamferFeature,
  context: KernelContext,
  { body, edges }: SelectedEdges,
): never {
  const { label, verb } = WORDS[kind];
  const reason = "the highlighted edges bend by less than 6° between faces that lean differently";
  const advice = `bend them by more or not at all, or ${verb} them before the slanted face is made`;
  return context.fail(`${label} failed: ${reason}; ${advice}`, edgeRefs(context, body, edges));
}

/** Ends the step whose sizes fit only if each is measured on the other face: nobody sees which one is the first. */
export function failIfFlippedFits(
  feature: FilletFeature | ChamferFeature,
  context: KernelContext,
  { body, edges }: SelectedEdges,
  fits: (flipped: ChamferFeature) => boolean,
): void {
  if (feature.kind === "fillet" || !hasTwoSizes(feature)) return;
  if (!fits({ ...feature, flip: !feature.flip })) return;
  const reason = "it fits only with its sides flipped; flip them, or try smaller values";
  context.fail(`Chamfer failed: ${reason}`, edgeRefs(context, body, edges));
}

const hasTwoSizes = (feature: FilletFeature | ChamferFeature): boolean =>
  feature.kind === "fillet" ? feature.radius2 !== undefined : (feature.mode ?? "equal") !== "equal";

/** Ends the step that could only make a ridge where the surface was smooth. */
export function failAtRounding(
  feature: FilletFeature | ChamferFeature,
  context: KernelContext,
  { body, topology, edges }: SelectedEdges,
): void {
  if (feature.kind !== "fillet") return;
  const filleted = { oc: context.oc, faces: body.faces, topology, radius: feature.radius };
  const blocked = edges.filter((edge) => runsOntoRounding(context, filleted, edge));
  if (blocked.length === 0) return;
  const reason = "an older rounding or another smooth face beside the highlighted edges is in the way";
  context.fail(`Fillet failed: ${reason}; try a smaller radius`, edgeRefs(context, body, blocked));
}

/** Ends the step whose result is no sound solid. */
export function failUnsound(
  feature: FilletFeature | ChamferFeature,
  context: KernelContext,
  { body, edges }: SelectedEdges,
): never {
  const isFillet = feature.kind === "fillet";
  const isUneven = hasTwoSizes(feature);
  const size = isFillet ? "radius" : "distance";
  const what = isUneven ? (isFillet ? "an end radius" : "a distance") : `the ${size}`;
  const advice = isUneven ? "smaller values" : "a smaller value";
  return context.fail(
    `${WORDS[feature.kind].label} failed: ${what} does not fit the faces next to the edge; try ${advice}`,
    edgeRefs(context, body, edges),
  );
}

function failingEdges(
  context: KernelContext,
  selected: SelectedEdges,
  hint: string,
  blend: (selected: SelectedEdges) => unknown,
): readonly number[] {
  const { edges } = selected;
  const end = performance.now() + BLAME_LIMIT_MS;
  return edges.slice(0, MOST_ATTEMPTS).filter((edge) => {
    if (performance.now() > end) return false;
    context.clock.limit(ATTEMPT_LIMIT_MS, hint);
    try {
      withArena(() => void blend({ ...onCopyOfBody(context, selected), edges: [edge] }));
      return false;
    } catch (error) {
      if (context.isFailure(error)) throw error;
      return true;
    }
  });
}

function edgeRefs(
  { edgeKeysOf }: Pick<KernelContext, "edgeKeysOf">,
  body: SelectedEdges["body"],
  edges: readonly number[],
) {
  const keys = edgeKeysOf(body);
  return { bodyId: body.id, edgeKeys: edges.flatMap((edge) => keys[edge] ?? []) };
}
