import { CLEARANCE, type Crossing } from "./crossed-faces.ts";
import type { Prism } from "./prisms.ts";

/** A part of a prism, from one height to another, that changes the body. */
export interface Stretch {
  readonly prism: Prism;
  readonly from: StretchEnd;
  readonly to: StretchEnd;
}

export interface StretchEnd {
  readonly height: number;
  /** The face of the body that is opened there; without one the prism ends within the body or outside. */
  readonly face?: number;
}

/** Heights nearer than this are the same to the library. */
const FLUSH = 1e-8;

/**
 * The parts of the prism inside the material, or else those outside. Nothing when the crossings don't tell, or when the
 * prism ends so near a face that a sliver would remain.
 */
export function stretchesOf(
  prism: Prism,
  crossings: readonly Crossing[],
  inMaterial: boolean,
): readonly Stretch[] | undefined {
  const ends: readonly StretchEnd[] = [
    { height: prism.bottom.height },
    ...crossings.map(({ height, face }) => ({ height: flushHeight(prism, height), face })),
    { height: prism.top.height },
  ];
  const stretches: Stretch[] = [];
  for (const [index, to] of ends.entries()) {
    const from = ends[index - 1];
    if (!from) continue;
    const [below, above] = [crossings[index - 2], crossings[index - 1]];
    if (below?.materialBelow === above?.materialBelow) return undefined;
    const length = to.height - from.height;
    if (length !== 0 && length < CLEARANCE) return undefined;
    const isMaterial = above ? above.materialBelow : !below?.materialBelow;
    if (length > 0 && isMaterial === inMaterial) stretches.push({ prism, from, to });
  }
  return stretches;
}

const flushHeight = ({ bottom, top }: Prism, height: number): number =>
  [bottom.height, top.height].find((end) => Math.abs(end - height) < FLUSH) ?? height;
