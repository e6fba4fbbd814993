import { toRadians } from "#foundation/basics/math/angles.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape, NamingSource } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";

import { chamferOptions, isPlainFillet } from "../blend-options.ts";
import { isPlausible, plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { facetedLoops, type FacetedLoop } from "./faceted-loops.ts";
import { bevelSection, mitredRing, roundSection, type BlendSection, type MitredRing } from "./mitred-ring.ts";

/** What the volume may be off by, as a share of what the blend changes. */
const VOLUME_NOISE = 1e-3;

interface LoopRing {
  readonly loop: FacetedLoop;
  readonly ring: MitredRing;
}

/**
 * Blends outlines with finely faceted corners, as mesh files and scripted parts have them: side by side, with mitred
 * joints. Null where there are none, or where the blend doesn't fit beside them.
 */
export function blendFacetedLoops(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { oc, volumeOf, isSolidValid } = context;
  const { body, edges } = selected;
  if (feature.kind === "fillet" && !isPlainFillet(feature)) return null;
  return unlessItFails(context, () => {
    const loops = facetedLoops(context, selected);
    if (loops.length === 0) return null;
    const rings: LoopRing[] = [];
    for (const loop of loops) {
      const section = sectionOf(feature, context, selected, loop);
      const ring = section && mitredRing(oc, loop, section);
      if (!ring) return null;
      rings.push({ loop, ring });
    }
    const own = new Set(loops.flatMap(({ sides }) => sides.map(({ edge }) => edge)));
    const rest = edges.filter((edge) => !own.has(edge));
    const start = rest.length > 0 ? plainBlend(feature, featureOrder, context, { ...selected, edges: rest }) : body;
    if (typeof start === "string") return null;

    const result = [false, true].reduce(
      (changed, isConcave) => withRings(feature, featureOrder, context, selected, changed, rings, isConcave),
      start,
    );
    // More or less than this would go where a face is too narrow, or where something stands or is missing beside it.
    const expected = rings.reduce((sum, { loop, ring }) => sum + (loop.isConcave ? ring.volume : -ring.volume), 0);
    const total = rings.reduce((sum, { ring }) => sum + ring.volume, 0);
    const change = volumeOf(result.shape) - volumeOf(start.shape);
    const mostFaces = loops.reduce((sum, { sides }) => sum + sides.length, start.faces.length);
    const isExact = Math.abs(change - expected) < VOLUME_NOISE * total && result.faces.length <= mostFaces;
    return isExact && isSolidValid(result.shape) && isPlausible(feature, context, selected, result) ? result : null;
  });
}

/** Cuts the rings along convex outlines off the body, or joins those along concave ones to it. */
function withRings(
  { id, kind }: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  { listed }: SelectedEdges,
  body: NamedShape,
  rings: readonly LoopRing[],
  isConcave: boolean,
): NamedShape {
  const word = kind === "fillet" ? "round" : "chamfer";
  const tools = rings
    .filter(({ loop }) => loop.isConcave === isConcave)
    .map(({ loop, ring }): NamingSource => {
      const { shape, faces } = nameNewShapeBy(context, ring.shape, (_, face) => {
        const position = listed.indexOf(loop.sides[ring.sideOfFace[face] ?? -1]?.edge ?? -1);
        return { key: `${id}:${position < 0 ? "new" : `${word}:${position}`}`, aliases: [] };
      });
      return { shape, faces, reversed: !isConcave };
    });
  if (tools.length === 0) return body;
  const shapes = tools.map(({ shape }) => shape);
  const { shape, history } = booleanWithHistory(context.oc, isConcave ? "fuse" : "cut", body.shape, shapes);
  const faces = context.nameResult(shape, history, [body, ...tools], featureOrder, () => `${id}:new`);
  history.free();
  return { shape, faces };
}

/** What the blend looks like from the end of an edge; null where it isn't the same all round. */
function sectionOf(
  feature: BlendFeature,
  context: KernelContext,
  selected: SelectedEdges,
  { angle, cap, sides }: FacetedLoop,
): BlendSection | null {
  if (feature.kind === "fillet") return roundSection(angle, feature.radius);
  const { distance, distance2 = distance, mode = "equal", angle: slope = 45 } = feature;
  if (mode === "equal") return bevelSection(angle, distance, distance);
  const { faces = [] } = chamferOptions(feature, context, selected)(sides.map(({ edge }) => edge));
  const areFromCap = faces.map((face) => face && selected.topology.faceIndexOf(face) === cap);
  const [isFromCap] = areFromCap;
  if (areFromCap.some((other) => other !== isFromCap)) return null;
  const other =
    mode === "twoDistances" ? distance2 : (distance * Math.sin(toRadians(slope))) / Math.sin(angle + toRadians(slope));
  if (other <= 0) return null;
  return isFromCap ? bevelSection(angle, distance, other) : bevelSection(angle, other, distance);
}
