/*
 * Screws one threaded body onto another and warns when the result cannot fit. Both picked faces
 * are first reduced to an axis, a crest radius and a side, internal or external, and pairs that
 * cannot engage are refused with an error. Then measureThread reads both threads where the bodies
 * stand, screwingOf turns the two measurements into placement steps, and transformBodyInPlace
 * applies them to the part alone. The collision checks run last and only warn, so the part stays
 * where it was screwed to.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { ScrewOnFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { frameOnAxis } from "#foundation/model/maker/generator-frame.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { transformBodyInPlace } from "../../transform-body.ts";

import { crestCylinder } from "./crest-cylinder.ts";
import { measureThread, type MeasuredThread } from "./measure-thread.ts";
import { doEndsCollide, doMeetAtRadius, doTeethCollide } from "./screwed-collisions.ts";
import { screwingOf } from "./screwing.ts";

/** In radii of the thread: where the heads of screws and the walls of nuts are. */
const BESIDE_THREAD = 1.3;

export const evaluateScrewOn: FeatureEvaluator<ScrewOnFeature> = (feature, state, context) => {
  if (feature.face.bodyId === feature.target.bodyId) {
    throw new FeatureError("Screw On needs two bodies: the part to screw on and the threaded part it goes onto");
  }
  // NaN would pass through Math.min and Math.max below and end up in the angle and the shift of
  // the part.
  if (!Number.isFinite(feature.advance)) throw new FeatureError("The advance must be a number");
  const [part, target] = [requireBody(state, feature.face.bodyId), requireBody(state, feature.target.bodyId)];
  const own = threadAxisOfFace(context, part, feature.face, "the part’s thread");
  const other = threadAxisOfFace(context, target, feature.target, "the thread it goes onto");
  if (own.internal === other.internal) {
    const kind = own.internal ? "internal" : "external";
    throw new FeatureError(`Both threads are ${kind}: screw a nut onto a bolt or a screw into a tapped hole`);
  }
  // The crest radius of the internal thread, then that of the external one, whichever of the two
  // is the part. A nut of 2.5 on a bolt of 3 gives teeth that overlap between these, and both are
  // measured halfway, at 2.75.
  const [inner, outer] = own.internal ? [own.radius, other.radius] : [other.radius, own.radius];
  if (inner >= outer - 0.001) {
    throw new FeatureError(
      `The threads do not engage: the internal crest (Ø${formatMm(2 * inner)}) is not inside the external one (Ø${formatMm(2 * outer)})`,
    );
  }

  failingAs(context, "Screw On", () => {
    const radius = (inner + outer) / 2;
    const targetThread = measureThread(context, target.shape, other.frame, radius, "the threaded body");
    const partThread = measureThread(context, part.shape, own.frame, radius, "the part");
    const mismatch = mismatchOf(partThread, targetThread);
    if (mismatch) throw new FeatureError(`The threads do not match: ${mismatch}`);

    const length = targetThread.hi - targetThread.lo;
    if (feature.advance < 0) state.warn("The advance is below 0: the part stays at the entry of the thread");
    // The teeth on one line begin and end up to a pitch inside the thread, to whose very end the tool's arrow goes.
    if (feature.advance > length + 2 * targetThread.pitch) {
      state.warn(`The advance runs past the end of the thread (${formatMm(length)} mm): the part stops there`);
    }
    // Bounded only after the warnings, which judge the value as entered. On a thread 10 mm long
    // with a pitch of 0.5, an advance of 10.8 becomes 10 silently, while 11.2 is beyond 10 + 2 ×
    // 0.5 and warns as well.
    const advance = Math.min(Math.max(feature.advance, 0), length);
    const { steps, heightOf } = screwingOf(partThread, targetThread, { ...feature, advance });
    transformBodyInPlace(context, state, feature.id, part, steps);
    // Reads part.shape when it is called, so it belongs after the move. The measured threads date
    // from before it, which is why doEndsCollide takes heightOf to carry the part's heights over.
    const doMeetAt = (place: number): boolean =>
      doMeetAtRadius(context, [part.shape, target.shape], other.frame, place);
    const collision = `"${part.name}" runs into "${target.name}"`;
    // Beneath the teeth is a bolt's core or a bottle's neck, and of what goes onto it only the floor.
    if (doMeetAt(inner - targetThread.pitch / 2)) {
      state.warn(`${collision}: turn it over, or screw it on less far`);
    } else if (doTeethCollide(partThread, targetThread)) {
      state.warn("The threads run into each other: give both the same size, and a fit with some play");
    } else if (doEndsCollide(partThread, targetThread, heightOf) || doMeetAt(BESIDE_THREAD * outer)) {
      state.warn(`${collision}: screw it on less far`);
    }
  });
};

function threadAxisOfFace({ resolveFace, warn }: KernelContext, body: BodyRecord, ref: FaceRef, which: string) {
  // The picked face is resolved only when crestCylinder finds nothing for its key.
  const id = crestCylinder(body.faces, ref.key) ?? resolveFace(body, ref, warn).geom.id;
  if (id.type !== "cylinder") throw new FeatureError(`Pick a cylindrical face of ${which} (its crest)`);
  return { frame: frameOnAxis(id.point, id.axis), radius: id.radius, internal: !id.convex };
}

const handOf = ({ lead }: MeasuredThread): string => (lead > 0 ? "right" : "left");

function mismatchOf(part: MeasuredThread, target: MeasuredThread): string | null {
  // Pitches may differ by 3 % of the target's: 1 mm onto 1.25 mm is off by 0.25, far more than the
  // 0.0375 allowed.
  if (Math.abs(target.pitch - part.pitch) > 0.03 * target.pitch) {
    return `pitch ${formatMm(part.pitch)} mm onto ${formatMm(target.pitch)} mm`;
  }
  if (handOf(part) !== handOf(target)) return `a ${handOf(part)}-hand thread onto a ${handOf(target)}-hand one`;
  return part.starts === target.starts ? null : `${part.starts} start(s) onto ${target.starts}`;
}
