/*
 * Checks a thread feature against the face it refers to and has the groove cut into the body. The
 * feature's own values are tested first, then the face is measured, then the length and the fit
 * are judged. A cosmetic thread stops there, with the same errors and warnings but an untouched
 * shape. For a modelled one the wall is probed before the cut, because the outcome decides which
 * message a failed cut gets.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { ThreadFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { threadAllowance, threadDiameters } from "#foundation/model/maker/thread-profile.ts";
import { resolveThreadSize, threadLabel, type ThreadSize } from "#foundation/model/maker/thread-sizes.ts";
import { threadSpan } from "#foundation/model/maker/thread-span.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, Warn } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { cutThread } from "./cut-thread.ts";
import { threadFaceInfo, type ThreadCylinder } from "./thread-cylinder.ts";
import { wallCutThrough } from "./wall-cut-through.ts";

export const evaluateThread: FeatureEvaluator<ThreadFeature> = (feature, state, context) => {
  const { fit, starts = 1, allowance = 0, chamfer = true, leftHanded = false, keepsFlatFaces = false } = feature;
  const size = resolveThreadSize(feature);
  if (!size) {
    throw new FeatureError(
      feature.family === "custom"
        ? "A custom thread needs a diameter and a pitch above 0"
        : `Unknown thread size "${feature.size}"`,
    );
  }
  if (![1, 2, 3, 4].includes(starts)) throw new FeatureError("A thread has 1 to 4 starts");
  // Written as a negated range so that NaN is refused too.
  if (fit === "custom" && !(allowance >= 0 && allowance <= 1))
    throw new FeatureError("The radial allowance must be between 0 and 1 mm");
  const body = requireBody(state, feature.face.bodyId);
  const cylinder = threadFaceInfo(context, body, feature.face);
  const length = threadLength(feature, cylinder.span.hi - cylinder.span.lo, context.warn);
  // Also refuses a full-length thread on a face shorter than one pitch; the tolerance lets exactly
  // one pitch pass.
  if (length < size.pitch - 1e-9)
    throw new FeatureError(`The thread must be at least one pitch (${formatMm(size.pitch)} mm) long`);
  warnOfMisfit(cylinder, size, context.warn);
  if (!feature.modelled) return;

  const span = threadSpan(cylinder.span, length, feature.flip);
  // The span has to follow the spread, as it replaces that of the whole face by the threaded part.
  // A chamfer goes to an end that is both flat and free.
  const request = {
    ...cylinder,
    span,
    chamfers: cylinder.flatEnds.filter((end) => chamfer && span[`${end}Free`]),
    size,
    allowance: threadAllowance(fit, size.pitch, cylinder.internal, allowance),
    starts,
    leftHanded,
    keepsFlatFaces,
  };
  const { crest, root } = threadDiameters(size, cylinder.internal, request.allowance);
  const wall = wallCutThrough(context, body, request, root / 2);
  // If the crest misses the wall as well as the root, no ridge can remain: a tube of Ø12 with a
  // bore of Ø10 has nothing at the 2.85 mm crest radius of M6.
  const leavesNothing = wall !== undefined && wallCutThrough(context, body, request, crest / 2) !== undefined;
  if (wall !== undefined) {
    context.warn(`The thread is deeper than the wall (${formatMm(wall)} mm) and cuts through it`);
  }
  if (!failingAs(context, "Thread", () => cutThread(context, state, feature.id, body, request))) {
    throw new FeatureError(
      leavesNothing
        ? `${threadLabel(size)} doesn't fit this face (Ø${formatMm(2 * cylinder.radius)}): nothing would be left of its wall (${formatMm(wall)} mm). Choose another size, or suppress the thread first`
        : "Thread failed: the kernel could not cut the thread groove into this face",
    );
  }
  // Reached only after a successful cut.
  state.touch(body.id);
};

function threadLength({ length: wanted }: ThreadFeature, faceLength: number, warn: Warn): number {
  if (wanted.kind === "full") return faceLength;
  if (!(wanted.length > 0)) throw new FeatureError("The thread length must be above 0");
  // A length within 1e-6 of the face's passes silently and is still clamped below; 20 mm on a face
  // of 12 gives 12 and a warning.
  if (wanted.length > faceLength + 1e-6) {
    warn(
      `The thread (${formatMm(wanted.length)} mm) is longer than the face (${formatMm(faceLength)} mm): it ends with the face`,
    );
  }
  return Math.min(wanted.length, faceLength);
}

function warnOfMisfit({ internal, radius }: ThreadCylinder, size: ThreadSize, warn: Warn): void {
  // The limit is 30 % of the nominal diameter but at least 2 mm: 2 for M6, 6 for a diameter of 20.
  // A hole is compared with the minor diameter, a boss with the nominal one.
  if (Math.abs(2 * radius - (internal ? size.D1 : size.d)) <= Math.max(2, 0.3 * size.d)) return;
  const [what, remedy] = internal ? ["hole", "filled/bored"] : ["cylinder", "turned down/thickened"];
  warn(`The ${what} (Ø${formatMm(2 * radius)}) is far from ${threadLabel(size)}: it is ${remedy} to fit`);
}
