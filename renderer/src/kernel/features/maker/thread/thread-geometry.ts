import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { grooveWidthAt, threadDiameters } from "#foundation/model/maker/thread-profile.ts";
import type { ThreadSize } from "#foundation/model/maker/thread-sizes.ts";
import type { ThreadSpan } from "#foundation/model/maker/thread-span.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { rectangleBetween } from "#kernel/operations/solids/frame-solids.ts";

import type { ThreadedTube } from "./threaded-tube.ts";

/** The part of a boss or a hole that gets a thread. */
export interface ThreadedCylinder {
  readonly internal: boolean;
  readonly radius: number;
  readonly span: ThreadSpan;
  /** The ends that get a chamfer. */
  readonly chamfers: readonly ("lo" | "hi")[];
}

export interface ThreadRequest extends ThreadedCylinder {
  readonly frame: MakerFrame;
  readonly size: ThreadSize;
  readonly allowance: number;
  readonly starts: number;
  readonly leftHanded: boolean;
  readonly keepsFlatFaces?: boolean;
}

/** What is joined to a body and cut from it, in this order; sections are radii and heights. */
export interface ThreadCut {
  /** For a cylinder that falls short of the crest. */
  readonly sleeve: readonly Vec2[] | null;
  readonly chamfers: readonly (readonly Vec2[])[];
  readonly tube: ThreadedTube;
}

/** As on the longest of the finest screws; beyond that a thread takes longer than anyone waits. */
const MAX_TURNS = 450;
const SMALLEST_RADIUS = 0.05;
/** Surfaces that would lie closer than this to each other are kept apart by it. */
const CLEAR = 0.01;

export function threadGeometry(request: ThreadRequest): ThreadCut {
  const { size, internal, allowance, radius, span, starts, leftHanded } = request;
  const { pitch } = size;
  const diameters = threadDiameters(size, internal, allowance);
  const [crest, root] = [diameters.crest / 2, diameters.root / 2];
  const widthAt = (at: number): number => Math.max(0.02 * pitch, grooveWidthAt(size, internal, allowance, at));
  const [crestWidth, rootWidth] = [widthAt(crest), widthAt(root)];
  if (crestWidth >= pitch - 1e-6) throw new FeatureError("The thread profile is wider than its pitch");
  if (Math.min(crest, root) < 3 * SMALLEST_RADIUS) {
    throw new FeatureError(`The pitch (${formatMm(pitch)} mm) leaves no core in a thread of Ø${formatMm(size.d)}`);
  }
  if (span.hi - span.lo > MAX_TURNS * pitch + 1e-6) {
    throw new FeatureError(`A modelled thread has at most ${MAX_TURNS} turns: make it shorter or cosmetic`);
  }

  const margin = Math.max(0.3, 0.3 * pitch);
  const back = internal
    ? Math.max(SMALLEST_RADIUS, Math.min(radius, crest) - margin)
    : Math.max(radius, crest) + margin;
  // At a free end the groove runs out; at any other it leaves a twentieth of a pitch of full material.
  const [runOut, stop] = [starts * pitch, Math.max(crestWidth, 0.96 * pitch) / 2 + 0.05 * pitch];
  const from = span.loFree ? span.lo - runOut : span.lo + stop;
  const to = span.hiFree ? span.hi + runOut : span.hi - stop;
  if (to - from < 0.25 * pitch)
    throw new FeatureError(`The thread is too short for this pitch (${formatMm(pitch)} mm)`);
  const [bottom, top] = [span.loFree ? from - stop : span.lo, span.hiFree ? to + stop : span.hi];

  /** From the material towards the air. */
  const out = internal ? -1 : 1;
  // The sleeve reaches past the crest and the tube trims it: surfaces that coincide make booleans slow and unsure.
  const anchor = radius - out * Math.min(0.2, 0.1 * radius);
  const sleeve = rectangleBetween([anchor, span.lo], [(crest + back) / 2, span.hi]);
  return {
    sleeve: out * (radius - crest) < CLEAR ? sleeve : null,
    chamfers: request.chamfers.map((end) => {
      const inward = end === "lo" ? 1 : -1;
      const beyond = span[end] - 0.05 * inward;
      const [near, far] = [root - out * (0.05 + CLEAR), crest + out * 0.05];
      return [
        [near, beyond],
        [far, beyond],
        [far, beyond + Math.abs(far - near) * inward],
      ];
    }),
    tube: { crest, root, back, crestWidth, rootWidth, pitch, starts, leftHanded, from, to, bottom, top },
  };
}
